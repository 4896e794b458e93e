#include <utility>

#include "platform/desktop/menus/items.h"

namespace platform {
namespace {

MenuItem* item_at(HMENU menu, int position) {
    const bool there = menu && position >= 0 && position < std::ssize(menu->items);
    return there ? &menu->items[position] : nullptr;
}

void set_flag(MenuItem* item, uint32_t flag, bool on) {
    if (item) item->flags = on ? item->flags | flag : item->flags & ~flag;
}

}  // namespace

void CMenu::CreatePopupMenu() {
    DestroyMenu();
    m_hMenu = new Menu;
}

void CMenu::DestroyMenu() { delete Detach(); }

HMENU CMenu::Detach() { return std::exchange(m_hMenu, nullptr); }

bool CMenu::InsertMenu(int position, uint32_t flags, Param item, const std::u16string& text) {
    if (!m_hMenu || (flags & MF_POPUP && !item)) return false;
    MenuItem added{flags, flags & MF_SEPARATOR ? 0 : static_cast<uint32_t>(item), text, nullptr};
    if (flags & MF_POPUP) {
        added.id = kSubMenuId;
        added.sub_menu = std::make_unique<CMenu>(reinterpret_cast<HMENU>(item));
    }
    std::vector<MenuItem>& items = m_hMenu->items;
    items.insert(item_at(m_hMenu, position) ? items.begin() + position : items.end(),
                 std::move(added));
    return true;
}

int CMenu::GetMenuItemCount() const { return m_hMenu ? m_hMenu->items.size() : 0; }

uint32_t CMenu::GetMenuItemID(int position) const {
    const MenuItem* item = item_at(m_hMenu, position);
    return item ? item->id : 0;
}

CMenu* CMenu::GetSubMenu(int position) const {
    const MenuItem* item = item_at(m_hMenu, position);
    return item ? item->sub_menu.get() : nullptr;
}

void CMenu::CheckMenuItem(int position, bool checked) {
    set_flag(item_at(m_hMenu, position), MF_CHECKED, checked);
}

void CMenu::EnableMenuItem(int position, bool enabled) {
    set_flag(item_at(m_hMenu, position), MF_GRAYED, !enabled);
}

bool CCmdUI::DoUpdate(CCmdTarget* target, bool disable_if_no_handler) {
    MapCall update{MapCall::kUpdate, 0, m_nID, 0, as_param(this)};
    if (target->CallHandler(update)) return true;
    if (disable_if_no_handler) Enable(target->HasHandler({MapCall::kCommand, BN_CLICKED, m_nID}));
    return false;
}

}  // namespace platform
