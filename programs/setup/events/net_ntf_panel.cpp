#include "programs/setup/events/net_ntf_panel.h"

#include <algorithm>

#include "config/rules.h"
#include "programs/setup/events/mail_grp_mng_panel.h"
#include "programs/setup/events/mail_names.h"
#include "programs/setup/events/mail_recv_mng_panel.h"
#include "programs/setup/page/event_choice.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/setup_line.h"

namespace zn {
namespace {

using Mail = cfgSET_EMAIL_ITEM;

constexpr char16_t kTo[] = u"IDC_EVTMAIL_TO_EDIT", kCopies[] = u"IDC_EVTMAIL_CC_EDIT";
constexpr Field<Mail> kFields[] = {
    {u"IDC_EVTMAIL_LISTNAME_EDIT", &Mail::szListName, 127},
    {kTo, &Mail::szRecvIds, kLongestReceivers},
    {kCopies, &Mail::szCCIds, kLongestReceivers},
    {u"IDC_EVTMAIL_SUBJECT_EDIT", &Mail::szSubject, 127},
    {u"IDC_EVTMAIL_NAME_EDIT", &Mail::szSenderName, 127},
    {u"IDC_EVTMAIL_ADDR_EDIT", &Mail::szSenderEmail, 127},
    {u"IDC_EVTMAIL_SERVER_EDIT", &Mail::szSenderServer, 127},
    {u"IDC_EVTMAIL_AUTH", &Mail::bUseAuth},
    {u"IDC_EVTMAIL_ID_EDIT", &Mail::szAuthId, 127},
    {u"IDC_EVTMAIL_PWD_EDIT", &Mail::szAuthPw, 127},
};
constexpr EventChoice kEvents = {u"IDC_EVTMAIL_EMGC_RADIO",   u"IDC_EVTMAIL_EVENT_RADIO",
                                 u"IDC_EVTMAIL_MDCAM_CAMSEL", u"IDC_EVTMAIL_OBJWCH_CAMSEL",
                                 u"IDC_EVTMAIL_VLCAM_CAMSEL", u"IDC_EVTMAIL_ALMIN_CAMSEL"};

// In the order in which the user is asked for them.
constexpr std::pair<SetupText Mail::*, const char16_t*> kNeeded[] = {
    {&Mail::szRecvIds, u"IDS_RECEIVER_EMPTY"},     {&Mail::szSubject, u"IDS_SUBJECT_EMPTY"},
    {&Mail::szSenderName, u"IDS_MAILADDR_EMPTY"},  {&Mail::szSenderEmail, u"IDS_MAILADDR_EMPTY"},
    {&Mail::szSenderServer, u"IDS_SVRADDR_EMPTY"}, {&Mail::szAuthId, u"IDS_SVRID_EMPTY"},
    {&Mail::szAuthPw, u"IDS_SVRPW_EMPTY"}};

}  // namespace

NetNtfPanel::NetNtfPanel()
    : EntryPage(PMS_SET_EMAIL, {u"IDC_EVTMAIL_LIST_LISTCTRL",
                                u"IDC_EVTMAIL_ADD_BTN",
                                u"IDC_EVTMAIL_EDT_BTN",
                                u"IDC_EVTMAIL_DEL_BTN",
                                {{u"IDS_NO", 44}, {u"IDS_NAME", 240}}}) {}

const MessageMap* NetNtfPanel::GetMessageMap() const {
    using P = NetNtfPanel;
    static const MessageMap map{
        EntryPage::GetMessageMap(),
        {on_command(kEvents.emergencies, &P::OnEvents), on_command(kEvents.chosen, &P::OnEvents),
         on_command(u"IDC_EVTMAIL_TO_BTN", &P::OnReceivers),
         on_command(u"IDC_EVTMAIL_CC_BTN", &P::OnReceivers),
         on_command(u"IDC_EVTMAIL_GROUPMNG", &P::OnAddressBook)}};
    return &map;
}

void NetNtfPanel::enable(bool on) {
    EntryPage::enable(on);
    enable_events(*this, kEvents, on);
}

void NetNtfPanel::OnEvents() { enable_events(*this, kEvents, is_loaded()); }

EntryRow NetNtfPanel::row_of(int number, const Item& mail) const {
    return {format(u"%d", number), mail.szListName.c_str()};
}

// A new mail tells of cameras that lose their picture, until the user chooses other events. The
// recorder also writes to everybody on this page about trouble with recording, whatever is chosen.
void NetNtfPanel::begin_entry(Item& mail) const {
    mail.btNotiItemType = 1;
    mail.cbVloss = (uint64_t{1} << setup_line().GetCamCount()) - 1;
}

void NetNtfPanel::show_entry(const Item& mail) {
    show_fields(*this, kFields, mail);
    show_events(*this, kEvents, mail);
    OnEvents();
}

void NetNtfPanel::read_entry(Item& mail) const {
    read_fields(*this, kFields, mail);
    read_events(*this, kEvents, mail);
}

std::u16string NetNtfPanel::refusal(const Item& mail, int) const {
    for (const auto& [field, text_id] : kNeeded) {
        const bool of_login = field == &Mail::szAuthId || field == &Mail::szAuthPw;
        if (!*(mail.*field) && (mail.bUseAuth || !of_login)) return text_id;
    }
    return why_nobody({&mail, 1});
}

// The text that names the receivers whom the mails can't reach: the first wrong address or, when no
// address is wrong, all names that have none. Empty when the mails reach all their receivers.
std::u16string NetNtfPanel::why_nobody(std::span<const Item> mails) const {
    std::vector<std::u16string> nobody;
    for (const Item& mail : mails) {
        for (const SetupText* const list : {&mail.szRecvIds, &mail.szCCIds})
            mail_receivers(list->c_str(), *groups_, *users_, &nobody);
    }
    std::ranges::sort(nobody);
    nobody.erase(std::ranges::unique(nobody).begin(), nobody.end());
    for (const std::u16string& entry : nobody) {
        if (entry.find('@') != entry.npos) return u"IDS_MAIL_BAD_ADDRESS, " + entry;
    }
    return nobody.empty() ? u"" : u"IDS_MAIL_NOBODY, " + join_receivers(nobody);
}

void NetNtfPanel::OnReceivers() {
    std::u16string to, copies;
    GetChildWndText(kTo, to);
    GetChildWndText(kCopies, copies);
    MailRecvMngPanel panel(*groups_, *users_, to, copies);
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded()) return;
    SetChildWndText(kTo, panel.receivers());
    SetChildWndText(kCopies, panel.copies());
}

void NetNtfPanel::OnAddressBook() {
    MailGrpMngPanel panel(*groups_, *users_);
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive || !is_loaded()) return;
    const auto nobody = [this] { return why_nobody({items().begin(), items().end()}); };
    const std::u16string before = nobody();
    *groups_ = panel.groups();
    *users_ = panel.users();
    entries_.change_all([&](Mail& mail) {
        for (SetupText* const list : {&mail.szRecvIds, &mail.szCCIds}) {
            for (const auto& [from, to] : panel.renamed())
                *list = rename_receiver(list->c_str(), from, to);
        }
    });
    // Names the people who were deleted, but whom mails still name.
    std::u16string text;
    if (const std::u16string now = nobody(); now != before && LoadStringW(now.c_str(), &text))
        MsgBox(text.c_str(), LoadStringW(u"IDS_SET"));
}

}  // namespace zn
