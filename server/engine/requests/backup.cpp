// Backups are made by a backup console, on this PC or another: the recorder hands the job on.
#include <algorithm>

#include "common/text/address_text.h"
#include "platform/windows/message.h"
#include "server/engine/network/handler.h"
#include "server/engine/requests/handlers.h"
#include "server/engine/requests/outside_rules.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"

namespace zn::requests {
namespace {

// Whether the address means "this PC". When a console on another PC sends it, it means that PC.
bool is_loopback(const std::u16string& address) {
    uint32_t ipv4 = 0;
    return address == u"localhost" || (addrtoipv4(address.c_str(), ipv4) && ipv4 >> 24 == 127);
}

// Limits how many backups of a user may wait. Each makes the next order take longer, and one whose
// recorder never answers stays for ever.
bool may_order_more(const std::u16string& user) {
    constexpr int kMostWaiting = 100;
    int waiting = 0;
    const auto count = [&](const ListedBackup& job) {
        waiting += job.orderer == user;
        return ListedJob::kKept;
    };
    return edit_backup_list(count) && waiting < kMostWaiting;
}

}  // namespace

bool get_backup_devices(Request& request) {
    return request.Answer(offered_devices(request.ctx, request.client.is_local()));
}

// Hands the job on as it came: only the backup console reads it.
bool start_backup_elsewhere(Request& request, const PKB_START_BACKUP_REQ& body) {
    request.handler.SendBakInfo(body.address, body.job, request.client);
    return request.Answer();
}

bool start_backup_here(Request& request, const PKB_REMOTE_BACKUP_REQ& body) {
    if (body.starttime == 0 || body.endtime == 0) return request.Answer(kResultFailed);
    ListedBackup job{body};
    if (!request.client.is_local()) {
        const PeerLogin login = request.client.login();
        job.orderer = login.proven;
        job.orderer_password = login.password;
        if (!is_fit_target(request.ctx, job.storagetype, job.path) || !may_order_more(job.orderer))
            return request.Answer(kResultFailed);
        if (is_loopback(job.ipv4)) job.ipv4 = request.client.address_text();
        // Both become part of a folder's name.
        for (std::u16string* const name : {&job.svrname, &job.ipv4}) {
            std::ranges::replace_if(*name, [](char16_t c) { return c == '\\' || c == '/'; }, u'_');
        }
    }
    job.cambit &= request.access.Cameras(kShsBackup);
    if (!job.cambit || !add_to_backup_list(job)) return request.Answer(kResultFailed);
    platform::post_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    return request.Answer();
}

}  // namespace zn::requests
