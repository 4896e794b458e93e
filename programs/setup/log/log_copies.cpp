// Saves and prints what the list shows.
#include "app/panels/printing/product_name.h"
#include "app/panels/shared/panel_help.h"
#include "common/files/file_io.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/engine/dialogs/file_panel.h"
#include "platform/text/utf.h"
#include "programs/setup/log/log_panel.h"
#include "programs/setup/log/log_prt_panel.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr uint32_t kNoDrive = 0xFFFFFFFF;

std::u16string line_of(const LogRow& row) {
    return format(u"%-20s\t%-10s\t%-15s\t%s\r\n", row[0], row[1], row[2], row[3]);
}

// Returns the id of the text that says why it failed, or null.
const char16_t* write_text(const std::u16string& path, const std::u16string& text) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileWrite | kFileCreateAlways)) return u"IDS_OPEN_FAILED";
    const std::string bytes = platform::to_utf8(u'\uFEFF' + text);
    const auto size = static_cast<uint32_t>(bytes.size());
    return file.Write(bytes.data(), size) == size && file.Flush() ? nullptr : u"IDS_WRITE_FAILED";
}

}  // namespace

std::vector<LogRow> LogPanel::shown_rows() const {
    std::vector<LogRow> rows;
    auto* const list = GetCtrl<ListCtrl>(u"IDC_LOG_VIEW_LIST");
    for (int row = 0; list && row < list->GetItemCount(); ++row) {
        LogRow& texts = rows.emplace_back();
        for (int column = 0; column < static_cast<int>(texts.size()); ++column)
            texts[column] = list->GetItemText(row, column);
    }
    return rows;
}

void LogPanel::OnSave() {
    if (!pages_.found()) return;
    std::u16string text = line_of({LoadStringW(u"IDS_DATETIME"), LoadStringW(u"IDS_LOG_LEVEL"),
                                   LoadStringW(u"IDS_LOG_TYPE"), LoadStringW(u"IDS_CONTENTS")}) +
                          u"\r\n";
    for (const LogRow& row : shown_rows()) text += line_of(row);

    char16_t first_root[4] = {};
    const uint32_t hidden = StgDevice::GetDriveMask(1, 1, 1, 1, 1, first_root);
    if (hidden == kNoDrive) return void(warn(u"IDS_DEVICE_NOT_FOUND_MSG"));
    const std::u16string filters =
        format(u"%s (*.txt)|*.txt|%s (*.*)|*.*||", LoadStringW(u"IDS_TXT_FILES"),
               LoadStringW(u"IDS_ALL_FILES"));
    FilePanel panel(kFileSave, nullptr, 0, filters.c_str(), 0);
    panel.SetActiveDBMask(hidden);
    panel.SetCurDir(first_root);
    if (panel.DoModal() != IDOK) return;
    const std::u16string path = panel.GetSelPath() + (panel.GetCurFilter() == 0 ? u".txt" : u"");
    if (const char16_t* const failure = write_text(path, text)) warn(failure);
}

void LogPanel::OnPrint() {
    const std::vector<LogRow> rows = shown_rows();
    if (rows.empty()) return;
    LogPrtPanel panel;
    panel.SetTime(rows.front()[0], rows.back()[0]);
    panel.SetData(rows);
    if (const AppCtx* const recorder = current_ctx()) {
        panel.SetProductName(product_name(recorder->GetSvrModel()));
        panel.SetSvrName(recorder->GetSysName());
    }
    if (panel.DoModal() == IDOK && !panel.Print()) warn(u"IDS_LOG_PRINT_FAILED");
}

}  // namespace zn
