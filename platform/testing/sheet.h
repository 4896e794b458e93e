// A small white picture for tests to draw on, and to read back as rows of characters.
#pragma once

#include <string>

#include "platform/drawing/classes/cdc.h"
#include "platform/drawing/picture.h"

namespace zntest {

constexpr platform::COLORREF kBlack = 0x000000, kWhite = 0xFFFFFF;
constexpr platform::COLORREF kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000;

struct Sheet : platform::CDC {
    Sheet(int width, int height)
        : picture(std::make_shared<platform::Picture>(width, height, platform::pixel_of(kWhite))) {
        Attach(platform::make_dc({picture, {}, picture->bounds(), nullptr}));
        SetBkMode(platform::TRANSPARENT);
    }

    platform::COLORREF at(int x, int y) const { return platform::colour_of(picture->row(y)[x]); }

    // Rows with a blank between them: "." is white, "#" black, "r", "g", "b" pure, "?" all else.
    std::string rows() const {
        std::string text;
        for (int y = 0; y < picture->height(); ++y) {
            if (y > 0) text += ' ';
            for (int x = 0; x < picture->width(); ++x) text += letter(at(x, y));
        }
        return text;
    }

    // The box around all that is not white.
    platform::RECT ink() const {
        platform::RECT box{};
        for (int y = 0; y < picture->height(); ++y) {
            for (int x = 0; x < picture->width(); ++x) {
                if (at(x, y) != kWhite) box = around(box, platform::RECT{x, y, x + 1, y + 1});
            }
        }
        return box;
    }

    static char letter(platform::COLORREF colour) {
        switch (colour) {
            case kWhite:
                return '.';
            case kBlack:
                return '#';
            case kRed:
                return 'r';
            case kGreen:
                return 'g';
            case kBlue:
                return 'b';
            default:
                return '?';
        }
    }

    std::shared_ptr<platform::Picture> picture;
};

}  // namespace zntest
