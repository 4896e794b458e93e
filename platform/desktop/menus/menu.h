// Popup menus, the update of their items before they open, and tables of shortcut keys.
#pragma once

#include <span>

#include "platform/desktop/classes/wnd.h"

namespace platform {

using HMENU = struct Menu*;

constexpr uint32_t MF_STRING = 0x000;
constexpr uint32_t MF_GRAYED = 0x001;
constexpr uint32_t MF_CHECKED = 0x008;
constexpr uint32_t MF_POPUP = 0x010;
constexpr uint32_t MF_SEPARATOR = 0x800;

constexpr uint32_t kSubMenuId = 0xFFFFFFFF;

// Owns the menu that it holds, and the menu owns its sub-menus. Items are named by their position.
class CMenu : public CObject {
 public:
    CMenu() = default;
    explicit CMenu(HMENU menu) : m_hMenu(menu) {}
    ~CMenu() override { DestroyMenu(); }

    HMENU m_hMenu = nullptr;

    void CreatePopupMenu();
    void DestroyMenu();
    void Attach(HMENU menu) { m_hMenu = menu; }
    HMENU Detach();

    // `item` is the command, or with MF_POPUP the HMENU of the sub-menu, which this menu takes
    // over. A position that no item has means the end.
    bool InsertMenu(int position, uint32_t flags, Param item = 0, const std::u16string& text = {});
    bool AppendMenu(uint32_t flags, Param item = 0, const std::u16string& text = {}) {
        return InsertMenu(-1, flags, item, text);
    }

    int GetMenuItemCount() const;
    // 0 for a separator and for no item, kSubMenuId for a sub-menu.
    uint32_t GetMenuItemID(int position) const;
    CMenu* GetSubMenu(int position) const;
    void CheckMenuItem(int position, bool checked);
    void EnableMenuItem(int position, bool enabled);

    // Shows the menu at a point of the screen until the user has chosen an item or left the menu.
    // `owner` gets WM_INITMENUPOPUP before each menu opens. When an item was chosen, WM_COMMAND is
    // posted to `owner`; otherwise this returns false.
    bool TrackPopupMenu(POINT at, CWnd* owner);
};

// A menu item, as the handler of an on_update entry sees it.
class CCmdUI {
 public:
    uint32_t m_nID = 0;
    int m_nIndex = 0;
    CMenu* m_pMenu = nullptr;

    void Enable(bool on = true) { m_pMenu->EnableMenuItem(m_nIndex, on); }
    void SetCheck(bool on = true) { m_pMenu->CheckMenuItem(m_nIndex, on); }

    // Calls the target's on_update entry, which sets the item's state. False without such an entry.
    // With `disable_if_no_handler`, the item is then enabled only if the target handles its
    // command.
    bool DoUpdate(CCmdTarget* target, bool disable_if_no_handler);
};

struct ACCEL {
    uint8_t fVirt;
    uint16_t key, cmd;
};

// The skin may describe shortcut keys; no window installs them.
using HACCEL = std::vector<ACCEL>;

}  // namespace platform
