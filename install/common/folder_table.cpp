#include "install/common/folder_table.h"

#include "platform/files/paths.h"
#include "platform/machine/folders.h"
#include "platform/shell/user_folders.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char kWindowsFolder[] = "C:\\windows";

std::string suite_path(const std::string& native) {
    return platform::to_utf8(platform::suite_path(native));
}

void replace_all(std::string& text, std::string_view placeholder, const std::string& value) {
    for (size_t at = 0; (at = text.find(placeholder, at)) != text.npos; at += value.size()) {
        text.replace(at, placeholder.size(), value);
    }
}

}  // namespace

FolderTable::FolderTable(const ScriptHeader& script)
    : temp(platform::to_utf8(platform::temp_folder())),
      menu(suite_path(platform::menu_folder())),
      startup(suite_path(platform::startup_folder())),
      desktop(suite_path(platform::desktop_folder())),
      script_(script) {}

std::string FolderTable::ExpandPlaceholders(std::string text) const {
    const struct {
        std::string_view placeholder;
        std::string value;
    } kRows[] = {
        {"<TARGET_DIR>", target},
        {"<TEMP_DIR>", temp},
        {"<COMPANY_NAME>", text_of(script_.company_name)},
        {"<MODEL_NAME>", text_of(script_.model_name)},
        {"<MODEL_VERSION>", text_of(script_.model_version)},
        {"<MODEL_BUILDNUMBER>", text_of(script_.build_number)},
        {"<ROOT_DRIVE>", "C:"},
        {"<WINDOW_DIR>", kWindowsFolder},
        {"<DESKTOP_DIR>", desktop},
        {"<PROGRAMFILES_DIR>", "C:\\Program Files"},
        {"<STARTMENU_DIR>", menu},
        {"<STARTMENUPROGRAM_DIR>", menu},
        {"<STARTMENUSTARTUP_DIR>", startup},
        {"<SYSTEM_DIR>", std::string(kWindowsFolder) + "\\system32"},
    };
    for (const auto& row : kRows) replace_all(text, row.placeholder, row.value);
    return text;
}

}  // namespace zn
