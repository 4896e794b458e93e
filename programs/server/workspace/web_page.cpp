#include "programs/server/workspace/web_page.h"

#include <string.h>

#include <utility>

#include "common/files/fs.h"
#include "net/sockets/address.h"
#include "platform/files/paths.h"
#include "platform/machine/options.h"
#include "platform/programs/starting/start.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/listener.h"

namespace zn {
namespace {

using platform::format;

constexpr char16_t kFolder[] = u"web";  // beside the programs

std::u16string native(std::u16string_view path) {
    return platform::to_utf16(platform::find_path(path));
}

}  // namespace

WebPage::WebPage(DvrSvrCtx& context) : context_(context), allowed_(platform::options().web_page) {
    Follow();
}

void WebPage::Follow() {
    const uint16_t wanted = wanted_port();
    const std::optional<int> end = server_ ? server_->wait({}) : std::nullopt;
    const auto tell_address = [this] {
        Tell(kLogNormal, format(u"the page for browsers is at %hs", address()));
    };
    // Tells the address again, because a router gives it to the PC after the start, and perhaps
    // another one later.
    if (server_ && !end && wanted == port_) return tell_address();
    server_.reset();
    port_ = wanted;
    if (port_ == 0) return;
    if (const std::u16string failure = Serve(); !failure.empty()) {
        server_.reset();
        Tell(kLogCritical, u"there is no page for browsers: " + failure);
    } else if (end) {
        Tell(kLogCritical, format(u"the web server has ended with %d, and is started anew.", *end));
    } else {
        tell_address();
    }
}

uint16_t WebPage::wanted_port() const {
    ServerSettings& settings = context_.settings();
    const uint32_t port = settings.Get<cfgSET_PORT>()->uWebDvrPort;
    return allowed_ && settings.Get<cfgSET_NETINFO>()->bAllowWebDVR && is_port(port) ? port : 0;
}

// Starts the web server. Returns "", or why that is not possible.
std::u16string WebPage::Serve() {
    const std::u16string program = platform::system_program("busybox");
    if (program.empty()) return u"the package \"busybox\" is not installed.";
    if (!fs_is_dir(kFolder)) return u"the folder \"web\" is missing.";
    // The server itself would say this only on the terminal.
    if (!is_free(port_)) return format(u"port %d cannot be opened.", port_);
    // Gives the server an empty settings file. Otherwise it would use one that the PC has for
    // another server.
    const int error =
        server_.emplace().start(u"znwebport", {format(u"%d", port_), native(program), u"httpd",
                                               u"-i", u"-c", u"/dev/null", u"-h", native(kFolder)});
    return error ? platform::to_utf16(strerror(error)) : u"";
}

// Follow is called every minute, so the same news is logged only once.
void WebPage::Tell(LogLevel level, const std::u16string& news) {
    if (std::exchange(told_, news) != news) {
        context_.log().WriteLog(level, kLogNetwork, u"%s", news);
    }
}

std::string WebPage::address() const {
    if (!server_) return "";
    SockAddr host{};
    host.sin_addr.s_addr = sock_hostaddr();
    char16_t text[16];
    sock_addr_to_str(host, text);
    return format("http://%ls:%d/", text, port_);
}

}  // namespace zn
