// The box that names the files of a skin that could not be read. It is painted without the skin.
#include <cstdio>
#include <set>

#include "common/files/fs.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/res/res_mgr.h"
#include "platform/desktop/classes/dialog.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/driver/requests.h"
#include "platform/desktop/host/host.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char16_t kTitle[] = u"Files of the program are missing or damaged";
constexpr char16_t kAdvice[] = u"Install the program again to mend them.";
constexpr int kWidth = 520, kMargin = 20, kCaption = 44, kRow = 22, kMostRows = 12, kRadius = 6;
constexpr SIZE kButton{96, 32};

class UnreadFilesBox : public CDialog {
 public:
    explicit UnreadFilesBox(std::vector<std::u16string> files) : rows_(std::move(files)) {
        if (rows_.size() > kMostRows) {
            rows_.resize(kMostRows);
            rows_.back().assign(1, u'\u2026');
        }
        rows_.insert(rows_.end(), {u"", kAdvice});
        InitModalIndirect({WS_POPUP});
    }

    bool OnInitDialog() override {
        SetWindowText(kTitle);
        const int text_height = static_cast<int>(rows_.size()) * kRow;
        MoveWindow({0, 0, kWidth, kCaption + text_height + 2 * kMargin + kButton.cy});
        CenterWindow();
        return true;
    }

    std::u16string Describe() const override {
        std::u16string text;
        for (const std::u16string& row : rows_) text += row + u'\n';
        return text;
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message == WM_PAINT) return paint(CPaintDC(this)), 0;
        if (message == WM_LBUTTONUP && contains(button(), point_of(lParam))) return OnOK(), 0;
        return CDialog::WindowProc(message, wParam, lParam);
    }

 private:
    RECT button() const {
        return CRect({(kWidth - kButton.cx) / 2, client_rect(m_hWnd).bottom - kMargin - kButton.cy},
                     kButton);
    }

    void paint(HDC dc) const {
        constexpr uint32_t kLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;
        fill_rect(dc, client_rect(m_hWnd), look::kPanel);
        Draw3dRect(dc, client_rect(m_hWnd), look::kFaint, look::kFaint);
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, look::kText);
        RECT line{kMargin, kCaption, kWidth - kMargin, kCaption + kRow};
        for (const std::u16string& row : rows_) {
            DrawText(dc, row, line, kLine | DT_PATH_ELLIPSIS);
            line = moved(line, {0, kRow});
        }
        CFont heading;
        heading.Attach(create_font(u"Inter", 15, FW_MEDIUM));
        const HFONT usual = SelectObject(dc, heading);
        DrawText(dc, kTitle, {kMargin, 0, kWidth, kCaption}, kLine);
        SelectObject(dc, usual);
        fill_round_rect(dc, button(), kRadius, look::kAccent);
        SetTextColor(dc, look::kWindow);
        DrawText(dc, u"OK", button(), kLine | DT_CENTER);
    }

    std::vector<std::u16string> rows_;
};

// Adds the images that are missing. An image is read only when a window uses it, which would be too
// late to tell the user.
void add_missing_images(std::vector<std::u16string>& files) {
    std::set<std::u16string> images;
    for (const ResWrap* table : res_mgr().tables()) {
        for (const auto& element : table->children()) {
            if (const auto* image = res_cast<ResImage>(element.get()))
                images.insert(image->GetFilePath());
        }
    }
    for (const std::u16string& image : images) {
        if (!fs_is_exist(image.c_str())) files.push_back(image);
    }
}

}  // namespace

bool tell_unread_skin_files() {
    std::vector<std::u16string> files = res_mgr().unread_files();
    add_missing_images(files);
    if (files.empty()) return false;
    for (const std::u16string& file : files)
        fprintf(stderr, "%s is missing or damaged.\n", to_utf8(file).c_str());
    // Usually the first window makes this call. Here it must come earlier, because is_driven() is
    // false until then.
    desktop::listen_to_driver();
    if (desktop::host().has_screen() || desktop::is_driven()) UnreadFilesBox(files).DoModal();
    return true;
}

}  // namespace zn
