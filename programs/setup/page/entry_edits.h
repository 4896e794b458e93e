// A list of entries of which one is edited. When the user types a text and presses neither Add nor
// Change, this class remembers whether the text changes that entry or is a new one. Needs no panel.
#pragma once

#include <algorithm>
#include <optional>
#include <utility>

#include "config/records/fields.h"

namespace zn {

template <class Item>
class EntryEdits {
 public:
    // What the selected entry is.
    enum State {
        kNone,            // no entry is selected: what is typed becomes a new one
        kKept,            // the same as before(): nothing was typed over it
        kAdded,           // as kKept, but just added: what is typed now may be a further new entry
        kTyped,           // what was typed, in place of before()
        kTypedOverAdded,  // what was typed over kAdded: the user is asked whether it is a new entry
        kTypedAsNew,      // what was typed, as a new entry
    };

    // `items` belongs to the panel, and lives as long.
    EntryEdits(SetupList<Item>& items, int selected) : items_(items), selected_(selected) {}

    int selected() const { return selected_; }  // -1 for none
    State state() const { return state_; }
    bool is_typed() const { return state_ >= kTyped; }
    // The selected entry before anything was typed; null for a new one, or when none is selected.
    const Item* before() const { return before_ ? &*before_ : nullptr; }

    void select(int index) {
        selected_ = std::min(index, items_.size() - 1);
        if (selected_ < 0) {
            before_.reset();
            state_ = kNone;
        } else {
            before_ = items_[selected_];
            state_ = kKept;
        }
    }
    void type(const Item& entry) {
        if (state_ == kNone) return type_as_new(entry);
        items_[selected_] = entry;
        if (state_ == kKept) state_ = kTyped;
        if (state_ == kAdded) state_ = kTypedOverAdded;
    }
    // Adds what was typed as a new entry, and selects it. The entry that was selected until now
    // gets its old content back.
    void type_as_new(const Item& entry) {
        give_back();
        items_.push_back(entry);
        selected_ = items_.size() - 1;
        before_.reset();
        state_ = kTypedAsNew;
    }
    // Called when the user has answered the question about kTypedOverAdded.
    void settle_whether_new(bool is_new) {
        if (is_new) {
            type_as_new(Item(items_[selected_]));
        } else {
            state_ = kTyped;
        }
    }

    void add(const Item& entry) {
        items_.push_back(entry);
        select(items_.size() - 1);
    }
    void note_added() { state_ = kAdded; }
    // Accepts what was typed. Returns the entry that it has replaced, if any.
    std::optional<Item> settle() {
        if (!is_typed()) return {};
        state_ = state_ == kTypedAsNew ? kAdded : kKept;
        return std::exchange(before_, items_[selected_]);
    }
    // Drops what was typed.
    void give_back() {
        if (state_ == kTypedAsNew) {
            items_.erase(selected_);
            selected_ = -1;
            state_ = kNone;
        } else if (is_typed()) {
            items_[selected_] = *before_;
            state_ = state_ == kTypedOverAdded ? kAdded : kKept;
        }
    }
    // Removes the selected entry, and returns it as it was before anything was typed. Another one
    // has to be selected then.
    Item remove() {
        Item removed = before_ ? *before_ : items_[selected_];
        items_.erase(selected_);
        return removed;
    }

    template <class Change>
    void change_all(Change change) {
        for (Item& entry : items_) change(entry);
        if (before_) change(*before_);
    }
    template <class Change>
    void change_selected(Change change) {
        change(items_[selected_]);
        if (before_) change(*before_);
    }

 private:
    SetupList<Item>& items_;
    int selected_;
    State state_ = kNone;
    std::optional<Item> before_;
};

}  // namespace zn
