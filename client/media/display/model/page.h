// One page of the display: which camera each of its slots shows, and which slots are on the screen.
#pragma once

#include <array>
#include <vector>

#include "client/media/display/records.h"
#include "common/text/zn_string.h"

namespace zn {

inline bool is_camera(const UCAMID& key) { return key.process > 0 && key.camera >= 0; }

struct DispPage {
    static constexpr int kSlots = 64;
    static bool is_slot(int index) { return index >= 0 && index < kSlots; }

    int index_of(int position) const { return sub_page * division + position; }
    int position_of(int index) const;      // -1 on another sub-page
    UCAMID camera_at(int position) const;  // none where there is no slot
    std::vector<int> positions_of(const UCAMID& camera) const;
    int sub_page_count() const;
    MdsMap cameras_of(int first_slot, int count) const;

    ZnStringW name;
    Param data = 0;
    int division = 16;
    int sub_page = 0;
    int full_view = -1;  // a position
    std::set<int> selection;
    std::array<UCAMID, kSlots> slots;
};

}  // namespace zn
