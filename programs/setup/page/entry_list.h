// A list of entries of which one is edited: the list with the buttons Add, Change and Delete, and
// the controls for the entry. What was typed counts when another entry is chosen or the panel is
// left, even when no button was pressed. If it cannot be accepted, the user is told why, and it
// stays in sight.
//
// A page whose record is such a list derives from EntryPage (entry_page.h). A dialog derives from
// EntryForm, once for each of its lists, and has an EntryList for each.
#pragma once

#include <utility>

#include "app/common/shared/panel_basics.h"
#include "common/text/zn_string.h"
#include "config/records/fields.h"
#include "gui/controls/lists/columns.h"
#include "platform/desktop/controls/list_view/list_records.h"
#include "programs/setup/page/entry_edits.h"

namespace zn {

struct EntryControls {
    const char16_t *list, *add, *change, *remove;
    std::vector<ListColumn> columns;
    int most = 1000;
};
using EntryRow = std::vector<std::u16string>;

void fill_rows(const SkinEngine& panel, ControlId list, const std::vector<EntryRow>& rows,
               int selected);
int selected_row(const SkinEngine& panel, ControlId list);  // -1 for none

template <class Item>
class EntryList;

// What an entry looks like, and what may be done with it. refusal(), keeps_name() and no_room()
// return a reason: the id of a text, and after a comma perhaps more words, which are shown behind
// that text. An empty reason means that nothing is wrong.
template <class Item>
class EntryForm {
 public:
    virtual EntryRow row_of(int number, const Item& entry) const = 0;
    virtual const SetupText* name_of(const Item& entry) const = 0;  // no two may have the same
    virtual void begin_entry(Item& /*entry*/) const {}              // what a new one has at first
    virtual void show_entry(const Item& entry) = 0;
    virtual void read_entry(Item& entry) const = 0;  // into the entry that was shown

    // Why the entry cannot be accepted.
    virtual std::u16string refusal(const Item& entry, int index) const = 0;
    virtual std::u16string keeps_name() const { return {}; }  // why it cannot be renamed
    virtual std::u16string no_room() const { return {}; }     // why none can be added now
    // False when the user has said No, or was told why the entry has to stay.
    virtual bool may_delete(int /*index*/) { return true; }
    // `now` is null for an entry that was deleted.
    virtual void on_changed(const Item& /*before*/, const Item* /*now*/) {}

    virtual bool is_open() const { return true; }  // entries are shown, and can be edited
    virtual void show_list(EntryList<Item>& list) { list.show(); }

 protected:
    ~EntryForm() = default;
};

template <class Item>
class EntryList {
 public:
    // `items` and `form` belong to the panel, and live as long.
    EntryList(Panel& panel, EntryForm<Item>& form, SetupList<Item>& items, EntryControls controls,
              int selected)
        : panel_(panel),
          form_(form),
          items_(items),
          controls_(std::move(controls)),
          edits_(items, selected) {}

    int selected() const { return edits_.selected(); }

    void prepare() { add_columns(panel_, controls_.list, controls_.columns); }  // once
    void show() {
        edits_.select(selected());
        base_ = chosen_entry();
        refill();
        form_.show_entry(base_);
        shown_ = typed();
    }
    void enable() {
        const bool on = form_.is_open();
        enable_ctrl(panel_, controls_.add, on && no_room(items_.size()).empty());
        enable_ctrl(panel_, controls_.change, on && selected() >= 0);
        enable_ctrl(panel_, controls_.remove, on && selected() >= 0);
    }

