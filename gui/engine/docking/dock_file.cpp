#include "gui/engine/docking/dock_file.h"

#include <algorithm>

#include "common/xml/profile.h"
#include "gui/engine/docking/axis.h"
#include "gui/res/ids.h"

namespace zn {
namespace {

using Path = std::u16string;

const Path kRoot = u"frame\\docksplit";
constexpr int kMostPixels = 32767;  // the most that a window can have

Path child(const Path& parent, const char16_t* name, int index) {
    const std::string digits = std::to_string(index);
    return parent + u'\\' + name + u'#' + Path(digits.begin(), digits.end());
}

void write_slot(ProfileXml& profile, const Path& at, const DockItem& item, const DockSlot& slot) {
    const Rule rule = axis_of(item).of(slot.size);
    const SIZE size{static_cast<int>(rule.kind()), rule.value()};
    const int draggable = slot.draggable;
    write_skin_id(profile, at, slot.panel);
    profile.SetSize(at.c_str(), u"size", &size, 1);
    profile.SetSize(at.c_str(), u"min", &slot.min, 1);
    profile.SetSize(at.c_str(), u"max", &slot.max, 1);
    profile.SetBool(at.c_str(), u"split", &draggable, 1);
}

SIZE read_size(const ProfileXml& profile, const Path& at, const char16_t* name) {
    SIZE size{};
    profile.GetSize(at.c_str(), name, &size, 1, {});
    return {std::clamp(size.cx, 0, kMostPixels), std::clamp(size.cy, 0, kMostPixels)};
}

unsigned read_number(const ProfileXml& profile, const Path& at, const char16_t* name) {
    unsigned number = 0;
    profile.GetUint(at.c_str(), name, &number, 1, 0);
    return number;
}

bool read_flag(const ProfileXml& profile, const Path& at, const char16_t* name) {
    int flag = 0;
    profile.GetBool(at.c_str(), name, &flag, 1, 0);
    return flag;
}

DockSlot read_slot(const ProfileXml& profile, const Path& at) {
    const SIZE size = read_size(profile, at, u"size");
    const Rule rule(size.cx == kRuleRatio ? kRuleRatio : kRuleFixed, size.cy);
    return {read_skin_id(profile, at),
            {rule, rule},
            read_flag(profile, at, u"split"),
            read_size(profile, at, u"min"),
            read_size(profile, at, u"max")};
}

// The children of that name, up to the first that lacks the attribute.
std::vector<Path> list(const ProfileXml& profile, const Path& parent, const char16_t* name,
                       const char16_t* attribute) {
    std::vector<Path> found;
    for (;;) {
        const Path next = child(parent, name, found.size());
        ZnStringW value;
        if (profile.GetString(next.c_str(), attribute, &value, 1, ZnStringW()) != kXmlDone)
            return found;
        found.push_back(next);
    }
}

}  // namespace

void write_skin_id(ProfileXml& profile, const Path& element, uint32_t id) {
    profile.SetUint(element.c_str(), u"id", &id, 1);
    if (!StrId(id)) return;
    const std::u16string name = StrId(id);
    profile.SetString(element.c_str(), u"name", &name, 1);
}

uint32_t read_skin_id(const ProfileXml& profile, const Path& element) {
    std::u16string name;
    profile.GetString(element.c_str(), u"name", &name, 1, ZnStringW());
    return name.empty() ? read_number(profile, element, u"id") : Id(name.c_str());
}

bool write_docks(ProfileXml& profile, const StoredDocks& docks) {
    const std::vector<DockItem>& items = docks.layout.items();
    profile.RemoveChild(kRoot.c_str(), -1);
    profile.SetRect(kRoot.c_str(), u"offset", &docks.offset, 1);
    profile.SetInt(kRoot.c_str(), u"splitsize", &docks.split_size, 1);

    std::vector<int> number_in_file(items.size());
    int written = 0, splits = 0, hidden = 0;
    for (int index = 0; index < std::ssize(items); ++index) {
        if (items[index].side == kDockInner) continue;
        const Path at = child(kRoot, u"dock", written);
        write_slot(profile, at, items[index], items[index].slots[0]);
        profile.SetUint(at.c_str(), u"dock", &items[index].side, 1);
        number_in_file[index] = ++written;
    }
    for (int index = 0; index < std::ssize(items); ++index) {
        const DockItem& split = items[index];
        if (split.side != kDockInner) continue;
        const Path at = child(kRoot, u"split", splits++);
        const SlotPlace holder = docks.layout.Holder(index);
        const SIZE inner{number_in_file[holder.item], holder.slot + 1};
        const int stacked = split.stacked;
        profile.SetBool(at.c_str(), u"horz", &stacked, 1);
        profile.SetSize(at.c_str(), u"inner", &inner, 1);
        for (int slot = 0; slot < std::ssize(split.slots); ++slot)
            write_slot(profile, child(at, u"inner", slot), split, split.slots[slot]);
        number_in_file[index] = ++written;
    }
    for (const uint32_t panel : docks.layout.Panels()) {
        if (docks.layout.at(docks.layout.Find(panel)).hidden)
            write_skin_id(profile, child(kRoot, u"hidden", hidden++), panel);
    }
    return profile.Save() == kXmlDone;
}

std::optional<StoredDocks> read_docks(const ProfileXml& profile) {
    StoredDocks docks;
    DockLayout& layout = docks.layout;
    RECT& offset = docks.offset;
    profile.GetRect(kRoot.c_str(), u"offset", &offset, 1, {});
    for (int32_t* side : {&offset.left, &offset.top, &offset.right, &offset.bottom})
        *side = std::clamp(*side, 0, kMostPixels);
    docks.split_size = std::min<unsigned>(read_number(profile, kRoot, u"splitsize"), kMostPixels);

    for (const Path& at : list(profile, kRoot, u"dock", u"dock")) {
        const unsigned side = read_number(profile, at, u"dock");
        if (layout.AddDock(side, docks.split_size, read_slot(profile, at)) < 0) return std::nullopt;
    }
    if (layout.items().empty()) return std::nullopt;
    for (const Path& at : list(profile, kRoot, u"split", u"horz")) {
        const SIZE inner = read_size(profile, at, u"inner");
        const int split = layout.AddSplit({inner.cx - 1, inner.cy - 1},
                                          read_flag(profile, at, u"horz"), docks.split_size);
        if (split < 0) return std::nullopt;
        for (const Path& slot : list(profile, at, u"inner", u"id"))
            layout.AddSlot(split, read_slot(profile, slot));
    }
    for (const Path& at : list(profile, kRoot, u"hidden", u"id")) {
        if (const SlotPlace place = layout.Find(read_skin_id(profile, at)))
            layout.at(place).hidden = true;
    }
    return docks;
}

}  // namespace zn
