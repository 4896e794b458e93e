// Commands of a program: a number with two parameters, which a sender gives to the main frame
// without knowing who will act on it. Each class lists those that it handles:
//
//     const CmdMap* GetCmdMap() const override {
//         static const CmdMap map{Panel::GetCmdMap(), {on_cmd(kCmdPlay, &PlayPanel::OnPlay)}};
//         return &map;
//     }
//
// For the GUI thread.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "common/types.h"

namespace zn {

class Command;

struct CmdParam {
    Param first = 0, second = 0;
    bool broadcast = false;
};

struct CmdEntry {
    uint32_t id;
    std::function<void(Command&, const CmdParam&)> handle;
};

struct CmdMap {
    const CmdMap* base;
    std::vector<CmdEntry> entries;
};

class Command {
 public:
    Command();
    Command(const Command&) = delete;
    Command& operator=(const Command&) = delete;
    virtual ~Command();

    virtual const CmdMap* GetCmdMap() const { return nullptr; }

    // Offers a command to the handlers in this object's CmdMaps, those of the most derived class
    // first, and then to its targets. 1 when a handler took it. A broadcast reaches all handlers,
    // and gives 0.
    virtual int OnCmdRouting(uint32_t id, const CmdParam& param);
    int _SendCmd(uint32_t id, Param first = 0, Param second = 0);
    int _SendBroadCmd(uint32_t id, Param first = 0, Param second = 0);

    // ---- Only for programs outside the suite

    // Targets are not owned, and a target that ends is forgotten. 0 when nothing changes.
    int AddCmdTarget(Command* target);
    int RemCmdTarget(Command* target);

    // The parameters of the command whose handler is running. Outside a handler GetParam1 and
    // GetParam2 give 0, and GetParam stores nothing.
    static Param GetParam1();
    static Param GetParam2();
    static void GetParam(Param* first, Param* second);

 protected:
    // Expires with the object. Code that calls a handler looks at this afterwards, because the
    // handler may have deleted the object.
    std::weak_ptr<Command*> watch() const { return self_; }

 private:
    const std::shared_ptr<Command*> self_;
    std::vector<std::weak_ptr<Command*>> targets_;
};

// A handler takes both parameters, or none.
template <class T>
CmdEntry on_cmd(uint32_t id, void (T::*handler)(Param first, Param second)) {
    return {id, [handler](Command& self, const CmdParam& param) {
                (static_cast<T&>(self).*handler)(param.first, param.second);
            }};
}
template <class T>
CmdEntry on_cmd(uint32_t id, void (T::*handler)()) {
    return {id, [handler](Command& self, const CmdParam&) { (static_cast<T&>(self).*handler)(); }};
}

// Send a command to the main frame. It goes to the frame's own handlers, to its targets, and then
// in the same way to each panel in it, by ascending ids. 0 when the main frame has no window.
int SendCmd(uint32_t id, Param first = 0, Param second = 0);
int SendBroadCmd(uint32_t id, Param first = 0, Param second = 0);

}  // namespace zn
