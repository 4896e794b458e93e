// Tables that say which member function handles which message, command or notification:
//
//     const MessageMap* FilePanel::GetMessageMap() const {
//         static const MessageMap map{Panel::GetMessageMap(), {
//             on_command(u"IDC_FILE_UP", &FilePanel::OnUp),
//             on_notify(NM_DBLCLK, u"IDC_FILE_LIST", &FilePanel::OnOpen),
//             on_message(kFolderRead, &FilePanel::OnFolderRead),
//         }};
//         return &map;
//     }
//
// The first entry that fits handles the message. The entries of a class come before those of its
// base.
#pragma once

#include <functional>
#include <vector>

#include "platform/desktop/classes/object.h"
#include "platform/desktop/numbers.h"

namespace platform {

class CCmdTarget;
class CCmdUI;

// Functions that translate between skin names and control ids, for the maps and for the driver of
// tests. The toolkit sets them once. `name_of` returns null for an id without a name.
struct ControlNames {
    uint32_t (*id_of)(const char16_t* name);
    const char16_t* (*name_of)(uint32_t id);
};
void set_control_names(ControlNames names);
const ControlNames& control_names();

// A control or a command, by its number or by a skin name that outlives the map.
class ControlId {
 public:
    template <class Number>
    requires std::is_integral_v<Number> || std::is_enum_v<Number>
    ControlId(Number number) : number_(number) {}
    ControlId(const char16_t* name) : name_(name) {}
    uint32_t number() const { return name_ ? control_names().id_of(name_) : number_; }

 private:
    uint32_t number_ = 0;
    const char16_t* name_ = nullptr;
};

// What CallHandler looks for in the maps: a message, a command or a control's notification that has
// arrived, or a menu item whose state is to be set (kUpdate).
struct MapCall {
    enum Kind { kMessage, kCommand, kNotify, kUpdate };
    Kind kind;
    int32_t code;  // the message, or the code that the control sends
    uint32_t id = 0;
    Param wParam = 0, lParam = 0;  // lParam points to the NMHDR for kNotify, the CCmdUI for kUpdate
    Param result = 0;
};

struct MapEntry {
    MapCall::Kind kind;
    int32_t code;
    ControlId first, last;
    std::function<void(CCmdTarget&, MapCall&)> handle;
};

struct MessageMap {
    const MessageMap* base;
    std::vector<MapEntry> entries;
};

// An object with a message map.
class CCmdTarget : public CObject {
 public:
    virtual const MessageMap* GetMessageMap() const { return nullptr; }

    // False when no entry fits. The handler may have deleted the object.
    bool CallHandler(MapCall& call);
    bool HasHandler(const MapCall& call) const { return find_entry(call) != nullptr; }

    // The calls are counted: the wait cursor stays until each BeginWaitCursor has had its
    // EndWaitCursor.
    static void BeginWaitCursor();
    static void EndWaitCursor();

 private:
    const MapEntry* find_entry(const MapCall& call) const;
};

namespace map_detail {

// One function for each signature that a handler may have.
template <class T>
void call(T& self, void (T::*f)(), MapCall&) {
    (self.*f)();
}
template <class T>
void call(T& self, void (T::*f)(uint32_t), MapCall& c) {
    (self.*f)(c.id);
}
template <class T>
void call(T& self, Param (T::*f)(Param, Param), MapCall& c) {
    c.result = (self.*f)(c.wParam, c.lParam);
}
template <class T>
void call(T& self, void (T::*f)(NMHDR*, Param*), MapCall& c) {
    (self.*f)(&record_of<NMHDR>(c.lParam), &c.result);
}
template <class T>
void call(T& self, void (T::*f)(CCmdUI*), MapCall& c) {
    (self.*f)(reinterpret_cast<CCmdUI*>(c.lParam));
}

template <class T, class F>
MapEntry entry(MapCall::Kind kind, int32_t code, ControlId first, ControlId last, F T::* f) {
    return {kind, code, first, last,
            [f](CCmdTarget& target, MapCall& c) { call(dynamic_cast<T&>(target), f, c); }};
}

}  // namespace map_detail

// Handles a window message. What `f` returns is the answer to it.
template <class T>
MapEntry on_message(uint32_t message, Param (T::*f)(Param wParam, Param lParam)) {
    return map_detail::entry(MapCall::kMessage, message, 0, 0, f);
}
template <class T>
MapEntry on_message(uint32_t message, void (T::*f)()) {
    return map_detail::entry(MapCall::kMessage, message, 0, 0, f);
}

// Handlers of WM_COMMAND: on_command for buttons and menus, on_control for any other code that a
// control sends.
template <class T>
MapEntry on_command(ControlId id, void (T::*f)()) {
    return map_detail::entry(MapCall::kCommand, BN_CLICKED, id, id, f);
}
template <class T>
MapEntry on_command_range(ControlId first, ControlId last, void (T::*f)(uint32_t id)) {
    return map_detail::entry(MapCall::kCommand, BN_CLICKED, first, last, f);
}
template <class T>
MapEntry on_control(int32_t code, ControlId id, void (T::*f)()) {
    return map_detail::entry(MapCall::kCommand, code, id, id, f);
}

template <class T>
MapEntry on_notify(int32_t code, ControlId id, void (T::*f)(NMHDR*, Param* result)) {
    return map_detail::entry(MapCall::kNotify, code, id, id, f);
}

// `f` sets the check mark of a menu item, and enables or disables it, before the menu opens.
template <class T>
MapEntry on_update(ControlId id, void (T::*f)(CCmdUI*)) {
    return map_detail::entry(MapCall::kUpdate, 0, id, id, f);
}

}  // namespace platform
