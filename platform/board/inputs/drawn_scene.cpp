#include "platform/board/inputs/drawn_scene.h"

#include <time.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <numbers>
#include <string>
#include <vector>

namespace platform::board {
namespace {

// Places go from 0 to 1 in both directions, so that the scene is the same at every size.
struct Place {
    double x, y;
};

struct Colour {
    int y, u, v;
};

// `light` is the luma value, from 0 to 255; `hue` is in turns of the colour circle; `strength` is
// the distance from grey.
Colour colour(int light, double hue = 0, double strength = 0) {
    const double angle = hue * 2 * std::numbers::pi;
    return {light, 128 + static_cast<int>(strength * std::cos(angle)),
            128 + static_cast<int>(strength * std::sin(angle))};
}

// Where the outline of a convex shape crosses the height y; left > right where it does not.
std::pair<double, double> span_at(const std::vector<Place>& outline, double y) {
    double left = 1, right = 0;
    Place from = outline.back();
    for (const Place to : outline) {
        if ((from.y <= y) != (to.y <= y)) {
            const double x = from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y);
            left = std::min(left, x), right = std::max(right, x);
        }
        from = to;
    }
    return {left, right};
}

void fill(const Picture& picture, const std::vector<Place>& outline, Colour with) {
    const auto [top, bottom] = std::ranges::minmax(outline, {}, &Place::y);
    const int levels[] = {with.y, with.u, with.v};
    for (int plane = 0; plane < 3; ++plane) {
        const auto [width, height] = picture.plane_size(plane);
        const int end = std::min<int>(height, bottom.y * height + 1);
        for (int row = std::max<int>(0, top.y * height); row < end; ++row) {
            const auto [left, right] = span_at(outline, (row + 0.5) / height);
            const int from = std::clamp<int>(std::lround(left * width), 0, width);
            const int to = std::clamp<int>(std::lround(right * width), from, width);
            memset(picture.plane(plane) + row * width + from, levels[plane], to - from);
        }
    }
}

void fill_box(const Picture& picture, double left, double top, double right, double bottom,
              Colour with) {
    fill(picture, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}, with);
}

void fill_oval(const Picture& picture, Place centre, Place radius, Colour with) {
    constexpr int kCorners = 16;
    std::vector<Place> outline;
    for (int i = 0; i < kCorners; ++i) {
        const double angle = i * 2 * std::numbers::pi / kCorners;
        outline.push_back(
            {centre.x + radius.x * std::cos(angle), centre.y + radius.y * std::sin(angle)});
    }
    fill(picture, outline, with);
}

// Digits and colons, in cells of 3 x 5 dots.
void write(const Picture& picture, const std::string& text, Place at, Place dot, Colour with) {
    // One octal digit a row; the colon follows the nine.
    constexpr uint16_t kGlyphs[] = {075557, 026227, 071747, 071717, 055711, 074717,
                                    074757, 071111, 075757, 075717, 002020};
    for (const char c : text) {
        for (int i = 0; i < 15; ++i) {
            if (!(kGlyphs[c - '0'] >> (14 - i) & 1)) continue;
            const int column = i % 3, row = i / 3;
            fill_box(picture, at.x + column * dot.x, at.y + row * dot.y,
                     at.x + (column + 1) * dot.x, at.y + (row + 1) * dot.y, with);
        }
        at.x += 4 * dot.x;
    }
}

// The room as its camera sees it from above. Across: -1 to 1 from wall to wall; depth: 1 at the
// lower edge of the picture, kBackWall at the far end; height: 0 on the floor.
class Room {
 public:
    static constexpr double kBackWall = 2.6;

    Room(const Picture& picture, int camera)
        : picture_(picture), camera_(camera), hue_(camera * 0.38), aim_(0.42 + camera % 5 * 0.04) {}

    void draw() const {
        walls_and_floor();
        back_wall();
        furniture();
    }

    // `across` is where the feet stand; the legs swing as that place changes.
    void walker(double across, double depth) const {
        const Place feet = at(across, depth, 0);
        const double w = 0.05 / depth, h = 0.62 / depth;
        const double stride = w * std::sin(across * 16);
        fill_oval(picture_, feet, {w * 1.3, h * 0.04}, colour(58));
        for (const double foot : {feet.x + stride, feet.x - stride}) {
            fill(picture_,
                 {{feet.x - w * 0.5, feet.y - h * 0.48},
                  {feet.x + w * 0.5, feet.y - h * 0.48},
                  {foot + w * 0.28, feet.y},
                  {foot - w * 0.28, feet.y}},
                 colour(36, 0, 6));
        }
        fill_oval(picture_, {feet.x, feet.y - h * 0.63}, {w * 0.8, h * 0.23},
                  colour(78, hue_ + 0.5, 30));
        fill_oval(picture_, {feet.x, feet.y - h * 0.92}, {w * 0.42, h * 0.08},
                  colour(168, 0.36, 24));
    }

 private:
    Place at(double across, double depth, double height) const {
        constexpr double kHorizon = 0.04, kEye = 0.96;
        return {aim_ + across * 0.85 / depth, kHorizon + (kEye - height) / depth};
    }

