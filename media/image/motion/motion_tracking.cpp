#include "media/image/motion/motion_tracking.h"

#include <new>

namespace zn {
namespace {

constexpr int kColumns = 44, kRows = 30;
constexpr int kBlock = 8;  // pixels, on a frame of 352 x 240

// The mean of weighted places, halves rounded up.
struct Centre {
    int64_t weight = 0, x_sum = 0, y_sum = 0;

    void add(int64_t x, int64_t y, int64_t w) {
        weight += w;
        x_sum += x * w;
        y_sum += y * w;
    }
    int x() const { return mean(x_sum); }
    int y() const { return mean(y_sum); }

 private:
    int mean(int64_t sum) const { return static_cast<int>((2 * sum + weight) / (2 * weight)); }
};

// Moving blocks side by side in one row.
struct Run {
    int x0, x1, y;
    int64_t weight;
};

struct Object {
    std::vector<Run> runs;

    // False when the block does not touch the object.
    bool take(int x, int y, int64_t weight) {
        for (Run& run : runs) {
            const bool left = x == run.x0 - 1, right = x == run.x1 + 1;
            if (y == run.y && (left || right)) {
                (left ? run.x0 : run.x1) = x;
                run.weight += weight;
                return true;
            }
            if (x >= run.x0 - 1 && x <= run.x1 + 1 && y >= run.y - 1 && y <= run.y + 1) {
                runs.push_back({x, x, y, weight});
                return true;
            }
        }
        return false;
    }

    int64_t weight() const {
        int64_t sum = 0;
        for (const Run& run : runs) sum += run.weight;
        return sum;
    }

    // Each block counts with the weight of its whole run.
    Centre centre() const {
        Centre centre;
        for (const Run& run : runs) {
            for (int x = run.x0; x <= run.x1; ++x) centre.add(x, run.y, run.weight);
        }
        return centre;
    }
};

}  // namespace

class MotionTracker : public MotionDetector {
 public:
    MotionTracker() {
        const std::vector<uint8_t> row(kColumns, 1);
        const std::vector<const uint8_t*> map(kRows, row.data());
        zones[0].set_grid(map.data(), kColumns, kRows);
    }

    int track(const uint8_t* frame, VIDDATFMT format) {
        objects_.clear();
        if (!detect(frame, format)) return 0;
        for (int y = 0; y < kRows; ++y) {
            for (int x = 0; x < kColumns; ++x) {
                const int weight = GetMotDetDiffVal(this, 0, y, x);
                if (weight > 0) add(x, y, weight);
            }
        }
        return 1;
    }

    bool find_place(uint32_t mode, POINT& point) const {
        if (objects_.empty()) return false;
        Centre place;
        int64_t strongest = 0;
        for (const Object& object : objects_) {
            const int64_t weight = object.weight();
            if (mode != kAllObjects && weight <= strongest) continue;
            strongest = weight;
            const Centre centre = object.centre();
            if (mode != kAllObjects) place = {};
            place.add(centre.x(), centre.y(), weight);
        }
        point = {place.x() * kBlock - frame().cx / 2, frame().cy / 2 - place.y() * kBlock};
        return true;
    }

 private:
    // The first object that the block touches takes it; objects that meet later stay apart.
    void add(int x, int y, int64_t weight) {
        for (Object& object : objects_) {
            if (object.take(x, y, weight)) return;
        }
        objects_.push_back({{{x, x, y, weight}}});
    }

    std::vector<Object> objects_;
};

HMOTTRK CreateMotTrk() { return new (std::nothrow) MotionTracker; }
void DestroyMotTrk(HMOTTRK tracker) { DestroyMotDet(tracker); }
void ResetMotTrk(HMOTTRK tracker) { ResetMotDet(tracker); }
void SetMotTrkSens(HMOTTRK tracker, int sensitivity) { SetMotDetSens(tracker, 0, sensitivity); }

int MotTrk(HMOTTRK tracker, const uint8_t* frame, VIDDATFMT format) {
    return tracker ? tracker->track(frame, format) : 0;
}

int GetMotTrkBlkCount(HMOTTRK tracker, int& columns, int& rows) {
    return GetMotDetBlkCount(tracker, 0, columns, rows);
}

int GetMotTrk(HMOTTRK tracker, int row, int column) { return GetMotDet(tracker, 0, row, column); }

int GetMotTrkVec(HMOTTRK tracker, POINT& point, uint32_t mode) {
    if (!tracker) return 0;
    point = {0, 0};
    return tracker->find_place(mode, point);
}

}  // namespace zn
