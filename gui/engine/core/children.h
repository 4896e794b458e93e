// The child windows that an engine owns, by their ids.
#pragma once

#include <map>

#include "gui/engine/desktop.h"

namespace zn {

// Keeps handles instead of objects, so a window that was destroyed elsewhere is simply no longer
// found.
class Children {
 public:
    ~Children() { remove_all(); }

    bool add(const CWnd* window);
    bool remove(uint32_t id, bool destroy);
    void remove_all();
    CWnd* find(uint32_t id) const;
    std::vector<HWND> windows() const;  // by ascending ids

 private:
    std::map<uint32_t, HWND> windows_;
};

// The panels among the children of all engines. Where several have the same id, the first is found.
CWnd* registered_panel(uint32_t id);
std::vector<HWND> registered_panels();  // by ascending ids

// The object is deleted once its window is gone and none of its messages is running.
void delete_with_window(CWnd* object);
void destroy_and_delete(HWND window);

}  // namespace zn
