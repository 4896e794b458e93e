#include "gui/engine/layout/rsz_rule.h"

#include <gmock/gmock.h>

namespace zn {
namespace {

using testing::ElementsAre;

constexpr uint32_t kIds[] = {1, 2, 3, 4};

std::vector<int> edges(RszRule& rules, SIZE client) {
    std::vector<int> all;
    for (const RszState& state : rules.Arrange(client))
        all.insert(all.end(), {state.rect.left, state.rect.right});
    return all;
}

TEST(RszRule, SpreadsARow) {
    const struct {
        int count;
        Rule interval;
        uint32_t item_size;
        std::vector<int> edges;
    } cases[] = {
        {4, 0, 0, {0, 100, 100, 200, 200, 300, 300, 400}},
        {4, 10, 0, {0, 93, 103, 195, 205, 298, 308, 400}},
        {4, {kRuleRatio, 25}, 0, {0, 93, 103, 195, 205, 298, 308, 400}},
        {4, 0, 80, {0, 80, 107, 187, 213, 293, 320, 400}},
        {1, 0, 80, {0, 400}},
    };
    for (const auto& given : cases) {
        RszRule rules;
        rules.AddRule(kIds, given.count, kFillRule, 1, given.interval.word(), given.item_size);
        EXPECT_EQ(edges(rules, {400, 30}), given.edges);
    }
}

TEST(RszRule, SnapsWithinTheOffsetsAndFollowsRemovals) {
    RszRule rules;
    rules.SetOffset({10, 20, 10, 20});
    EXPECT_EQ(rules.AddRule(9, RcRule()), -1);
    rules.AddRule(9, kFillRule);
    rules.AddRule(kIds, 1, RcRule(RECT{0, 0, 100, 50}), 1, 0, 0, RcRule(5, 5, 5, 5));
    rules.AddRule(7, RcRule({kRuleSnap, 1}, 0, {kRuleMargin, 0}, {kRuleMargin, 0}));
    EXPECT_EQ(rules.Arrange({300, 200})[0].rect, (RECT{10, 20, 290, 180}));

    // Window 7 still snaps to the group of kIds, whose index changes from 1 to 0.
    rules.RemWnd(9);
    EXPECT_THAT(edges(rules, {300, 200}), ElementsAre(15, 105, 110, 290));
    rules.RemWnd(kIds[0]);
    EXPECT_THAT(edges(rules, {300, 200}), ElementsAre());
}

}  // namespace
}  // namespace zn