    // Takes over what was typed. False when the user has to change it first. An EntryPage calls
    // read(), check() and settle() itself: between the last two, it asks the user whether to save.
    bool take_over() {
        read();
        if (!check()) return false;
        settle();
        return true;
    }
    void read() {
        const Item entry = typed();
        if (entry == shown_) return;
        if (is_another(entry)) {
            edits_.type_as_new(entry);
        } else {
            edits_.type(entry);
        }
        base_ = shown_ = entry;
        refill();
    }
    bool check() {
        if (!edits_.is_typed()) return true;
        if (!stands_alone()) return false;
        return edits_.before() ? !refuses(items_[selected()], selected(), edits_.before())
                               : stands_or_goes();
    }
    void settle() {
        if (const auto replaced = edits_.settle()) form_.on_changed(*replaced, edits_.before());
    }

    // Called when the controls offer something else, such as other drives. What was typed stays.
    void show_entry_again() {
        const bool untouched = typed() == shown_;
        form_.show_entry(untouched ? base_ : typed());
        if (untouched) shown_ = typed();
    }
    // Changes all entries after a change elsewhere, such as a new name. All else that was typed
    // stays.
    template <class Change>
    void change_all(Change change) {
        edits_.change_all(change);
        change_shown(change);
    }
    // For a button that changes the entry at once.
    template <class Change>
    void change_selected(Change change) {
        edits_.change_selected(change);
        change_shown(change);
    }

    // The panel passes on all its events. OnCommand returns true when the event was for this list.
    bool OnCommand(const CmdEvent& event) {
        const auto is = [&](const char16_t* id) { return event.id == Id(id); };
        if (event.code == kRowChosen && is(controls_.list)) return OnRowChosen(), true;
        if (event.code != BN_CLICKED) return false;
        if (is(controls_.add)) return OnAdd(), true;
        if (is(controls_.change)) return OnChange(), true;
        if (is(controls_.remove)) return OnDelete(), true;
        return false;
    }
    void OnNotify(const NotifyEvent& event) {
        if (event.id != Id(controls_.list) || event.header->code != LVN_ITEMCHANGED || refilling_)
            return;
        // Posts a message, because the list is still changing its rows, and no box may open
        // meanwhile.
        if (!std::exchange(row_posted_, true))
            panel_.PostMessage(WM_COMMAND, make_param(Id(controls_.list), kRowChosen));
    }

 private:
    static constexpr uint32_t kRowChosen = 0x7001;  // a code that no control has

    Item new_entry() const {
        Item entry;
        form_.begin_entry(entry);
        return entry;
    }
    Item typed() const {
        Item entry = base_;
        form_.read_entry(entry);
        return entry;
    }
    Item chosen_entry() const { return edits_.before() ? *edits_.before() : new_entry(); }
    template <class Change>
    void change_shown(Change change) {
        Item now = typed();
        for (Item* const entry : {&now, &base_, &shown_}) change(*entry);
        form_.show_entry(now);
    }

    bool has_its_name(const Item& entry) const {
        const SetupText* const name = form_.name_of(entry);
        return name &&
               ZnStringW(name->c_str()).compare_nocase(form_.name_of(*edits_.before())->c_str()) ==
                   0;
    }
    bool is_another(const Item& entry) const {
        return edits_.before() && !has_its_name(entry) && !form_.keeps_name().empty();
    }

    // When the user has typed another name over an entry that he has just added, asks whether that
    // is a correction, or the next entry, for which he forgot to press Add. False when he has not
    // answered.
    bool stands_alone() {
        if (edits_.state() != edits_.kTypedOverAdded || has_its_name(items_[selected()]))
            return true;
        const auto alive = panel_.life();
        const int answer = MsgBox(LoadStringW(u"IDS_ANOTHER_ENTRY"), LoadStringW(u"IDS_SET"),
                                  MB_YESNO | MB_ICONQUESTION);
        if (!*alive || !edits_.is_typed() || (answer != IDYES && answer != IDNO)) return false;
        edits_.settle_whether_new(answer == IDYES);
        if (answer == IDYES) refill();
        return true;
    }

