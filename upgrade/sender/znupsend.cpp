// Sends a new version to recorders, for the person who looks after them:
//
//     znupsend 192.168.0.10 192.168.0.11:12004 zorvane.zip
//
// The program ends with 0 when all recorders have the version.
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>

#include <map>
#include <memory>
#include <utility>

#include "common/files/fs.h"
#include "common/text/address_text.h"
#include "platform/files/paths.h"
#include "platform/machine/folders.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "upgrade/client/uptp_client.h"
#include "upgrade/messages/window_messages.h"
#include "upgrade/package/texts.h"

namespace {

using platform::Param;
using zn::UptpSvrInfo;

constexpr uint32_t kLook = 100;  // ms between looks at the recorders' states

// The decisions not to send the package, and the states that follow from them.
constexpr uint32_t kDropEqual = 0, kDropOlder = 1;
constexpr UptpSvrInfo::State kHasIt = UptpSvrInfo::kNotSent0, kHasNewer = UptpSvrInfo::kNotSent1;

const char* words(UptpSvrInfo::State state) {
    switch (state) {
        case UptpSvrInfo::kConnecting:
            return "connecting";
        case UptpSvrInfo::kAsked:
            return "connected";
        case UptpSvrInfo::kLost:
            return "connection lost";
        case UptpSvrInfo::kBusy:
            return "busy with another client";
        case UptpSvrInfo::kSending:
            return "sending";
        case UptpSvrInfo::kSent:
            return "installing";
        case UptpSvrInfo::kInstalled:
            return "installed";
        case UptpSvrInfo::kFailed:
            return "failed";
        case kHasIt:
            return "has this version already";
        case kHasNewer:
            return "has a newer version, and takes no older one";
        default:
            return "";
    }
}

void tell(const zn::ipkey& key, const std::string& text) {
    char16_t address[24];
    zn::ipv4toaddrport(address, std::size(address), key.address(), key.port());
    printf("%s  %s\n", platform::to_utf8(address).c_str(), text.c_str());
    fflush(stdout);
}

uint32_t decide(const zn::UptpPackage& package, const std::u16string& installed) {
    const int order = package.CmprVersion(installed);
    return order < 0 ? uint32_t{zn::kUptpSend} : order == 0 ? kDropEqual : kDropOlder;
}

void show_version_and_send(zn::UptpClient& client, const zn::UptpPackage& package, Param wParam,
                           Param lParam) {
    auto key = std::make_unique<zn::ipkey>(*reinterpret_cast<zn::ipkey*>(wParam));
    delete reinterpret_cast<zn::ipkey*>(wParam);
    const std::unique_ptr<zn::tagUptpSysInfo> info(reinterpret_cast<zn::tagUptpSysInfo*>(lParam));
    tell(*key, platform::to_utf8(
                   platform::format(u"%s %s, version %s", info->oem, info->model, info->version)));
    auto decision = std::make_unique<uint32_t>(decide(package, info->version));
    if (zn::UptpPstMsg(&client, zn::kUptpSendPkgData, reinterpret_cast<Param>(key.get()),
                       reinterpret_cast<Param>(decision.get()))) {
        key.release();
        decision.release();
    }
}

// Prints the states that have changed. False when all connections have ended.
bool show_states(const zn::UptpClient& client, std::map<zn::ipkey, UptpSvrInfo::State>& shown) {
    bool going_on = false;
    for (const UptpSvrInfo& server : client.GetSvrList()) {
        going_on |= server.in_progress || server.state == UptpSvrInfo::kNew;
        const UptpSvrInfo::State before = std::exchange(shown[server.key], server.state);
        if (before == server.state) continue;
        const bool was_there = before != UptpSvrInfo::kNew && before != UptpSvrInfo::kConnecting;
        tell(server.key, server.state == UptpSvrInfo::kLost && !was_there
                             ? "does not answer: does znupagent run there, and on this port?"
                             : words(server.state));
    }
    return going_on;
}

bool add_server(zn::UptpClient& client, const std::string& target) {
    const size_t colon = target.find(':');
    int port = zn::kUptpPort;
    std::string more;
    if (colon != target.npos && platform::scan(target.c_str() + colon, ":%9d%s", &port, &more) != 1)
        return false;
    return port > 0 && port <= 0xFFFF &&
           client.AddServer(platform::to_utf16(target.substr(0, colon)).c_str(), port) == 0;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) {
        fprintf(stderr, "znupsend HOST[:PORT]... PACKAGE\n");
        return 2;
    }
    if (argc - 2 > int{zn::kUptpMostGroups}) {
        fprintf(stderr, "Name %d recorders at most, and the others in the next call.\n",
                int{zn::kUptpMostGroups});
        return 2;
    }
    platform::register_class(u"znupsend", 0, platform::kDefaultProc);
    const platform::HWND window =
        platform::create_window({u"znupsend", u"", 0, 0, {}, nullptr, 0, nullptr});
    zn::UptpPackage package;
    zn::UptpClient client;
    char* const file = realpath(argv[argc - 1], nullptr);
    const std::u16string path = file ? platform::suite_path(file) : u"";
    free(file);
    // Unpacks into a folder of its own, because another znupsend may run at the same time. The
    // folder is deleted at once, since only the package itself is sent.
    const std::u16string unpacked =
        platform::format(u"%s\\znupsend-%d", platform::temp_folder(), getpid());
    const bool is_package = package.LoadPackage(path, unpacked) == 0;
    zn::fs_del_dir(unpacked.c_str());
    if (!is_package) {
        fprintf(stderr, "%s is no package.\n", argv[argc - 1]);
        return 2;
    }
    for (int i = 1; i < argc - 1; ++i) {
        if (add_server(client, argv[i])) continue;
        fprintf(stderr, "%s is not known.\n", argv[i]);
        return 2;
    }
    std::u16string size;
    zn::FileSizeToString(package.GetFileSize(), size);
    printf("%s, %s\n", argv[argc - 1], platform::to_utf8(size).c_str());
    if (client.StartUp(window) || client.SetPackage(&package) || client.SendPackage()) return 2;

    std::map<zn::ipkey, UptpSvrInfo::State> shown;
    platform::start_timer(window, 1, kLook);
    for (platform::MSG told; platform::get_message(told);) {
        if (told.message == zn::WM_ZNUPGREMOTE_VERSION)
            show_version_and_send(client, package, told.wParam, told.lParam);
        if (told.message == zn::WM_ZNUPGREMOTE_NOTENOUGHMEMORY) return 2;
        if (told.message == platform::WM_TIMER && !show_states(client, shown)) break;
    }
    for (const auto& [key, state] : shown) {
        if (state != UptpSvrInfo::kInstalled && state != kHasIt) return 1;
    }
    return 0;
}
