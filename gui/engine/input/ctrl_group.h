// The groups of a panel's controls in which one is chosen at a time: radio buttons, and push
// buttons that stay down. Groups count from 0. For a group that does not exist, the functions
// answer 0.
#pragma once

#include <cstdint>
#include <set>
#include <vector>

namespace zn {

class CtrlGroup {
 public:
    int AddGroup();  // answers its index
    int RemGroup(int group);
    int GetGroupCount() const { return static_cast<int>(groups_.size()); }

    int AddGroupCtrl(int group, uint32_t control);
    void RemGroupCtrl(int group, uint32_t control);
    int GetGroupCtrlCount(int group) const;
    uint32_t GetGroupCtrl(int group, int n) const;  // by ascending ids
    int IsGroup(int group, uint32_t control) const;
    int GetGroup(uint32_t control) const;  // the first that holds it, or -1

    // The control that was chosen last.
    uint32_t GetGroupOldCtrl(int group) const { return has(group) ? groups_[group].chosen : 0; }
    int SetGroupOldCtrl(int group, uint32_t control);

 private:
    struct Group {
        std::set<uint32_t> controls;
        uint32_t chosen = 0;
    };
    bool has(int group) const { return group >= 0 && group < GetGroupCount(); }

    std::vector<Group> groups_;
};

}  // namespace zn