    void refill() {
        std::vector<EntryRow> rows;
        for (const Item& entry : items_)
            rows.push_back(form_.row_of(static_cast<int>(rows.size()) + 1, entry));
        refilling_ = true;
        fill_rows(panel_, controls_.list, rows, selected());
        refilling_ = false;
        enable();
    }

    std::u16string no_room(int others) const {
        return others < controls_.most ? form_.no_room() : u"IDS_LIST_FULL";
    }
    std::u16string why_not(const Item& entry, int index, const Item* before) const {
        if (const SetupText* const name = form_.name_of(entry)) {
            if (!**name) return u"IDS_LIST_NAME_EMPTY";
            for (int i = 0; i < items_.size(); ++i) {
                const ZnStringW other = form_.name_of(items_[i])->c_str();
                if (i != index && other.compare_nocase(name->c_str()) == 0)
                    return u"IDS_NAME_EXIST";
            }
            if (before && *name != *form_.name_of(*before) && !form_.keeps_name().empty())
                return form_.keeps_name();
        }
        const std::u16string why = form_.refusal(entry, index);
        return why.empty() && !before ? no_room(items_.size() - (index >= 0)) : why;
    }
    bool refuses(const Item& entry, int index, const Item* before) {
        const std::u16string why = why_not(entry, index, before);
        std::u16string text;
        if (!why.empty() && LoadStringW(why.c_str(), &text))
            MsgBox(text.c_str(), LoadStringW(u"IDS_SET"));
        return !why.empty();
    }

    // Offers to drop a new entry that cannot be accepted, so that the user can leave without it.
    bool stands_or_goes() {
        std::u16string text, why = why_not(items_[selected()], selected(), nullptr);
        if (why.empty()) return true;
        LoadStringW(why.c_str(), &text);
        text += u"\r\n" + std::u16string(LoadStringW(u"IDS_WITHOUT_ENTRY"));
        const auto alive = panel_.life();
        const int answer = MsgBox(text.c_str(), LoadStringW(u"IDS_SET"),
                                  MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2);
        if (answer != IDYES || !*alive || !edits_.is_typed()) return false;
        edits_.give_back();
        form_.show_list(*this);
        return true;
    }

    // Gives the selected entry back its old content, because what was typed over it is a new entry.
    void give_back() {
        if (!edits_.is_typed()) return;
        edits_.give_back();
        // The new entry's text is still in the controls. It differs from shown_ now, so the next
        // read() counts it as typed, and it isn't lost if the entry can't be added.
        shown_ = chosen_entry();
        refill();
    }

    void OnRowChosen() {
        row_posted_ = false;
        const int row = selected_row(panel_, controls_.list);
        if (!form_.is_open() || row == selected()) return;
        const auto alive = panel_.life();
        if (take_over()) {
            edits_.select(row);
            form_.show_list(*this);
        } else if (*alive) {
            refill();
        }
    }
    void OnAdd() {
        const Item entry = typed();
        give_back();
        if (refuses(entry, -1, nullptr)) return;
        edits_.add(entry);
        form_.show_list(*this);
        edits_.note_added();
    }
    void OnChange() {
        const Item entry = typed();
        if (selected() < 0 || refuses(entry, selected(), edits_.before())) return;
        edits_.type(entry);
        settle();
        form_.show_list(*this);
    }
    void OnDelete() {
        const auto alive = panel_.life();
        if (selected() < 0 || !form_.may_delete(selected()) || !*alive || !form_.is_open() ||
            selected() < 0) {
            return;
        }
        form_.on_changed(edits_.remove(), nullptr);
        form_.show_list(*this);
    }

    Panel& panel_;
    EntryForm<Item>& form_;
    SetupList<Item>& items_;
    const EntryControls controls_;
    EntryEdits<Item> edits_;
    bool refilling_ = false, row_posted_ = false;
    // The entry that the controls were filled with, including what they do not show.
    Item base_;
    // What the controls gave back right after that. When they give back anything else, the user has
    // typed.
    Item shown_;
};

}  // namespace zn
