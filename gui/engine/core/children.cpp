#include "gui/engine/core/children.h"

#include "gui/engine/core/messages.h"
#include "gui/engine/helpers/engines.h"

namespace zn {
namespace {

// Panels with the same id stand in the order in which they were added.
std::multimap<uint32_t, HWND>& panels() {
    static auto& all = *new std::multimap<uint32_t, HWND>;
    return all;
}

}  // namespace

bool Children::add(const CWnd* window) {
    const HWND handle = CWnd::handle_of(window);
    if (!handle || find(window_id(handle))) return false;
    windows_[window_id(handle)] = handle;
    if (IsWndType(handle, kWndPanel)) panels().emplace(window_id(handle), handle);
    return true;
}

bool Children::remove(uint32_t id, bool destroy) {
    const auto found = windows_.find(id);
    if (found == windows_.end()) return false;
    // The window leaves the list only after it is destroyed, so handlers that run meanwhile still
    // find it.
    const HWND window = found->second;
    if (destroy) destroy_and_delete(window);
    std::erase_if(windows_, [&](const auto& entry) { return entry.second == window; });
    std::erase_if(panels(), [&](const auto& entry) { return entry.second == window; });
    return true;
}

void Children::remove_all() {
    while (!windows_.empty()) remove(windows_.begin()->first, true);
}

CWnd* Children::find(uint32_t id) const {
    const auto found = windows_.find(id);
    return found == windows_.end() ? nullptr : CWnd::FromHandle(found->second);
}

std::vector<HWND> Children::windows() const {
    std::vector<HWND> living;
    for (const auto& [id, window] : windows_) {
        if (is_window(window)) living.push_back(window);
    }
    return living;
}

CWnd* registered_panel(uint32_t id) {
    for (auto [entry, end] = panels().equal_range(id); entry != end; ++entry) {
        if (CWnd* const panel = CWnd::FromHandlePermanent(entry->second)) return panel;
    }
    return nullptr;
}

std::vector<HWND> registered_panels() {
    std::erase_if(panels(), [](const auto& entry) { return !is_window(entry.second); });
    std::vector<HWND> windows;
    for (const auto& [id, window] : panels()) windows.push_back(window);
    return windows;
}

// Deletes the object once its window has ended. An object that would delete itself in PostNcDestroy
// is not deleted twice: this hook runs first, and CWnd then doesn't call PostNcDestroy any more.
void delete_with_window(CWnd* object) {
    if (CWnd::FromHandlePermanent(object->m_hWnd) != object) return;
    add_last_hook(object->m_hWnd, [object, alive = object->life()] {
        if (*alive) delete object;
    });
}

void destroy_and_delete(HWND window) {
    CWnd* const object = CWnd::FromHandle(window);
    if (!object) return;
    delete_with_window(object);
    object->DestroyWindow();
}

}  // namespace zn
