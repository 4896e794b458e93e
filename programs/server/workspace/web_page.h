// Serves the page from which other PCs get the web console: the folder "web" beside the programs,
// and nothing else. znwebport takes the browsers' connections, and starts the operating system's
// web server for each, up to a limit. It ends with the recorder, even when the recorder crashes.
#pragma once

#include <optional>
#include <string>

#include "common/log/event_log.h"
#include "platform/programs/starting/child.h"

namespace zn {

class DvrSvrCtx;

class WebPage {
 public:
    // Reads whether the owner's options allow the page. Later changes of the options don't count.
    explicit WebPage(DvrSvrCtx& context);

    // Goes by the settings as they are now. A server that runs as they say is left alone, one that
    // has ended is started anew.
    void Follow();

    // For browsers on other PCs; "" while nothing is served.
    std::string address() const;

 private:
    uint16_t wanted_port() const;
    std::u16string Serve();
    void Tell(LogLevel level, const std::u16string& news);

    DvrSvrCtx& context_;
    const bool allowed_;
    uint16_t port_ = 0;
    std::optional<platform::ChildProgram> server_;
    std::u16string told_;
};

}  // namespace zn
