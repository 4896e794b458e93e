// The zones in which a camera watches for motion. Each is a grid of blocks over the picture; a
// block is set by the user, and carries a test mark where the program has seen motion.
//
// Questions about a zone that does not exist are answered with 0. Grids are passed as
// grid[row][column], or as one mask a row with the first column in the lowest bit.
#pragma once

#include <vector>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

class MotionZones : public Model {
 public:
    MotionZones() : zones_(1) {}

    int SetZoneCount(int count);  // all new, and without blocks
    int GetCurZone() const { return current_; }

    // Blocks stay set when the grid is scaled by whole factors; a coarser block is set when all
    // blocks under it were. The last column and row have the given sizes in pixels; with 0 they are
    // like the others.
    void SetBlockCount(int zone, int columns, int rows, int last_width, int last_height);
    void SetBlockCount(int zone, int n, int last_width, int last_height) {
        SetBlockCount(zone, n, n, last_width, last_height);
    }
    int GetBlockCount(int zone, int columns = 1) const;  // with `columns` 0, the number of rows

    // The getters write 0 for blocks that lie outside the zone's grid.
    void SetBlock(int zone, const uint64_t* masks, int n) { put(zone, kSet, masks, n); }
    void GetBlock(int zone, uint8_t* const* grid, int columns, int rows) const {
        get(zone, kSet, grid, columns, rows);
    }
    void GetBlock(int zone, uint64_t* masks, int n) const { get(zone, kSet, masks, n); }
    void SetTestBlock(int zone, const uint64_t* masks, int n) { put(zone, kTest, masks, n); }
    void Reset(int zone) { fill(zone, kEverywhere, false); }
    void SetAll(int zone) { fill(zone, kEverywhere, true); }

    // ---- Only for programs outside the suite
    int GetZoneCount() const { return count_of(zones_); }
    int SetCurZone(int zone);  // the one that is shown and edited
    int SetZoneSens(int zone, int value);
    int GetZoneSens(int zone) const { return has(zone) ? zones_[zone].sensitivity : 0; }
    int SetZoneParam(int zone, int value);
    int GetZoneParam(int zone) const { return has(zone) ? zones_[zone].parameter : 0; }
    void SetBlock(int zone, const uint8_t* const* grid, int columns, int rows) {
        put(zone, kSet, grid, columns, rows);
    }
    void SetTestBlock(int zone, const uint8_t* const* grid, int columns, int rows) {
        put(zone, kTest, grid, columns, rows);
    }
    void GetTestBlock(int zone, uint8_t* const* grid, int columns, int rows) const {
        get(zone, kTest, grid, columns, rows);
    }
    void GetTestBlock(int zone, uint64_t* masks, int n) const { get(zone, kTest, masks, n); }

 protected:
    enum Mark : uint8_t { kSet = 1, kTest = 2 };
    struct Zone {
        int columns = 1, rows = 1, last_width = 0, last_height = 0;
        int sensitivity = 0, parameter = 0;
        std::vector<uint8_t> blocks;  // their marks, row by row

        bool has(Mark mark, int column, int row) const;
        bool has_all(Mark mark, const RECT& blocks) const;
    };

    const Zone* current_zone() const { return element_at(zones_, current_); }
    // `blocks` is in columns and rows.
    void fill(int zone, const RECT& blocks, bool set);

 private:
    static constexpr RECT kEverywhere{0, 0, INT32_MAX, INT32_MAX};

    bool has(int zone) const { return element_at(zones_, zone); }
    static bool carries_over(const Zone& old, const Zone& next, int column, int row);
    template <class IsOn>
    void mark(int zone, Mark mark, const RECT& blocks, IsOn is_on);
    void put(int zone, Mark mark, const uint8_t* const* grid, int columns, int rows);
    void put(int zone, Mark mark, const uint64_t* masks, int n);
    void get(int zone, Mark mark, uint8_t* const* grid, int columns, int rows) const;
    void get(int zone, Mark mark, uint64_t* masks, int n) const;

    std::vector<Zone> zones_;
    int current_ = 0;
};

}  // namespace zn
