// What the four option panels share: the two times of day, and the limit of results.
#pragma once

#include "app/panels/shared/panel_help.h"
#include "programs/playback/search/options/options.h"

namespace zn {

class QryOptPanel : public Panel {
 public:
    // A new record; null when no search can be made, which needs no word to the user.
    virtual std::shared_ptr<QryOpt> GetOptions() = 0;
    virtual void OnModeChanged() {}

    void SetRangeStart(utime time);
    void SetRangeEnd(utime time);
    // A limit has ended that search, and the next one takes the rest.
    void ContinueAt(utime reached, std::shared_ptr<const QryOpt> search);
    // GetOptions, but the rest is only for who asks the same again.
    std::shared_ptr<const QryOpt> TakeOptions();
    // There is no rest any more: the start is the one that the user has set.
    void BeginAnew();

    void OnInit(InitEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    void onIdleUpdUI() override;

 protected:
    explicit QryOptPanel(const char16_t* start_picker = u"IDC_QRY_TRANGE1",
                         const char16_t* end_picker = u"IDC_QRY_TRANGE2")
        : start_picker_(start_picker), end_picker_(end_picker) {}

    // With the camera, the range on the shown day, and the limit.
    template <class Options>
    std::shared_ptr<Options> begin_options() const {
        auto options = std::make_shared<Options>();
        read_common(*options);
        return options;
    }
    // While the console is idle, and `also` holds.
    void enable_when_idle(std::initializer_list<const char16_t*> controls, bool also = true);
    void init_slider(ControlId id, int most, int position);
    int slider_position(ControlId id, int otherwise) const;
    virtual bool heeds_range() const { return true; }  // and the limit
    virtual void show_sliders();                       // as numbers beside them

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
