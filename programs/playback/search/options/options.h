// What the user has chosen for one search. An option panel makes the record. It doesn't change
// afterwards, and is shared by all that need it.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "programs/playback/pages/search_page.h"
#include "services/packets/store_bodies.h"

namespace zn {

// Why a search cannot start.
struct Refusal {
    const char16_t* text_id;
    bool is_error;  // the message box gets the sign of an error
};

struct QryOpt {
    virtual ~QryOpt() = default;
    virtual SearchType type() const = 0;
    virtual std::optional<Refusal> refusal() const;
    // Whether both look for the same, perhaps in another range or with another limit.
    virtual bool asks_same(const QryOpt& other) const = 0;

    uint64_t camera_bit() const { return camera >= 0 && camera < 64 ? uint64_t{1} << camera : 0; }
    bool is_reached_by(size_t results) const { return limit > 0 && results >= size_t(limit); }

    int camera = -1;
    utime start = 0, end = 0;
    int limit = 0;  // of results; 0 for none
};

struct QryEvtOpt : QryOpt {
    static constexpr uint32_t kEveryKind = ~0u;

    SearchType type() const override { return kSearchEvents; }
    std::optional<Refusal> refusal() const override;
    bool asks_same(const QryOpt& other) const override;

    uint32_t kinds = kEveryKind;
    // Shows each event as a picture, and finds the events of the whole day, whatever the range.
    bool as_pictures = false;
    std::shared_ptr<const PKB_TIMELINE_RSP> timeline;
};

struct QryThumbOpt : QryOpt {
    SearchType type() const override { return kSearchThumbnails; }
    bool asks_same(const QryOpt& other) const override;

    // The same search in finer steps over the interval that begins at that time; null when there
    // are no finer ones.
    static std::shared_ptr<QryThumbOpt> scaled_up(std::shared_ptr<const QryThumbOpt> options,
                                                  utime time);
    int finer_minutes() const;  // 0 for none

    int minutes = 60;
    std::shared_ptr<const QryThumbOpt> coarser;  // from which this one was scaled up
};

struct QryObjOpt : QryOpt {
    static constexpr int kBlocks = 32;  // on each side of the grid
    using Grid = std::array<std::array<uint8_t, kBlocks>, kBlocks>;
    // The grid's rows, in the form that controls and processes take.
    static std::array<uint8_t*, kBlocks> rows_of(Grid& grid);

    SearchType type() const override { return kSearchObjects; }
    std::optional<Refusal> refusal() const override;
    bool asks_same(const QryOpt& other) const override;

    int sensitivity = 0;
    Grid blocks{};
};

struct QryPosOpt : QryOpt {
    static constexpr size_t kLongestText = 29;

    SearchType type() const override { return kSearchSales; }
    std::optional<Refusal> refusal() const override;
    bool asks_same(const QryOpt& other) const override;

    // Pages and rows count from 1.
    int page_count(uint32_t found) const;
    int first_row(int page) const { return (page - 1) * page_size + 1; }
    int last_row(int page) const { return page * page_size; }

    int terminal = 1;
    // Finds the sales with this text in this field, such as "12.50" in "TOTAL". An empty `text`
    // finds every sale.
    std::u16string text, field;
    int page_size = 10;
};

}  // namespace zn
