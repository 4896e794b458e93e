#include "programs/watch/pages/drive_choice.h"

#include <utility>

#include "app/panels/shared/panel_help.h"
#include "common/disks/usb_drive.h"
#include "platform/disks/drives.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// Also null when the user may not choose drives.
const AppCtx* local_recorder() {
    const AppCtx* const local = GetCtxMgr() ? GetCtxMgr()->GetLocalCtx() : nullptr;
    return local && local->IsUserPms(PMS_SVR_DBALLOC) ? local : nullptr;
}

}  // namespace

void DriveChoice::ask() {
    if (local_recorder()) asked_ = local_recorder()->GetSession()->GetStgInfo();
}

void DriveChoice::choose(const AppCtx& recorder, const PKB_GET_STG_RSP& list) {
    if (&recorder != local_recorder() || !std::exchange(asked_, false)) return;
    WchDbAllocPanel panel;
    for (int index = 0; index < std::ssize(list.drives); ++index) {
        const DB_ALLOC_ITEM& drive = list.drives[index];
        if (drive_letter(drive.letter) && !IsUsbDrive(drive.letter))
            panel.SetLogicalDrv(index, &drive);
    }
    if (panel.DoModal() != IDOK) return;

    const std::vector<DB_ALLOC_ITEM> wanted = panel.allocation_list();
    uint32_t in_use = 0;
    for (const DB_ALLOC_ITEM& drive : wanted) {
        if (drive.in_use) in_use |= 1u << (drive_letter(drive.letter) - 'A');
    }
    post_message(HWND_BROADCAST, g_uDBAllocMsg, in_use, 0);
    if (!local_recorder() || !local_recorder()->GetSession()->SetStgInfo(
                                 wanted.data(), wanted.size() * sizeof(DB_ALLOC_ITEM)))
        warn(u"IDS_DB_ALLOC_FAILED");
}

void DriveChoice::on_answer(const AppCtx& recorder, bool done) {
    recorder.GetSession()->GetDbStgInfo();
    if (!done) warn(u"IDS_DB_ALLOC_FAILED");
}

}  // namespace zn
