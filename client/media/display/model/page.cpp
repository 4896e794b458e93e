#include "client/media/display/model/page.h"

namespace zn {

int DispPage::position_of(int index) const {
    const int position = index - index_of(0);
    return position >= 0 && position < division ? position : -1;
}

UCAMID DispPage::camera_at(int position) const {
    return position >= 0 && is_slot(index_of(position)) ? slots[index_of(position)] : UCAMID{};
}

std::vector<int> DispPage::positions_of(const UCAMID& camera) const {
    std::vector<int> positions;
    for (int position = 0; position < division; ++position) {
        if (camera_at(position) == camera) positions.push_back(position);
    }
    return positions;
}

int DispPage::sub_page_count() const {
    int used = kSlots;
    while (used > 0 && slots[used - 1].process <= 0) --used;
    return (used + division - 1) / division;
}

MdsMap DispPage::cameras_of(int first_slot, int count) const {
    MdsMap cameras;
    for (int index = first_slot; index < first_slot + count; ++index) {
        if (!is_slot(index) || slots[index].process < 0) continue;
        const auto [process, camera] = slots[index];
        cameras[process] |= camera >= 0 && camera < 64 ? uint64_t{1} << camera : 0;
    }
    return cameras;
}

int ExclusiveMds(MdsMap& a, MdsMap& b) {
    for (auto& [process, cameras] : a) {
        const auto other = b.find(process);
        if (other == b.end()) continue;
        const uint64_t shared = cameras & other->second;
        cameras &= ~shared;
        other->second &= ~shared;
    }
    const auto is_empty = [](const auto& entry) { return entry.second == 0; };
    std::erase_if(a, is_empty);
    std::erase_if(b, is_empty);
    return !a.empty() || !b.empty();
}

}  // namespace zn