    void upright(double left, double right, double depth, double low, double high,
                 Colour with) const {
        const Place top_left = at(left, depth, high), bottom_right = at(right, depth, low);
        fill_box(picture_, top_left.x, top_left.y, bottom_right.x, bottom_right.y, with);
    }

    void level(double left, double right, double near, double far, double height,
               Colour with) const {
        fill(picture_,
             {at(left, far, height), at(right, far, height), at(right, near, height),
              at(left, near, height)},
             with);
    }

    void walls_and_floor() const {
        constexpr double kTile = 0.2;
        fill_box(picture_, 0, 0, 1, 1, colour(104, hue_, 7));
        upright(-1, 1, kBackWall, 0, 2, colour(128, hue_, 7));
        for (int row = 0; row < 9; ++row) {
            for (int column = 0; column < 10; ++column) {
                const double left = column * kTile - 1, far = kBackWall - row * kTile;
                level(left, left + kTile, far - kTile, far, 0,
                      colour((row + column) % 2 ? 112 : 104, hue_ + 0.1, 5));
            }
        }
        upright(-1, 1, kBackWall, 0, 0.04, colour(72));
    }

    // A door, a window, and a sign with the camera's number.
    void back_wall() const {
        const double door = camera_ % 2 ? 0.45 : -0.8, window = camera_ % 2 ? -0.85 : 0.3;
        upright(door, door + 0.35, kBackWall, 0, 0.72, colour(70, hue_ + 0.3, 16));
        upright(window, window + 0.55, kBackWall, 0.3, 0.74, colour(64));
        for (const double pane : {window + 0.015, window + 0.283}) {
            upright(pane, pane + 0.252, kBackWall, 0.32, 0.72, colour(190, 0.9, 10));
        }
        upright(-0.2, 0.2, kBackWall, 0.38, 0.72, colour(62, hue_, 22));
        const std::string number = std::to_string(camera_ + 1);
        const Place dot{0.012, 0.018}, middle = at(0, kBackWall, 0.55);
        write(picture_, number,
              {middle.x - (number.size() * 2 - 0.5) * dot.x, middle.y - 2.5 * dot.y}, dot,
              colour(215));
    }

    // Counters and crates. They stand behind the walker's way, so nothing has to hide him.
    void furniture() const {
        for (int piece = 0; piece < 4; ++piece) {
            const int kind = camera_ * 7 + piece * 5;
            const double left = (piece % 2 ? 0.22 : -0.86) + kind % 4 * 0.07;
            const double right = left + 0.22 + kind % 3 * 0.09, high = 0.14 + kind % 5 * 0.035;
            const double near = piece < 2 ? 2.1 : 1.62, far = near + 0.28;
            const double hue = hue_ + kind % 6 * 0.17, side = left < 0 ? right : left;
            fill(picture_,
                 {at(side, far, high), at(side, near, high), at(side, near, 0), at(side, far, 0)},
                 colour(66, hue, 14));
            upright(left, right, near, 0, high, colour(88, hue, 20));
            level(left, right, near, far, high, colour(138, hue, 20));
        }
    }

    const Picture& picture_;
    const int camera_;
    const double hue_, aim_;
};

// The room is drawn at twice the size and halved, which smooths the edges.
Picture empty_room(SIZE size, int camera) {
    const Picture large({size.cx * 2, size.cy * 2}), room(size);
    Room(large, camera).draw();
    for (int plane = 0; plane < 3; ++plane) {
        const auto [width, height] = room.plane_size(plane);
        uint8_t* to = room.plane(plane);
        for (int row = 0; row < height; ++row) {
            const uint8_t* from = large.plane(plane) + row * 4 * width;
            for (int x = 0; x < width; ++x, from += 2) {
                *to++ = (from[0] + from[1] + from[2 * width] + from[2 * width + 1] + 2) / 4;
            }
        }
    }
    return room;
}

// The clock is small and pale, so that its ticking does not count as motion.
void draw_clock(const Picture& picture, time_t second) {
    tm local;
    char text[16];
    strftime(text, sizeof text, "%H:%M:%S", localtime_r(&second, &local));
    write(picture, text, {310.0 / 352, 228.0 / 240}, {1.0 / 352, 1.0 / 240}, colour(150));
}

}  // namespace

Picture DrawnScene::look(SIZE size) {
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch());
    return look_at(size, now.count()).renewed();
}

Picture DrawnScene::look_at(SIZE size, int64_t moment) {
    constexpr int kRound = 40000, kWalk = 8000, kAfterNeighbour = 17500;
    if (room_.size() != size) room_ = empty_room(size, camera_);
    if (still_.size() != size || second_ != moment / 1000) {
        still_ = room_.clone();
        draw_clock(still_, second_ = moment / 1000);
    }
    const int64_t own_time = moment + camera_ * kAfterNeighbour;
    if (own_time % kRound >= kWalk) return still_;

    const Picture picture = still_.clone();
    const double done = 1.0 * (own_time % kRound) / kWalk;
    const double across = (own_time / kRound % 2 ? 1 : -1) * (done - 0.5) * 2;
    Room(picture, camera_).walker(across, 1.15 + done * 0.25);
    return picture;
}

}  // namespace platform::board
