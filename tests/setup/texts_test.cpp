// Whatever texts the records hold, their pages show them and leave them as they are.
#include "common/text/value_text.h"
#include "config/records/network.h"
#include "config/types/setup_table.h"
#include "platform/text/utf.h"
#include "programs/setup/frame/pages.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

constexpr char16_t kHard[] = u" a@b;c@d|e &#34 \"f\" 'g' <b>&amp \u00FC\u20AC\r\nh ";
// For the record of the mail page, which takes only addresses as the receivers of a mail.
constexpr char16_t kHardAddresses[] = u" a@b;c@d|e&#34\"f\"'g'&amp\u00FC\u20AC ";

// Puts `text` into every text of a record. Empty lists get an item, whose numbers are all 1.
void fill(const SetupRecord& record, void* data, const char16_t* text, bool is_new = false) {
    for (const SetupField& field : record.fields) {
        char* const place = static_cast<char*>(data) + field.attribute.offset;
        if (field.items) {
            const SetupRecord& items = field.items();
            auto& list = *reinterpret_cast<XmlList*>(place);
            const bool are_new = !list.count;
            if (are_new) list = {new char[items.size](), 1};
            for (int i = 0; i < list.count; ++i)
                fill(items, static_cast<char*>(list.items) + i * items.size, text, are_new);
        } else if (field.attribute.type == kValueText) {
            *reinterpret_cast<SetupText*>(place) = text;
        } else if (is_new) {
            *place = 1;
        }
    }
}

TEST(Pages, LeaveEveryTextAsItWas) {
    for (const PageRow& page : pages()) {
        if (!page.main) continue;
        SCOPED_TRACE(platform::to_utf8(page.name));
        PageHost host(page.name);
        host.give_the_rest([](int type, void* record) {
            fill(find_setup_row(type)->record(), record,
                 type == kSetupEmail ? kHardAddresses : kHard);
            // The page would lower a larger number, as the recorder does when it starts.
            if (type == kSetupNetwork) static_cast<cfgSET_NETINFO*>(record)->uMaxAcceptable = 10;
        });
        // A page with a list of entries takes over an entry's fields only when something was typed,
        // or when the button that changes the entry is pressed.
        for (const char* const change : {"IDC_EVTMAIL_EDT_BTN", "IDC_EMGCMON_EDT_BTN",
                                         "IDC_POS_APPLY_BTN", "IDC_POSTLK_APPLY_BTN"}) {
            if (!host.user.visible(change)) continue;
            host.press(change);
            EXPECT_EQ(host.told(), "");
        }
        EXPECT_EQ(host.leave(), 1);
        EXPECT_TRUE(host.saves.empty());
    }
}

}  // namespace
}  // namespace zn
