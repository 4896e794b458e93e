#include "gui/engine/input/ctrl_group.h"

#include <iterator>

namespace zn {

int CtrlGroup::AddGroup() {
    groups_.emplace_back();
    return GetGroupCount() - 1;
}

int CtrlGroup::RemGroup(int group) {
    if (!has(group)) return 0;
    groups_.erase(groups_.begin() + group);
    return 1;
}

int CtrlGroup::AddGroupCtrl(int group, uint32_t control) {
    if (!has(group)) return 0;
    groups_[group].controls.insert(control);
    return 1;
}

void CtrlGroup::RemGroupCtrl(int group, uint32_t control) {
    if (has(group)) groups_[group].controls.erase(control);
}

int CtrlGroup::GetGroupCtrlCount(int group) const {
    return has(group) ? static_cast<int>(groups_[group].controls.size()) : 0;
}

uint32_t CtrlGroup::GetGroupCtrl(int group, int n) const {
    if (n < 0 || n >= GetGroupCtrlCount(group)) return 0;
    return *std::next(groups_[group].controls.begin(), n);
}

int CtrlGroup::IsGroup(int group, uint32_t control) const {
    return has(group) && groups_[group].controls.contains(control);
}

int CtrlGroup::GetGroup(uint32_t control) const {
    for (int group = 0; group < GetGroupCount(); ++group) {
        if (IsGroup(group, control)) return group;
    }
    return -1;
}

int CtrlGroup::SetGroupOldCtrl(int group, uint32_t control) {
    if (!has(group)) return 0;
    groups_[group].chosen = control;
    return 1;
}

}  // namespace zn
