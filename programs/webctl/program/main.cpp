// VornWebDVR, which the browser starts when somebody presses the button of a recorder's web page.
#include <cstdio>

#include "platform/desktop/dialogs/message_box.h"
#include "platform/desktop/host/screen.h"
#include "platform/programs/program.h"
#include "programs/webctl/program/login_form.h"
#include "programs/webctl/program/set_up_window.h"

namespace {

constexpr char kUsage[] = R"(Usage: VornWebDVR zorvane:http://RECORDER:PORT
Asks for a login at that recorder, and opens its web watch console, which it installs if need be.
)";

}  // namespace

int platform::program_main(int argc, char** argv) {
    const std::string_view argument = argc == 2 ? argv[1] : "";
    if (argument == "--help") return fputs(kUsage, stdout), 0;
    if (!platform::find_screen()) return 1;
    const std::optional<zn::PageAddress> page = zn::read_page_address(argument);
    if (!page) {
        show_message_box(u"Open the web page of a recorder, and press its button there.", u"Error",
                         BoxIcon::kError);
        return 2;
    }
    zn::LoginForm form(page->host);
    if (form.DoModal() == IDOK) zn::SetUpWindow(*page, form.recorder()).DoModal();
    return 0;
}
