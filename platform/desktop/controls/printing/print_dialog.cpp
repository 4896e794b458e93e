#include "platform/desktop/controls/printing/print_dialog.h"

#include <stdlib.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>

#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/controls/lists/combo_box.h"
#include "platform/desktop/controls/printing/push_button.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

enum Id { kPrinterId = 100, kLayoutId, kCopiesId, kFileId };
enum Layout { kPortrait, kLandscape };

constexpr SIZE kSize{482, 278};
constexpr RECT kTitle{20, 0, 460, 44};
constexpr RECT kPrinter{20, 72, 280, 104}, kLayout{292, 72, 460, 104};
constexpr RECT kFile{20, 140, 460, 172}, kCopies{20, 140, 116, 172};
constexpr RECT kTrouble{20, 180, 460, 220};
constexpr RECT kPrint{260, 224, 356, 256}, kCancel{364, 224, 460, 256};
constexpr int kLabelHeight = 20;
constexpr int kCopiesDigits = 2;

// In the user's own folder, under a name that tells when. As this PC says it: nobody knows a drive
// Z.
std::u16string proposed_file() {
    const char* home = getenv("HOME");
    const time_t now = time(nullptr);
    tm local;
    char name[64];
    strftime(name, sizeof name, "/Print %Y-%m-%d %H.%M.%S.pdf", localtime_r(&now, &local));
    return to_utf16((home && *home == '/' ? home : root_folder() + "/c") + name);
}

std::u16string path_of(const std::u16string& typed) {
    return typed.starts_with(u'/') ? suite_path(to_utf8(typed)) : typed;
}

// Empty when a new file can be made there.
std::u16string trouble_with_file(const std::u16string& file) {
    const std::string path = file.empty() ? "" : find_path(file);
    if (!path.empty() && access(path.c_str(), F_OK) == 0)
        return u"There is a file of this name already. Choose another name.";
    const bool writable =
        !path.empty() && access(path.substr(0, path.rfind('/') + 1).c_str(), W_OK) == 0;
    return writable ? u"" : u"No file can be made there. Check the name of the folder.";
}

}  // namespace

struct CPrintDialog::Fields {
    // The last entry of the printers is the file.
    bool goes_into_file() const { return printer.GetCurSel() == printer.GetCount() - 1; }

    CComboBox printer, layout;
    CEdit copies, file;
    PushButton print, cancel;
    CFont title_font, label_font, button_font;
    std::u16string trouble;
};

CPrintDialog::CPrintDialog(bool, uint32_t, CWnd* parent) : fields_(std::make_unique<Fields>()) {
    InitModalIndirect({WS_POPUP | WS_BORDER | WS_CLIPCHILDREN}, parent);
    fields_->title_font.Attach(create_font(u"Inter", 15, FW_MEDIUM));
    fields_->label_font.Attach(create_font(u"Inter", 12));
    fields_->button_font.Attach(create_font(u"Inter", 13, FW_MEDIUM));
}

CPrintDialog::~CPrintDialog() { DeleteDC(printer_); }

const MessageMap* CPrintDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        {on_control(CBN_SELCHANGE, kPrinterId, &CPrintDialog::show_fields_of_printer)}};
    return &map;
}

bool CPrintDialog::OnInitDialog() {
    constexpr uint32_t kButton = WS_VISIBLE | WS_TABSTOP, kField = kButton | WS_BORDER;
    Fields& f = *fields_;
    SetWindowText(u"Print");
    MoveWindow(CRect({}, kSize));
    CenterWindow();

    f.printer.Create(kField | CBS_DROPDOWNLIST, kPrinter, this, kPrinterId);
    f.printer.ResetContent();
    for (const std::u16string& name : printer_names()) f.printer.AddString(name);
    f.printer.AddString(u"PDF file");
    f.printer.SetCurSel(0);
    f.layout.Create(kField | CBS_DROPDOWNLIST, kLayout, this, kLayoutId);
    f.layout.ResetContent();
    for (const char16_t* name : {u"Portrait", u"Landscape"}) f.layout.AddString(name);
    f.layout.SetCurSel(kPortrait);
    f.copies.Create(kField | ES_NUMBER, kCopies, this, kCopiesId);
    f.copies.LimitText(kCopiesDigits);
    f.copies.SetWindowText(u"1");
    f.file.Create(kField, kFile, this, kFileId);
    f.file.SetWindowText(proposed_file());
    f.print.Create(kButton, kPrint, this, IDOK);
    f.print.SetWindowText(u"Print");
    f.cancel.Create(kButton, kCancel, this, IDCANCEL);
    f.cancel.SetWindowText(u"Cancel");
    for (PushButton* button : {&f.print, &f.cancel}) button->SetFont(f.button_font);
    show_fields_of_printer();
    return true;
}

void CPrintDialog::show_fields_of_printer() {
    fields_->file.ShowWindow(fields_->goes_into_file() ? SW_SHOWNA : SW_HIDE);
    fields_->copies.ShowWindow(fields_->goes_into_file() ? SW_HIDE : SW_SHOWNA);
    fields_->trouble.clear();
    Invalidate();
}

void CPrintDialog::OnOK() {
    Fields& f = *fields_;
    mode_ = {};
    mode_.landscape = f.layout.GetCurSel() == kLandscape;
    if (f.goes_into_file()) {
        mode_.file = path_of(f.file.GetWindowText());
    } else {
        mode_.printer = f.printer.GetWindowText();
        mode_.copies = std::max(1, atoi(to_utf8(f.copies.GetWindowText()).c_str()));
    }
    f.trouble = f.goes_into_file() ? trouble_with_file(mode_.file) : u"";
    DeleteDC(printer_);
    printer_ = f.trouble.empty() ? create_printer_dc(mode_) : nullptr;
    if (printer_) return CDialog::OnOK();
    if (f.trouble.empty()) f.trouble = u"The printer does not answer.";
    Invalidate();
}

Param CPrintDialog::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_PAINT) return paint(CPaintDC(this)), 0;
    if (message == WM_NCHITTEST && screen_to_client(m_hWnd, point_of(lParam)).y < kTitle.bottom)
        return HTCAPTION;
    return CDialog::DefWindowProc(message, wParam, lParam);
}

void CPrintDialog::paint(HDC dc) const {
    const Fields& f = *fields_;
    fill_rect(dc, client_rect(m_hWnd), look::kPanel);
    SetBkMode(dc, TRANSPARENT);
    const auto write = [&](std::u16string_view text, const RECT& rect, HFONT font, COLORREF colour,
                           uint32_t format) {
        SelectObject(dc, font);
        SetTextColor(dc, colour);
        DrawText(dc, text, rect, format);
    };
    const auto label = [&](const char16_t* text, const RECT& field) {
        write(text, {field.left, field.top - kLabelHeight, field.right, field.top}, f.label_font,
              look::kMuted, 0);
    };
    write(GetWindowText(), kTitle, f.title_font, look::kText, DT_SINGLELINE | DT_VCENTER);
    label(u"Print on", kPrinter);
    label(u"Layout", kLayout);
    label(f.goes_into_file() ? u"File" : u"Copies", kFile);
    write(f.trouble, kTrouble, default_font(), look::kDanger, DT_WORDBREAK);
}

}  // namespace platform
