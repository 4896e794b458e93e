#include "programs/setup/events/mail_recv_mng_panel.h"

#include <algorithm>

#include "config/rules.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/setup/page/entry_list.h"

namespace zn {
namespace {

constexpr char16_t kBook[] = u"IDC_MAILRECV_BOOK_LIST";
constexpr struct {
    const char16_t *list, *add, *remove;
} kLists[] = {{u"IDC_MAILRECV_TO_LIST", u"IDC_MAILRECV_TO_ADD_BTN", u"IDC_MAILRECV_TO_DEL_BTN"},
              {u"IDC_MAILRECV_CC_LIST", u"IDC_MAILRECV_CC_ADD_BTN", u"IDC_MAILRECV_CC_DEL_BTN"}};

std::vector<int> selected_rows(const SkinEngine& panel, ControlId id) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    const int* indexes = nullptr;
    const int count = list ? list->GetSelItem(indexes) : 0;
    return {indexes, indexes + count};
}

}  // namespace

MailRecvMngPanel::MailRecvMngPanel(const cfgSET_EMAIL_GROUPLIST& groups,
                                   const cfgSET_EMAIL_USERLIST& users,
                                   const std::u16string& receivers, const std::u16string& copies)
    : OkCancelPanel(u"IDP_MAIL_RECV"), names_{split_receivers(receivers), split_receivers(copies)} {
    for (const cfgSET_EMAIL_GROUP& group : groups.items) {
        std::vector<std::u16string> members;
        for (const cfgSET_EMAIL_USER& member : group.members)
            members.emplace_back(member.szName.c_str());
        book_.emplace_back(format(u"[%s]", group.szName.c_str()), join_receivers(members));
    }
    for (const cfgSET_EMAIL_USER& user : users.items)
        book_.emplace_back(user.szName.c_str(), user.szAddr.c_str());
}

void MailRecvMngPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    add_columns(*this, kBook, {{u"IDS_NAME", 130}, {u"IDS_ADDRESS", 200}});
    std::vector<EntryRow> rows;
    for (const auto& [name, who] : book_) rows.push_back({name, who});
    fill_rows(*this, kBook, rows, -1);
    for (int list = 0; list < 2; ++list) {
        add_columns(*this, kLists[list].list, {{u"IDS_NAME", 300}});
        show(list);
    }
}

void MailRecvMngPanel::show(int list) {
    std::vector<EntryRow> rows;
    for (const std::u16string& name : names_[list]) rows.push_back({name});
    fill_rows(*this, kLists[list].list, rows, -1);
}

void MailRecvMngPanel::add(int list) {
    std::vector<std::u16string>& names = names_[list];
    for (const int row : selected_rows(*this, kBook)) {
        if (std::ranges::count(names, book_[row].first)) continue;
        names.push_back(book_[row].first);
        if (join_receivers(names).size() > kLongestReceivers) names.pop_back();
    }
    show(list);
}

void MailRecvMngPanel::remove(int list) {
    const std::vector<int> rows = selected_rows(*this, kLists[list].list);
    for (auto row = rows.rbegin(); row != rows.rend(); ++row)
        names_[list].erase(names_[list].begin() + *row);
    show(list);
}

int MailRecvMngPanel::OnCommand(CmdEvent* event) {
    for (int list = 0; list < 2; ++list) {
        if (event->code != BN_CLICKED) break;
        if (event->id == Id(kLists[list].add)) return add(list), 1;
        if (event->id == Id(kLists[list].remove)) return remove(list), 1;
    }
    return OkCancelPanel::OnCommand(event);
}

}  // namespace zn
