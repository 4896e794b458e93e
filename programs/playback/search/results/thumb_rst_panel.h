// IDP_QRY_RST_THUMB: the pictures that a search has found. A click shows one in the display. After
// a search by intervals, the user can resize the pictures, and search one interval in finer steps.
#pragma once

#include "gui/engine/layout/rule.h"
#include "programs/playback/search/results/rst_panel.h"

namespace zn {

class ThumbCtrl;

// For the positions 0 to 9 of the slider.
constexpr SIZE thumbnail_size(int position) {
    const int width = 80 + 10 * position;
    return {width, static_cast<int>(width * 0.8333333)};
}

class QryThumbRstPanel : public QryRstPanel {
 public:
    void Clear() override;
    void AddResult(const QryRstItem& item) override;
    void ShowScaleCtrls(int on);

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    ThumbCtrl* grid() const;
    // The options of the search by intervals that has found the shown pictures. Null after other
    // searches, and while the console is busy.
    std::shared_ptr<const QryThumbOpt> scalable_options() const;
    void SetItemSizeIndex(int position);
    void OnSelected(NMHDR* notice, Param*);
    void OnSizeChosen(NMHDR* notice, Param*);
    void OnScaleUp();
    void OnScaleDown();

    // One for each item of the grid. `data` is empty when the picture was not kept. `process` is 0
    // when nothing was recorded at that time.
    std::vector<DecodedPicture> pictures_;
    size_t found_bytes_ = 0;
    Rule top_below_controls_;
};

}  // namespace zn
