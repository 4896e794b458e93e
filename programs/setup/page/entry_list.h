// A page whose record is a list of entries, of which one is edited: a list with the buttons Add,
// Change and Delete, and the controls for the entry. Derive from EntryPage, and say what an entry
// looks like. What was typed counts when another entry is chosen or the page is left, also when no
// button was pressed; what cannot be so is told, and stays in sight.
#pragma once

#include <optional>
#include <utility>

#include "app/common/shared/panel_basics.h"
#include "common/text/zn_string.h"
#include "config/records/fields.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "platform/desktop/controls/list_view/list_records.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

struct EntryControls {
    const char16_t *list, *add, *change, *remove;
    std::vector<ListColumn> columns;
    int most = 1000;
};
using EntryRow = std::vector<std::u16string>;

void fill_rows(const SkinEngine& panel, ControlId list, const std::vector<EntryRow>& rows,
               int selected);
// What an LVN_ITEMCHANGED tells: the row that is selected now, -1 for none, or nothing new.
std::optional<int> newly_selected(const NMHDR* change, int selected);
void enable_buttons(const SkinEngine& panel, const EntryControls& controls, bool on, bool may_add,
                    int selected);

template <class Record>
class EntryPage : public SetupPanel {
 public:
    const MessageMap* GetMessageMap() const override {
        using P = EntryPage;
        static const MessageMap map{
            SetupPanel::GetMessageMap(),
            {on_notify(LVN_ITEMCHANGED, controls_.list, &P::OnSelected),
             on_message(kMsgRowChosen, &P::OnRowChosen), on_command(controls_.add, &P::OnAdd),
             on_command(controls_.change, &P::OnChange),
             on_command(controls_.remove, &P::OnDelete)}};
        return &map;
    }

 protected:
    using Item = typename decltype(Record::items)::Item;

    EntryPage(int right, EntryControls controls)
        : SetupPanel(right), controls_(std::move(controls)) {}

    virtual EntryRow row_of(int number, const Item& entry) const = 0;
    virtual const SetupText& name_of(const Item& entry) const = 0;  // no two may have the same
    virtual Item new_entry() const { return {}; }
    virtual void show_entry(const Item& entry) = 0;
    virtual void read_entry(Item& entry) const = 0;  // into what was shown
    // The id of the text that says why it cannot be so, perhaps with a comma and what goes behind
    // it; null when it can. `before` is what it was, null for a new one.
    virtual const char16_t* refusal(const Item& entry, int index, const Item* before) const = 0;
    virtual bool may_delete(int /*index*/) { return true; }  // false: the user was told why

    void prepare() override { add_columns(*this, controls_.list, controls_.columns); }
    void show() override {
        selected_ = std::min(selected_, items().size() - 1);
        taken_ = false;
        before_ = selected_ < 0 ? std::nullopt : std::optional<Item>(items()[selected_]);
        base_ = before_ ? *before_ : new_entry();
        refill();
        show_entry(base_);
        shown_ = typed();
    }
    void read() override {
        const Item entry = typed();
        if (entry == shown_) return;
        if (selected_ >= 0) {
            items()[selected_] = entry;
        } else if (has_room()) {
            items().push_back(entry);
            selected_ = items().size() - 1;
        } else {
            return;
        }
        taken_ = true;
        base_ = shown_ = entry;
        refill();
    }
    bool check() override { return !taken_ || !refuses(items()[selected_], selected_, before()); }
    void on_saved(const PageRecord& record) override {
        if (&record != &list_ || selected_ < 0) return;
        before_ = items()[selected_];
        taken_ = false;
    }
    void enable(bool on) override {
        SetupPanel::enable(on);
        enable_buttons(*this, controls_, on, has_room(), selected_);
    }
    virtual bool may_add() const { return true; }

    // For lists that are filled later than the page, such as drives. What was typed stays.
    void show_entry_again() {
        const bool untouched = typed() == shown_;
        show_entry(untouched ? base_ : typed());
        if (untouched) shown_ = typed();
    }

