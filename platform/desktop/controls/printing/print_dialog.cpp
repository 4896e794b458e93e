#include "platform/desktop/controls/printing/print_dialog.h"

#include <stdlib.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>

#include "platform/desktop/controls/lists/combo_box.h"
#include "platform/drawing/drawing.h"
#include "platform/files/names.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

enum Id { kPrinterId = 100, kLayoutId, kCopiesId, kFileId };
enum Layout { kPortrait, kLandscape };

constexpr SIZE kSize{480, 276};
constexpr RECT kPrinter{20, 72, 280, 104}, kLayout{292, 72, 460, 104};
constexpr RECT kFile{20, 140, 460, 172}, kCopies{20, 140, 116, 172};
constexpr RECT kTrouble{20, 180, 460, 220};
constexpr RECT kPrint{260, 224, 356, 256}, kCancel{364, 224, 460, 256};
constexpr int kCopiesDigits = 2;

std::string own_folder() {
    const char* home = getenv("HOME");
    return home && *home == '/' ? home : root_folder() + "/c";
}

// A file in the user's own folder, named after the time. It is shown as a native path, because no
// user knows the suite's drive Z.
std::u16string proposed_file() {
    const time_t now = time(nullptr);
    tm local;
    char name[64];
    strftime(name, sizeof name, "/Print %Y-%m-%d %H.%M.%S.pdf", localtime_r(&now, &local));
    return to_utf16(own_folder() + name);
}

// The suite's path of the file that the user has typed. A name without a folder goes into the
// folder of the proposed file. A name without ".pdf" gets it, because other systems know by it how
// to open the file.
std::u16string path_of(std::u16string typed) {
    const bool has_name = typed.find_last_of(u"/\\:") + 1 < typed.size();
    if (has_name && !upper_case(typed).ends_with(u".PDF")) typed += u".pdf";
    if (typed.empty() || typed[0] == u'\\' || typed.substr(1, 1) == u":") return typed;
    return suite_path((typed[0] == u'/' ? "" : own_folder() + "/") + to_utf8(typed));
}

// Why `file` can't be made, in words for the user. Empty when it can.
std::u16string trouble_with_file(const std::u16string& file) {
    const std::string path = file.empty() ? "" : find_path(file);
    if (!path.empty() && access(path.c_str(), F_OK) == 0)
        return u"There is a file of this name already. Choose another name.";
    const bool writable = !path.empty() && access(folder_of(path).c_str(), W_OK) == 0;
    return writable ? u"" : u"No file can be made there. Check the name of the folder.";
}

}  // namespace

struct CPrintDialog::Fields {
    // The last entry in the list of printers is the PDF file.
    bool goes_into_file() const { return printer.GetCurSel() == printer.GetCount() - 1; }

    CComboBox printer, layout;
    CEdit copies, file;
    PushButton print, cancel;
    std::u16string trouble;
};

CPrintDialog::CPrintDialog(bool, uint32_t, CWnd* parent)
    : PlainDialog(u"Print", kSize, parent), fields_(std::make_unique<Fields>()) {}

CPrintDialog::~CPrintDialog() { DeleteDC(printer_); }

const MessageMap* CPrintDialog::GetMessageMap() const {
    static const MessageMap map{
        PlainDialog::GetMessageMap(),
        {on_control(CBN_SELCHANGE, kPrinterId, &CPrintDialog::show_fields_of_printer)}};
    return &map;
}

bool CPrintDialog::OnInitDialog() {
    constexpr uint32_t kField = WS_VISIBLE | WS_TABSTOP | WS_BORDER;
    PlainDialog::OnInitDialog();
    Fields& f = *fields_;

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
    add_button(f.print, u"Print", kPrint, IDOK);
    add_button(f.cancel, u"Cancel", kCancel, IDCANCEL);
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
    if (printer_) return PlainDialog::OnOK();
    if (f.trouble.empty()) f.trouble = u"The printer does not answer.";
    Invalidate();
}

void CPrintDialog::paint_event(HDC dc) const {
    const Fields& f = *fields_;
    draw_label(dc, u"Print on", kPrinter);
    draw_label(dc, u"Layout", kLayout);
    draw_label(dc, f.goes_into_file() ? u"File" : u"Copies", kFile);
    SetTextColor(dc, look::kDanger);
    DrawText(dc, f.trouble, kTrouble, DT_WORDBREAK);
}

}  // namespace platform
