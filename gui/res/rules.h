// The small grammars of skin files: where something stands, how large it is, at which side.
// The parsers give 1 when they understood the whole text; what they read before an error stays.
#pragma once

#include <cstdint>

namespace zn {

enum ResRuleKind : uint32_t {
    kResRatio = 0x100000,        // %  thousandths of the available length
    kResFixed = 0x200000,        // !  a width or height, not an edge
    kResExtentRatio = 0x400000,  // /  a width or height in thousandths
    kResMargin = 0x800000,       // #  right or bottom, measured from the parent's right or bottom
    kResOpposite = 0x1000000,    // @  left or top, measured from the parent's right or bottom
    kResCentre = 0x2000000,      // *  centred; stands in place of a number
    kResSnap = 0x4000000,        // '  the number is the index of an item to stick to
};

struct ResRule {
    uint32_t mask = 0;  // bits of ResRuleKind
    int32_t value = 0;  // less than kResRatio, so that the layout can pack both into one word
    bool operator==(const ResRule&) const = default;
};

struct ResSzRule {
    ResRule width, height;
    bool operator==(const ResSzRule&) const = default;
};

struct ResRcRule {
    int32_t marker = 0;  // 1 when an edge is an extent or centred
    ResRule left, top, right, bottom;
    bool operator==(const ResRcRule&) const = default;
};

enum ResDockSide : uint32_t {
    kResSideLeft = 1,
    kResSideTop = 2,
    kResSideRight = 4,
    kResSideBottom = 8,
    kResSideWorkspace = 0x10000000,
};

int Str2ResRule(const char16_t* text, ResRule* rule);      // "500%"; what follows is ignored
int Str2ResSzRule(const char16_t* text, ResSzRule* rule);  // "30%, 200"
int Str2ResRcRule(const char16_t* text, ResRcRule* rule);  // "220@,*,96!,32!"; null is no error
int Str2DockSide(const char16_t* text, uint32_t* sides);   // "left|top"; ignores unknown words
// HORZ 1, VERT 2, IHORZ 3, IVERT 4, LTDIAG 5, RTDIAG 6, LBDIAG 7, RBDIAG 8.
int Str2Direct(const char16_t* text, uint32_t* direction);

}  // namespace zn
