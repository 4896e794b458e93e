// What combo boxes and list boxes share: in addition to its text, each item has an image, an indent
// and a value of the caller's. The native item data holds the key to these, so callers cannot use
// it.
#pragma once

#include <map>

#include "gui/engine/engine.h"
#include "platform/desktop/controls/lists/combo_box.h"

namespace zn {

// The mask says which fields a setter takes; a getter fills all.
struct CtrlItem {
    enum Mask : uint32_t { kText = 1, kImage = 2, kIndent = 4, kData = 8 };
    uint32_t mask = 0;
    std::u16string text{};
    int image = -1;
    int indent = 0;  // only taken when the item is inserted
    Param data = 0;
};

// This notification, an NMCTRL with the item's index and data, comes before each item is deleted,
// also when the window ends, so that the owner can free what the data points to.
constexpr int32_t kItemDeleted = -99;

template <class Native>
class ItemCtrl : public NativeCtrl<Native> {
 public:
    int GetItemCount() const { return this->GetCount(); }

    // Functions that change something return 1, or 0 for a bad index. Items stay where they are
    // inserted, even with LBS_SORT.
    int InsertItem(int index, const CtrlItem* item);  // -1: at the end
    int AddItem(const CtrlItem* item) { return InsertItem(-1, item); }
    int AddItem(const std::u16string& text, Param data = 0);
    int DeleteItem(int index);
    void DeleteAllItems();

    int GetItem(int index, CtrlItem* item) const;
    int SetItem(int index, const CtrlItem* item);
    std::u16string GetItemText(int index) const;
    int GetItemText(int index, char16_t* text, int size) const;  // 0 when it does not fit
    int SetItemText(int index, const std::u16string& text);
    Param GetItemData(int index) const { return item_at(index).data; }
    int SetItemData(int index, Param data);
    int GetItemImage(int index) const { return item_at(index).image; }
    int SetItemImage(int index, int image);

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;

 protected:
    explicit ItemCtrl(uint32_t type) : NativeCtrl<Native>(type) {}

    CtrlItem item_at(int index) const;  // an empty one for a bad index
    // Called before the owner is told that the item is deleted.
    virtual void item_ends(Param /*data*/) {}

 private:
    struct Extras {
        int image = -1, indent = 0;
        Param data = 0;
    };

    bool has(int index) const { return index >= 0 && index < GetItemCount(); }

    std::map<Param, Extras> extras_;  // by the native item data
    Param last_key_ = 0;
};

extern template class ItemCtrl<CComboBox>;
extern template class ItemCtrl<CListBox>;

}  // namespace zn
