// Finds where a macroblock's samples stood in the picture before.
#pragma once

#include <initializer_list>

#include "codecs/mpeg4core/samples/prediction.h"

namespace zn::mpeg4 {

// The sum of the differences between 16 x 16 samples.
int difference(const uint8_t* a, int a_stride, const uint8_t* b, int b_stride);

class MotionSearch {
 public:
    // The search stays within the reference and below `range`, in half samples. A vector is encoded
    // as its distance from `predicted`, so one that is further away takes more bits. Each of these
    // bits adds `bit_price` to the vector's difference.
    MotionSearch(const Samples<const uint8_t>& macroblock, const Plane& reference, int column,
                 int row, int range, Vector predicted, int bit_price);

    // Begins at the best of the candidates and follows the smallest difference.
    void run(std::initializer_list<Vector> candidates);

    Vector vector() const { return best_; }
    int difference() const { return least_; }  // with the price of its bits

 private:
    // Returns the difference at this vector, or INT32_MAX when it reaches too far. The vector with
    // the smallest difference so far becomes the best one.
    int try_vector(int x, int y);
    int price(int x, int y) const;

    const uint8_t* const samples_;
    const int stride_;
    const uint8_t* const origin_;  // where the macroblock stands in the reference
    const int reference_stride_;
    const int left_, right_, above_, below_;  // the furthest vectors
    const Vector predicted_;
    const int bit_price_;
    Vector best_;
    int least_ = INT32_MAX;
};

}  // namespace zn::mpeg4
