// The detector behind the handles of motion_detection.h, motion_tracking.h and object_watch.h. Code
// outside this folder calls the functions of those headers, not the members of this class.
#pragma once

#include <map>
#include <vector>

#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

class MotionDetector {
 public:
    struct Zone {
        int columns = 0, rows = 0;
        uint16_t sensitivity = 50;
        std::vector<uint8_t> watched;   // one entry for each block, row by row, in these three
        std::vector<uint8_t> detected;  // how many cells (4 x 4 pixels) moved, at most 255
        std::vector<int32_t> difference;

        void set_grid(const uint8_t* const* map, int new_columns, int new_rows);
        bool is_on() const { return columns && sensitivity; }
        int index_of(int row, int column) const;  // -1 outside the grid

     private:
        friend class MotionDetector;
        struct Cells {
            int x0, y0, x1, y1;  // x1 and y1 lie just past the block
        };
        std::vector<Cells> blocks;
        SIZE blocks_size{};  // the frame size that they were made for
    };

    virtual ~MotionDetector() = default;

    int detect(const uint8_t* frame, VIDDATFMT format);
    void reset() { has_reference_ = false; }
    SIZE frame() const { return frame_; }  // size of the last frame

    std::map<int, Zone> zones;

 private:
    void make_blocks(Zone& zone) const;
    bool find_motion(Zone& zone) const;

    bool has_reference_ = false;
    SIZE frame_{};
    std::vector<uint16_t> cells_, reference_;  // luma sums of this frame and the one before
};

}  // namespace zn
