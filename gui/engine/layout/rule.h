// How a place or a size follows the rectangle that it lies in. A Rule is one word:
//
//     31          20 19                 0
//     |    kind     |   value, signed    |
#pragma once

#include "common/types.h"
#include "gui/res/rules.h"

namespace zn {

// A word with several of these bits is of no kind, and its value counts as pixels.
enum RuleKind : uint32_t {
    kRuleFixed = 0,
    kRuleRatio = 0x001,     // thousandths
    kRuleFixedWH = 0x002,   // right or bottom: a width or height
    kRuleRatioWH = 0x004,   // the same in thousandths
    kRuleMargin = 0x008,    // right or bottom: from the far edge
    kRuleOpposite = 0x010,  // left or top: from the far edge
    kRuleCenter = 0x020,    // left or top: centred
    kRuleSnap = 0x040,      // sticks to the item of a rule set that the value names
    kRuleInner = 0x080,     // meant for docking; no layout uses it
    kRuleDock = 0x100,      // meant for docking; no layout uses it
};

class Rule {
 public:
    constexpr Rule(uint32_t word = 0) : word_(word) {}
    constexpr Rule(RuleKind kind, int value) : word_(kind << kValueBits | (value & kValueMask)) {}
    constexpr Rule(const ResRule& rule) : word_(rule.mask | rule.value) {}

    constexpr uint32_t word() const { return word_; }
    constexpr RuleKind kind() const { return static_cast<RuleKind>(word_ >> kValueBits); }
    constexpr int value() const { return static_cast<int32_t>(word_ << 12) >> 12; }
    bool operator==(const Rule&) const = default;

    void SetValue(int value) { *this = Rule(kind(), value); }
    void SetMask(RuleKind kind) { *this = Rule(kind, value()); }
    bool IsFixed() const { return kind() == kRuleFixed; }
    bool IsRatio() const { return kind() == kRuleRatio; }
    bool IsSnap() const { return kind() == kRuleSnap; }
    // Pixels: for the two ratio kinds thousandths of the basis, otherwise the value.
    int GetBasisValue(int basis) const;

 private:
    static constexpr int kValueBits = 20;
    static constexpr uint32_t kValueMask = (1 << kValueBits) - 1;

    uint32_t word_;
};

struct RcRule {
    constexpr RcRule() = default;
    constexpr RcRule(Rule left, Rule top, Rule right, Rule bottom)
        : left(left), top(top), right(right), bottom(bottom) {}
    constexpr RcRule(const ResRcRule& rule)
        : RcRule(rule.left, rule.top, rule.right, rule.bottom) {}
    constexpr explicit RcRule(const RECT& rect)
        : RcRule({kRuleFixed, rect.left}, {kRuleFixed, rect.top}, {kRuleFixed, rect.right},
                 {kRuleFixed, rect.bottom}) {}

    bool operator==(const RcRule&) const = default;
    bool IsNotDefined() const { return *this == RcRule(); }
    // Both compare the values alone, whatever their kinds.
    bool IsNull() const { return left.value() == right.value() && top.value() == bottom.value(); }
    bool IsEmpty() const { return left.value() == right.value() || top.value() == bottom.value(); }

    Rule left, top, right, bottom;
};

// The whole of the rectangle. Skin files write this rule as "0,0,0#,0#".
constexpr RcRule kFillRule(0, 0, {kRuleMargin, 0}, {kRuleMargin, 0});

struct SzRule {
    constexpr SzRule() = default;
    constexpr SzRule(Rule cx, Rule cy) : cx(cx), cy(cy) {}
    constexpr SzRule(const ResSzRule& rule) : cx(rule.width), cy(rule.height) {}
    bool operator==(const SzRule&) const = default;

    Rule cx, cy;
};

// The result is in the coordinates of the reference. A side that snaps counts as pixels.
RECT RcRuleToRect(const RcRule& rule, const RECT& reference);
SIZE SzRuleToSize(const SzRule& rule, SIZE basis);

// All layout rounds by adding a half and cutting toward zero: -3.5 gives -3.
int DivideRoundOff(int a, int b);
int Ratio2Value(int thousandths, int basis);
// The pixels of a gap in a row of windows, not rounded. A rule with the bit kRuleRatio gives
// thousandths of `basis`, any other rule gives its value.
float GetValueF(Rule rule, int basis);

}  // namespace zn
