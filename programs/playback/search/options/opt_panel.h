// What the four option panels share: the two times of day, and the limit of results.
#pragma once

#include "app/panels/shared/panel_help.h"
#include "programs/playback/search/options/options.h"

namespace zn {

class QryOptPanel : public Panel {
 public:
    // What the panel shows, as a new record. Null when no search can be made; the user isn't told.
    virtual std::shared_ptr<QryOpt> GetOptions() = 0;
    virtual void OnModeChanged() {}

    void SetRangeStart(utime time);
    void SetRangeEnd(utime time);
    // For a search that has ended at its limit: the next one searches the rest, from `reached` on.
    void ContinueAt(utime reached, std::shared_ptr<const QryOpt> search);
    // Like GetOptions(). But if the user looks for something else than before, the search begins at
    // the start that he has set, and not with the rest.
    std::shared_ptr<const QryOpt> TakeOptions();
    // Forgets the rest, and shows the start that the user has set.
    void BeginAnew();

    void OnInit(InitEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    void onIdleUpdUI() override;

 protected:
    explicit QryOptPanel(const char16_t* start_picker = u"IDC_QRY_TRANGE1",
                         const char16_t* end_picker = u"IDC_QRY_TRANGE2")
        : start_picker_(start_picker), end_picker_(end_picker) {}

    // Begins a record with the camera, the range on the shown day, and the limit.
    template <class Options>
    std::shared_ptr<Options> begin_options() const {
        auto options = std::make_shared<Options>();
        read_common(*options);
        return options;
    }
    // Enables the controls while the console is idle and `also` is true.
    void enable_when_idle(std::initializer_list<const char16_t*> controls, bool also = true);
    void init_slider(ControlId id, int most, int position);
    int slider_position(ControlId id, int otherwise) const;
    virtual bool heeds_range() const { return true; }  // whether the range and the limit count
    virtual void show_sliders();                       // their positions as numbers beside them

 private:
    void read_common(QryOpt& options) const;
    int limit() const;
    utime start_on_day_of(utime time) const;

    const char16_t *const start_picker_, *const end_picker_;
    struct Rest {
        utime set_start, reached;
        std::shared_ptr<const QryOpt> of;
    };
    std::optional<Rest> rest_;
};

}  // namespace zn
