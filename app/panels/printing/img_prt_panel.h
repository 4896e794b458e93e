// Prints one page: a camera's picture, as large as the page allows, and under it where and when it
// was taken.
//
//     ImgPrtPanel panel;
//     if (panel.DoModal() == IDOK) panel.SetImg(...), panel.SetTime(...), panel.Print();
#pragma once

#include <vector>

#include "common/time/time_format.h"
#include "gui/engine/dialogs/print_panel.h"

namespace zn {

class ImgPrtPanel : public PrintPanel {
 public:
    // A null or empty text is left out.
    void SetProductName(const char16_t* name) { product_ = name ? name : u""; }
    void SetSysName(const char16_t* name) { system_ = name ? name : u""; }
    void SetCamId(int camera, const char16_t* name);  // counted from 0
    void SetTime(utime time) { time_ = time; }
    void SetDateFormat(const char16_t* pattern) { times_.date = pattern ? pattern : u""; }
    void SetTimeFormat(const char16_t* pattern) { times_.time = pattern ? pattern : u""; }
    // In planar 4:2:0, with square pixels; it is copied.
    void SetImg(const uint8_t* picture, int width, int height);

 protected:
    int OnBeginPrint(CDC* dc, tagPrintInfo* info) override;
    int OnPagePrint(CDC* dc, tagPrintInfo* info) override;

 private:
    std::vector<std::u16string> caption() const;

    std::u16string product_, system_, camera_;
    TimeFormat times_;
    utime time_ = 0;
    std::vector<uint8_t> pixels_;
    SIZE size_{};
};

}  // namespace zn
