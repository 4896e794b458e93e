#include "app/panels/playback/sub_op_panel.h"

#include "app/panels/playback/bmk_panel.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"

namespace zn {
namespace {

// Whether the user can work with the display's pictures: not during a search, and not while he
// marks the area for an object search, because another picture then lies over them.
bool has_display(const AppSts& status) {
    const bool marks_area = status.IsQryMode() && status.IsQryObjSet();
    return status.IsMdCon() && !status.IsSearching() && !marks_area;
}

bool shows_one_camera(const AppSts& status) {
    return has_display(status) &&
           (status.IsQryMode() ? !status.IsQrySeqMode() : status.IsFullView());
}

bool plays_back(const AppSts& status) { return !status.IsQryMode(); }

constexpr struct {
    const char16_t* button;
    uint32_t command;
    bool (*is_usable)(const AppSts&);
} kButtons[] = {
    {u"IDC_SUBOP_SNAPSHOT", kCmdSnapshot, has_display},
    {u"IDC_SUBOP_PRINT", kCmdPrint, shows_one_camera},
    {u"IDC_SUBOP_FIT", kCmdFit, shows_one_camera},
    {u"IDC_SUBOP_ENLARGE", kCmdEnlarge, shows_one_camera},
    {u"IDC_SUBOP_OPEN", kCmdOpenBackupFolder, plays_back},
};

}  // namespace

void SubOpPanel::onIdleUpdUI() {
    for (const auto& row : kButtons) enable_ctrl(*this, row.button, row.is_usable(*GetAppSts()));
    enable_ctrl(*this, u"IDC_SUBOP_BMK", current_ctx() != nullptr);
}

int SubOpPanel::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED) return 0;
    for (const auto& row : kButtons) {
        if (event->id == Id(row.button)) return SendCmd(row.command), 1;
    }
    if (event->id == Id(u"IDC_SUBOP_BMK")) return show_bmk_panel(), 1;
    return 0;
}

}  // namespace zn
