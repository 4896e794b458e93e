// A page whose record is a list of entries. Derive from it, and say what an entry looks like.
#pragma once

#include "programs/setup/page/entry_list.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

template <class Record>
using EntryOf = typename decltype(Record::items)::Item;

template <class Record>
class EntryPage : public SetupPanel, protected EntryForm<EntryOf<Record>> {
 public:
    int OnCommand(CmdEvent* event) override {
        return entries_.OnCommand(*event) || SetupPanel::OnCommand(event);
    }
    int OnNotify(NotifyEvent* event) override {
        entries_.OnNotify(*event);
        return SetupPanel::OnNotify(event);
    }
    // Does nothing, because no entry depends on which cameras are in use, and showing the list anew
    // would accept a half-typed entry.
    void OnCameraUse() override {}

 protected:
    using Item = EntryOf<Record>;

    EntryPage(int right, EntryControls controls)
        : SetupPanel(right), entries_(*this, *this, list_->items, std::move(controls), 0) {}

    void prepare() override { entries_.prepare(); }
    void show() override { entries_.show(); }
    void read() override { entries_.read(); }
    bool check() override { return entries_.check(); }
    void on_saved(const PageRecord& record) override {
        if (&record == &list_) entries_.settle();
    }
    void enable(bool on) override {
        SetupPanel::enable(on);
        entries_.enable();
    }
    bool may_delete(int /*index*/) override {
        return MsgBox(LoadStringW(u"IDS_SURE_DEL_ITEM"), LoadStringW(u"IDS_SET"),
                      MB_YESNO | MB_ICONQUESTION) == IDYES;
    }
    bool is_open() const override { return is_loaded(); }
    void show_list(EntryList<Item>&) override { show_again(); }

    const decltype(Record::items)& items() const { return list_->items; }

    Edited<Record> list_{*this};
    EntryList<Item> entries_;
};

}  // namespace zn
