#include "programs/setup/frame/recorder_line.h"

#include <memory>

#include "app/panels/shared/panel_help.h"
#include "common/accounts/account.h"
#include "config/records/cameras.h"

namespace zn {
namespace {

int load_accounts(ZnSession& session, int type, void* list) {
    PKB_GET_ACCOUNT_RSP answer;
    if (!session.GetSyncAccount(type == kSetupUsers ? kAccountUsers : kAccountGroups, &answer))
        return 0;
    const uint8_t* const image = answer.image.data();
    const int length = static_cast<int>(answer.image.size());
    return type == kSetupUsers
               ? Account::LoadUserListFromMem(static_cast<User::Map*>(list), image, length)
               : Account::LoadGroupListFromMem(static_cast<Group::Map*>(list), image, length);
}

int save_accounts(ZnSession& session, int type, const void* list, int last) {
    uint8_t* image = nullptr;
    int length = 0;
    const int packed =
        type == kSetupUsers
            ? Account::SaveUserListToMem(image, length, static_cast<const User::Map*>(list))
            : Account::SaveGroupListToMem(image, length, static_cast<const Group::Map*>(list));
    const std::unique_ptr<uint8_t[]> owned(image);
    const uint32_t file = type == kSetupUsers ? kAccountUsers : kAccountGroups;
    return packed &&
           session.SetSyncAccount(file | (last ? uint32_t{kAccountAnnounce} : 0), length, image);
}

bool is_accounts(int type) { return type == kSetupUsers || type == kSetupGroups; }

}  // namespace

int RecorderLine::IsUserPms(int right) const {
    return has_right(PMS_SET_LOGIN) && has_right(right);
}

int RecorderLine::GetUserPms(Bitmask256& rights) const {
    rights = Bitmask256();
    return has_right(PMS_SET_LOGIN) && current_ctx()->GetUserPms(rights);
}

int RecorderLine::GetCamCount() const { return current_ctx() ? current_ctx()->GetCamCount() : 0; }
int RecorderLine::GetArmInCount() const {
    return current_ctx() ? current_ctx()->GetArmInCount() : 0;
}
int RecorderLine::GetArmOutCount() const {
    return current_ctx() ? current_ctx()->GetArmOutCount() : 0;
}
int RecorderLine::GetAudCount() const { return current_ctx() ? current_ctx()->GetAudCount() : 0; }

int RecorderLine::Load(int type) {
    ZnSession* const session = current_session();
    if (!session) return 0;
    if (is_accounts(type))
        return session->GetAccount(type == kSetupUsers ? kAccountUsers : kAccountGroups);
    return session->LoadSetup(type);
}

int RecorderLine::LoadSync(int type, void* record) {
    ZnSession* const session = current_session();
    if (!session) return 0;
    if (is_accounts(type)) return load_accounts(*session, type, record);
    uint32_t size = 0;
    return session->LoadSyncSetup(type, size, record);
}

int RecorderLine::SaveSync(int type, const void* record, int last) {
    ZnSession* const session = current_session();
    if (!session) return 0;
    if (is_accounts(type)) return save_accounts(*session, type, record, last);
    const int saved = session->SaveSyncSetup(type, 0, record);
    // The recorder announces new names, too, but the next page is shown before that.
    if (saved && type == kSetupCamera)
        take_camera_names(*current_ctx(), *static_cast<const cfgSET_CAMERA*>(record));
    return saved;
}

void RecorderLine::SystemRebooting() {
    if (current_session()) current_session()->SystemRebooting();
}

void take_camera_names(AppCtx& recorder, const cfgSET_CAMERA& cameras) {
    for (int camera = 0; camera < cameras.items.size(); ++camera)
        recorder.SetCamName(camera, cameras.items[camera].szName);
}

}  // namespace zn
