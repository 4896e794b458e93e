#include "gui/controls/lists/item_ctrl.h"

#include "common/text/copy_text.h"

namespace zn {
namespace {

std::u16string text_of(const CComboBox& box, int index) { return box.GetLBText(index); }
std::u16string text_of(const CListBox& box, int index) { return box.GetText(index); }

}  // namespace

template <class Native>
void ItemCtrl<Native>::OnInit(InitEvent* event) {
    CtrlSkinEngine::OnInit(event);
    this->EnableScrlBar();
}

template <class Native>
void ItemCtrl<Native>::OnRelease(ReleaseEvent* event) {
    DeleteAllItems();
    CtrlSkinEngine::OnRelease(event);
}

template <class Native>
int ItemCtrl<Native>::InsertItem(int index, const CtrlItem* item) {
    if (!item || (index = this->InsertString(index, item->text)) < 0) return 0;
    Native::SetItemData(index, ++last_key_);
    extras_[last_key_] = {item->mask & CtrlItem::kImage ? item->image : -1,
                          item->mask & CtrlItem::kIndent ? item->indent : 0,
                          item->mask & CtrlItem::kData ? item->data : 0};
    return 1;
}

template <class Native>
int ItemCtrl<Native>::AddItem(const std::u16string& text, Param data) {
    const CtrlItem item{.mask = CtrlItem::kText | CtrlItem::kData, .text = text, .data = data};
    return AddItem(&item);
}

template <class Native>
int ItemCtrl<Native>::DeleteItem(int index) {
    if (!has(index)) return 0;
    const Param key = Native::GetItemData(index), data = GetItemData(index);
    item_ends(data);
    this->Notify(kItemDeleted, index, data);
    extras_.erase(key);
    return this->DeleteString(index) >= 0;
}

template <class Native>
void ItemCtrl<Native>::DeleteAllItems() {
    for (int index = GetItemCount() - 1; index >= 0; --index) DeleteItem(index);
}

template <class Native>
CtrlItem ItemCtrl<Native>::item_at(int index) const {
    const auto found = extras_.find(Native::GetItemData(index));
    const Extras extras = found == extras_.end() ? Extras() : found->second;
    return {0, GetItemText(index), extras.image, extras.indent, extras.data};
}

template <class Native>
int ItemCtrl<Native>::GetItem(int index, CtrlItem* item) const {
    if (!item || !has(index)) return 0;
    const uint32_t mask = item->mask;
    *item = item_at(index);
    item->mask = mask;
    return 1;
}

template <class Native>
int ItemCtrl<Native>::SetItem(int index, const CtrlItem* item) {
    const Param key = Native::GetItemData(index);
    const auto found = extras_.find(key);
    if (!item || found == extras_.end()) return 0;
    if (item->mask & CtrlItem::kImage) found->second.image = item->image;
    if (item->mask & CtrlItem::kData) found->second.data = item->data;
    if (item->mask & CtrlItem::kText) {
        const bool selected = this->GetCurSel() == index;
        this->DeleteString(index);
        Native::SetItemData(this->InsertString(index, item->text), key);
        if (selected) this->SetCurSel(index);
    }
    this->Invalidate(false);
    return 1;
}

template <class Native>
std::u16string ItemCtrl<Native>::GetItemText(int index) const {
    return text_of(*this, index);
}

template <class Native>
int ItemCtrl<Native>::GetItemText(int index, char16_t* text, int size) const {
    return has(index) && copy_text(GetItemText(index), text, size);
}

template <class Native>
int ItemCtrl<Native>::SetItemText(int index, const std::u16string& text) {
    const CtrlItem item{.mask = CtrlItem::kText, .text = text};
    return SetItem(index, &item);
}

template <class Native>
int ItemCtrl<Native>::SetItemData(int index, Param data) {
    const CtrlItem item{.mask = CtrlItem::kData, .data = data};
    return SetItem(index, &item);
}

template <class Native>
int ItemCtrl<Native>::SetItemImage(int index, int image) {
    const CtrlItem item{.mask = CtrlItem::kImage, .image = image};
    return SetItem(index, &item);
}

template class ItemCtrl<CComboBox>;
template class ItemCtrl<CListBox>;

}  // namespace zn
