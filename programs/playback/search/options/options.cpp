#include "programs/playback/search/options/options.h"

#include "common/time/utime.h"

namespace zn {
namespace {

template <class Options, class... Members>
bool same(const Options& a, const QryOpt& other, Members... members) {
    const auto* const b = dynamic_cast<const Options*>(&other);
    return b && ((a.*members == b->*members) && ...);
}

}  // namespace

bool QryEvtOpt::asks_same(const QryOpt& other) const {
    return same(*this, other, &QryEvtOpt::kinds);
}
bool QryThumbOpt::asks_same(const QryOpt& other) const {
    return same(*this, other, &QryThumbOpt::minutes);
}
bool QryObjOpt::asks_same(const QryOpt& other) const {
    return same(*this, other, &QryObjOpt::sensitivity, &QryObjOpt::blocks);
}
bool QryPosOpt::asks_same(const QryOpt& other) const {
    return same(*this, other, &QryPosOpt::terminal, &QryPosOpt::text, &QryPosOpt::field);
}

std::optional<Refusal> QryOpt::refusal() const {
    if (!camera_bit()) return Refusal{u"IDS_QRY_SET_CAM", true};
    if (start >= end) return Refusal{u"IDS_WRONG_TIME_MSG", true};
    return std::nullopt;
}

std::optional<Refusal> QryEvtOpt::refusal() const {
    const auto common = QryOpt::refusal();
    if (common && !(as_pictures && camera_bit())) return common;
    if (kinds == 0) return Refusal{u"IDS_SEL_EVT_TYPE_MSG", true};
    return std::nullopt;
}

int QryThumbOpt::finer_minutes() const {
    constexpr std::pair<int, int> kSteps[] = {{60, 10}, {30, 5}, {10, 1}, {5, 1}};
    for (const auto& [coarse, fine] : kSteps) {
        if (minutes == coarse) return fine;
    }
    return 0;
}

std::shared_ptr<QryThumbOpt> QryThumbOpt::scaled_up(std::shared_ptr<const QryThumbOpt> options,
                                                    utime time) {
    if (!options->finer_minutes()) return nullptr;
    auto finer = std::make_shared<QryThumbOpt>(*options);
    finer->start = time - time % kSecond;
    finer->end = finer->start + options->minutes * kMinute;
    finer->minutes = options->finer_minutes();
    finer->limit = 0;
    finer->coarser = std::move(options);
    return finer;
}

std::array<uint8_t*, QryObjOpt::kBlocks> QryObjOpt::rows_of(Grid& grid) {
    std::array<uint8_t*, kBlocks> rows;
    for (int row = 0; row < kBlocks; ++row) rows[row] = grid[row].data();
    return rows;
}

std::optional<Refusal> QryObjOpt::refusal() const {
    if (const auto common = QryOpt::refusal()) return common;
    if (blocks == Grid{}) return Refusal{u"IDS_QRY_SET_BLOCK", false};
    return std::nullopt;
}

std::optional<Refusal> QryPosOpt::refusal() const {
    if (const auto common = QryOpt::refusal()) return common;
    if (!text.empty() && field.empty()) return Refusal{u"IDS_QRY_SET_TYPE", false};
    return std::nullopt;
}

// `found` comes from the recorder and may be any number, but the rows of the last page must fit
// into an int.
int QryPosOpt::page_count(uint32_t found) const {
    return (std::min<int64_t>(found, INT32_MAX / 2) + page_size - 1) / page_size;
}

}  // namespace zn
