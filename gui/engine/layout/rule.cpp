#include "gui/engine/layout/rule.h"

#include <algorithm>
#include <utility>

namespace zn {
namespace {

// A little more than a thousandth, because it has single precision. With 0.001, some edges in a row
// of windows (RszGroup) would move by a pixel.
constexpr double kThousandth = 0.001f;

int round_off(double value) { return static_cast<int>(value + 0.5); }

// The two edges along one axis, from the reference's near edge.
std::pair<int, int> edges(Rule near, Rule far, int length) {
    int from = near.IsRatio() ? near.GetBasisValue(length) : near.value();
    if (near.kind() == kRuleOpposite) from = std::max(0, length - from);
    int to = far.GetBasisValue(length);
    if (far.kind() == kRuleFixedWH || far.kind() == kRuleRatioWH) to += from;
    if (far.kind() == kRuleMargin) to = std::max(0, length - to);
    if (near.kind() != kRuleCenter) return {from, to};
    const int extent = to - from, start = (length - extent + 1) / 2;
    return {start, start + extent};
}

}  // namespace

int Rule::GetBasisValue(int basis) const {
    return kind() == kRuleRatio || kind() == kRuleRatioWH ? Ratio2Value(value(), basis) : value();
}

RECT RcRuleToRect(const RcRule& rule, const RECT& reference) {
    const auto [left, right] = edges(rule.left, rule.right, reference.right - reference.left);
    const auto [top, bottom] = edges(rule.top, rule.bottom, reference.bottom - reference.top);
    return {reference.left + left, reference.top + top, reference.left + right,
            reference.top + bottom};
}

SIZE SzRuleToSize(const SzRule& rule, SIZE basis) {
    return {rule.cx.GetBasisValue(basis.cx), rule.cy.GetBasisValue(basis.cy)};
}

int DivideRoundOff(int a, int b) { return b ? round_off(1.0 * a / b) : 0; }

int Ratio2Value(int thousandths, int basis) {
    return round_off(1.0 * thousandths * basis * kThousandth);
}

float GetValueF(Rule rule, int basis) {
    if (!(rule.kind() & kRuleRatio)) return rule.value();
    return 1.0 * rule.value() * (basis ? basis : 1) * kThousandth;
}

}  // namespace zn
