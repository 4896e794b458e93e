#include "gui/engine/commands/command.h"

#include <algorithm>
#include <utility>

#include "gui/engine/core/skin_engine.h"
#include "gui/engine/helpers/engines.h"

namespace zn {
namespace {

const CmdParam* running = nullptr;

int send_from_frame(uint32_t id, const CmdParam& param) {
    const SkinEngine* const frame = SkinEngine::main_frame();
    const auto route = [&](SkinEngine& engine) { return engine.OnCmdRouting(id, param); };
    return frame ? call_engine(frame->hwnd(), route) : 0;
}

}  // namespace

Command::Command() : self_(std::make_shared<Command*>(this)) {}
Command::~Command() = default;

int Command::OnCmdRouting(uint32_t id, const CmdParam& param) {
    const auto alive = watch();
    for (const CmdMap* map = GetCmdMap(); map; map = map->base) {
        for (const CmdEntry& entry : map->entries) {
            if (entry.id != id) continue;
            // `running` is restored afterwards, because a handler that sends another command may
            // still ask for its own parameters.
            const CmdParam* const outer = std::exchange(running, &param);
            entry.handle(*this, param);
            running = outer;
            if (!param.broadcast) return 1;
            if (alive.expired()) return 0;
        }
    }
    for (const auto& entry : std::vector(targets_)) {
        Command* const target = entry.expired() ? nullptr : *entry.lock();
        if (target && target->OnCmdRouting(id, param)) return 1;
    }
    return 0;
}

int Command::_SendCmd(uint32_t id, Param first, Param second) {
    return OnCmdRouting(id, {first, second, false});
}

int Command::_SendBroadCmd(uint32_t id, Param first, Param second) {
    return OnCmdRouting(id, {first, second, true});
}

int Command::AddCmdTarget(Command* target) {
    std::erase_if(targets_, [](const auto& entry) { return entry.expired(); });
    const auto is_it = [&](const auto& entry) { return *entry.lock() == target; };
    if (!target || std::any_of(targets_.begin(), targets_.end(), is_it)) return 0;
    targets_.push_back(target->self_);
    return 1;
}

int Command::RemCmdTarget(Command* target) {
    return std::erase_if(
        targets_, [&](const auto& entry) { return !entry.expired() && *entry.lock() == target; });
}

Param Command::GetParam1() { return running ? running->first : 0; }
Param Command::GetParam2() { return running ? running->second : 0; }

void Command::GetParam(Param* first, Param* second) {
    if (running && first) *first = running->first;
    if (running && second) *second = running->second;
}

int SendCmd(uint32_t id, Param first, Param second) {
    return send_from_frame(id, {first, second, false});
}

int SendBroadCmd(uint32_t id, Param first, Param second) {
    return send_from_frame(id, {first, second, true});
}

}  // namespace zn
