// What the searches compute, and how their pictures are fetched, without a window.
#include <gtest/gtest.h>

#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "programs/playback/search/results/thumb_rst_panel.h"
#include "programs/playback/search/workers/thumb_worker.h"

namespace zn {
namespace {

const utime kTen = [] {
    utime time = 0;
    localstm_to_utime({2024, 1, 0, 5, 10, 0, 0, 0}, time, 1);
    return time;
}();

template <class Options>
Options from_ten_to_eleven() {
    Options options;
    options.camera = 2;
    options.start = kTen;
    options.end = kTen + kHour;
    return options;
}

QryEvtOpt some_events() {
    const auto span = [](int from, int to, uint32_t kinds) {
        return PKB_TIMELINE_RSP::Span{kTen + from * kMinute, kTen + to * kMinute, {{kinds, 0}}};
    };
    auto options = from_ten_to_eleven<QryEvtOpt>();
    options.timeline = std::make_shared<PKB_TIMELINE_RSP>(PKB_TIMELINE_RSP{
        {{1, {span(3, 4, 2)}},
         {2,
          {span(-1, 0, 2), span(0, 1, 2), span(5, 9, 1), span(10, 11, 0x202), span(20, 21, 6),
           span(30, 31, 0x104), span(40, 60, 8), span(59, 61, 4)}}}});
    return options;
}

template <class Items>
std::vector<int> minutes_of(const Items& items) {
    std::vector<int> minutes;
    for (const auto& item : items) minutes.push_back((item.time - kTen) / kMinute);
    return minutes;
}

TEST(EventSearch, ListsTheCamerasEventsThatLieWhollyInTheRange) {
    const struct {
        uint32_t kinds;
        int limit;
        std::vector<int> minutes;
    } cases[] = {{QryEvtOpt::kEveryKind, 0, {0, 20, 30, 40}},
                 {QryEvtOpt::kEveryKind, 3, {0, 20, 30}},
                 {2, 0, {0, 20}},
                 {4, 0, {20, 30}},
                 {0x80, 0, {}}};
    for (const auto& row : cases) {
        QryEvtOpt options = some_events();
        options.kinds = row.kinds;
        options.limit = row.limit;
        EXPECT_EQ(minutes_of(find_events(options)), row.minutes) << &row - cases;
    }
}

TEST(EventSearch, ListsAnEventOverMidnightOnBothDays) {
    utime midnight = 0;
    localstm_to_utime({2024, 1, 0, 6, 0, 0, 0, 0}, midnight, 1);
    QryEvtOpt options;
    options.camera = 0;
    options.timeline = std::make_shared<PKB_TIMELINE_RSP>(
        PKB_TIMELINE_RSP{{{0,
                           {{midnight - 20 * kSecond, midnight - 15 * kSecond, {{2, 0}}},
                            {midnight - 10 * kSecond, midnight + 10 * kSecond, {{4, 0}}},
                            {midnight + 15 * kSecond, midnight + 20 * kSecond, {{2, 0}}}}}}});
    options.kinds = QryEvtOpt::kEveryKind;
    for (const utime day : {midnight - kDay, midnight}) {
        options.start = day;
        options.end = day + kDay - kSecond;
        const std::vector<QryRstItem> found = find_events(options);
        ASSERT_EQ(found.size(), 2u);
        const QryRstItem& alarm = found[day != midnight];
        EXPECT_EQ(alarm.kinds, 4u);
        EXPECT_EQ(alarm.time, day == midnight ? midnight : midnight - 10 * kSecond);
        EXPECT_EQ(alarm.end, day == midnight ? midnight + 10 * kSecond : midnight - kSecond);
        options.end = day + kHour;
        EXPECT_EQ(find_events(options).size(), day == midnight ? 2 : 0);
    }
}

TEST(EventSearch, FindsPicturesOfTheWholeDayWhateverTheRange) {
    QryEvtOpt options = some_events();
    options.as_pictures = true;
    EXPECT_EQ(minutes_of(event_pictures(options)), (std::vector{-1, 0, 20, 30, 40, 59}));
    EXPECT_TRUE(event_pictures(options)[0].is_exact());
}

TEST(EventSearch, TimesAreToldToTheMillisecond) {
    for (const uint16_t month : {1, 7}) {
        utime ten = 0;
        localstm_to_utime({2024, month, 0, 6, 10, 0, 0, 0}, ten, 1);
        EXPECT_EQ(TimeFormat().span_of(ten + 7, ten + 61'250), u"10:00:00.007 ~ 10:01:01.250");
    }
}

TEST(ThumbnailSearch, HasAPictureForEachIntervalThatBeginsInTheRange) {
    auto options = from_ten_to_eleven<QryThumbOpt>();
    options.minutes = 10;
    for (const int length : {60, 55}) {
        options.end = kTen + length * kMinute;
        EXPECT_EQ(minutes_of(interval_pictures(options)), (std::vector{0, 10, 20, 30, 40, 50}));
        EXPECT_EQ(interval_pictures(options).back().to, kTen + kHour);
    }
    options.minutes = 1;
    options.limit = 10;
    EXPECT_EQ(interval_pictures(options).size(), 10u);
}

TEST(ThumbnailSearch, ScalesUpToOneMinuteAndBack) {
    const auto hours = std::make_shared<QryThumbOpt>(from_ten_to_eleven<QryThumbOpt>());
    const auto tens = QryThumbOpt::scaled_up(hours, kTen);
    const auto ones = QryThumbOpt::scaled_up(tens, kTen + 20 * kMinute + 30'450);
    EXPECT_EQ(std::tuple(ones->minutes, ones->start - kTen, ones->end - kTen),
              std::tuple(1, 20 * kMinute + 30'000, 30 * kMinute + 30'000));
    EXPECT_FALSE(QryThumbOpt::scaled_up(ones, kTen));
    EXPECT_EQ(ones->coarser->coarser, hours);
    hours->minutes = 7;
    EXPECT_FALSE(QryThumbOpt::scaled_up(hours, kTen));
}

TEST(ThumbnailSearch, SizesOfThePictures) {
    std::vector<int> heights;
    for (int position = 0; position <= 9; ++position)
        heights.push_back(thumbnail_size(position).cy);
    EXPECT_EQ(heights, (std::vector{66, 74, 83, 91, 99, 108, 116, 124, 133, 141}));
}

struct Fetching : testing::Test, QryListener {
    void OnSearchStarted() override {}
    void OnSearchResult(const QryRstItem& item) override {
        told += format("%d%hs ", item.time, item.picture ? "+" : "-");
    }
    void OnSearchFinished(const char16_t* text_id) override { endings.push_back(text_id); }
    void answer(std::initializer_list<utime> pictures) {
        for (const utime time : pictures) worker.OnImage({0, {}, {}, time});
        worker.OnStopped(false);
    }

    std::string told;
    std::vector<std::u16string> endings;
    bool connected = true;
    QryThumbWorker worker{*this,
                          std::make_shared<QryThumbOpt>(),
                          {{0, 10'000}, {10'000, 20'000}, {20'000, 30'000}, {30'000, 40'000}},
                          [this](uint64_t, const QryGotoItem&) { return connected; }};
};

TEST_F(Fetching, GivesExactlyOneResultAnInterval) {
    worker.Start();
    answer({2999, 2999});
    answer({13'000});  // the interval's recordings begin late
    answer({30'500});  // a picture of the next interval does not count
    answer({});
    worker.Stop(u"once more");
    EXPECT_EQ(told, "2999+ 13000+ 20000- 30000- ");
    EXPECT_EQ(endings, std::vector<std::u16string>{QryWorker::kFinished});
}

TEST_F(Fetching, DoesNotReportALostConnectionAsFinished) {
    worker.Start();
    connected = false;
    answer({0});
    EXPECT_EQ(endings, std::vector<std::u16string>{QryWorker::kNotConnected});
}

TEST(SalesSearch, Pages) {
    const QryPosOpt options;
    EXPECT_EQ(std::tuple(options.page_count(0), options.page_count(40), options.page_count(45)),
              std::tuple(0, 4, 5));
    EXPECT_EQ(std::pair(options.first_row(5), options.last_row(5)), std::pair(41, 50));
    EXPECT_GT(options.last_row(options.page_count(UINT32_MAX)), 0);
}

TEST(Searches, AreRefusedWithTheReason) {
    const auto reason = [](const QryOpt& options) -> std::u16string {
        return options.refusal() ? options.refusal()->text_id : u"";
    };
    QryEvtOpt events = some_events();
    events.kinds = 0;
    EXPECT_EQ(reason(events), u"IDS_SEL_EVT_TYPE_MSG");
    events.end = events.start;
    EXPECT_EQ(reason(events), u"IDS_WRONG_TIME_MSG");
    events.camera = -1;
    EXPECT_EQ(reason(events), u"IDS_QRY_SET_CAM");

    auto objects = from_ten_to_eleven<QryObjOpt>();
    EXPECT_EQ(reason(objects), u"IDS_QRY_SET_BLOCK");
    objects.blocks[31][31] = 1;
    EXPECT_EQ(reason(objects), u"");

    auto sales = from_ten_to_eleven<QryPosOpt>();
    sales.text = u"tea";
    EXPECT_EQ(reason(sales), u"IDS_QRY_SET_TYPE");
}

}  // namespace
}  // namespace zn
