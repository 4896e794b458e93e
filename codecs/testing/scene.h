// What the tests of the codecs film: a place with texture, things that move through it, and the
// noise of a camera. It is the same in every run.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace zntest {

// Planar 4:2:0 in the order Y, V, U.
using Picture = std::vector<uint8_t>;

class Scene {
 public:
    Scene(int width, int height);

    Picture picture(int number) const;

 private:
    const int width_, height_;
    Picture background_;
    std::vector<uint8_t> noise_;
};

// The likeness of two pictures in decibels; 100 when they are equal.
double likeness(const uint8_t* a, const uint8_t* b, size_t size);
double likeness(const Picture& a, const Picture& b);

}  // namespace zntest