    // For what follows from elsewhere, such as a new name. What was typed stays, but for that.
    template <class Change>
    void change_all(Change change) {
        for (Item& entry : items()) change(entry);
        if (before_) change(*before_);
        Item now = typed();
        for (Item* const entry : {&now, &base_, &shown_}) change(*entry);
        show_entry(now);
    }

    int selected() const { return selected_; }
    decltype(Record::items)& items() { return list_->items; }
    const decltype(Record::items)& items() const { return list_->items; }

    Edited<Record> list_{*this};

 private:
    bool has_room() const { return may_add() && items().size() < controls_.most; }
    const Item* before() const { return before_ ? &*before_ : nullptr; }
    Item typed() const {
        Item entry = base_;
        read_entry(entry);
        return entry;
    }
    void refill() {
        std::vector<EntryRow> rows;
        for (const Item& entry : items())
            rows.push_back(row_of(static_cast<int>(rows.size()) + 1, entry));
        refilling_ = true;
        fill_rows(*this, controls_.list, rows, selected_);
        refilling_ = false;
        enable_buttons(*this, controls_, is_loaded(), has_room(), selected_);
    }
    bool refuses(const Item& entry, int index, const Item* before) {
        const char16_t* why = refusal(entry, index, before);
        const ZnStringW name = name_of(entry).c_str();
        for (int i = 0; i < items().size(); ++i) {
            if (i != index && name.compare_nocase(name_of(items()[i]).c_str()) == 0)
                why = u"IDS_NAME_EXIST";
        }
        if (name.empty()) why = u"IDS_NAME_EMPTY";
        std::u16string text;
        if (LoadStringW(why, &text)) MsgBox(text.c_str(), LoadStringW(u"IDS_SET"));
        return why;
    }
    // Something new was typed over the selected entry, which so stays as it was.
    void give_back() {
        if (!std::exchange(taken_, false)) return;
        if (before_) {
            items()[selected_] = *before_;
        } else {
            items().erase(selected_);
            selected_ = -1;
        }
        shown_ = before_ ? *before_ : new_entry();  // what is still typed counts again
    }

    // The list is still at it, and no box may open amid this.
    void OnSelected(NMHDR* change, Param*) {
        if (!refilling_ && !is_showing() && newly_selected(change, selected_))
            PostMessage(kMsgRowChosen);
    }
    Param OnRowChosen(Param, Param) {
        const auto* const list = GetCtrl<ListCtrl>(controls_.list);
        const int row = list ? list->GetNextItem(-1, LVIS_SELECTED) : -1;
        if (!is_loaded() || row == selected_) return 0;
        read();
        const auto alive = life();
        if (check()) {
            selected_ = row;
            show_again();
        } else if (*alive) {
            refill();
        }
        return 0;
    }
    void OnAdd() {
        const Item entry = typed();
        give_back();
        if (items().size() >= controls_.most || refuses(entry, -1, nullptr)) return;
        items().push_back(entry);
        selected_ = items().size() - 1;
        show_again();
    }
    void OnChange() {
        const Item entry = typed();
        if (selected_ < 0 || refuses(entry, selected_, before())) return;
        items()[selected_] = entry;
        show_again();
    }
    void OnDelete() {
        const auto alive = life();
        if (selected_ < 0 || !may_delete(selected_) ||
            MsgBox(LoadStringW(u"IDS_SURE_DEL_ITEM"), LoadStringW(u"IDS_SET"),
                   MB_YESNO | MB_ICONQUESTION) != IDYES ||
            !*alive || !is_loaded() || selected_ < 0) {
            return;
        }
        items().erase(selected_);
        show_again();
    }

    static constexpr uint32_t kMsgRowChosen = WM_USER + 2001;

    const EntryControls controls_;
    int selected_ = 0;
    bool refilling_ = false, taken_ = false;
    std::optional<Item> before_;  // the selected entry before anything was typed
    Item base_;                   // what the controls began with, and what they have no room for
    Item shown_;                  // as they read back then: anything else was typed
};

}  // namespace zn
