#include "programs/server/workspace/disk_check.h"

#include <algorithm>
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/log/server_log.h"

namespace zn {
namespace {

using Smart = _tagSmartThreshold;

constexpr struct {
    uint8_t Smart::*field;
    const char16_t *error, *name;
    bool sets_state;
} kReported[] = {
    {&Smart::transfer_errors, u"CRC", u"CRC Error Count:", true},
    {&Smart::read_errors, u"RawReadErrorRate", u"Read Error Rate :", true},
    {&Smart::seek_errors, u"SeekErrorRate", u"Seek Error Rate :", false},
    {&Smart::write_errors, u"RawWriteErrorRate", u"Write Error Rate :", true},
};
constexpr size_t kTemperature = std::size(kReported);

// These only keep an error state from ending.
constexpr uint8_t Smart::*kWatched[] = {&Smart::power_cycles, &Smart::power_on_hours,
                                        &Smart::reallocated_sectors, &Smart::spin_up_time,
                                        &Smart::start_stop_count};

constexpr double fahrenheit(int celsius) { return celsius * 1.8 + 32; }

}  // namespace

void DiskCheck::Run(DiskHealth& health) {
    if (!health.GetHddDeviceCnt()) health.Init();  // the system's service may have come later
    if (!health.GetHddDeviceCnt() && !std::exchange(told_blind_, true)) {
        log_.WriteLog(kLogNormal, kLogSystem,
                      u"The health of the disks is not watched: no disk tells it, or the system's "
                      u"disk service (udisks2) is not there.");
    }
    std::vector<Disk> disks;
    for (int i = 0; i < health.GetHddDeviceCnt(); i++) {
        _tagSmartAttribute attributes;
        Smart thresholds;
        if (health.GetHddStatus(i, &attributes, &thresholds)) {
            disks.push_back({attributes.values, thresholds});
        }
    }
    Judge(disks, hqtime_now_ms(), health);
}

void DiskCheck::Judge(std::span<const Disk> disks, int64_t now, DiskHealth& health) {
    bool all_good = true;
    for (const Disk& disk : disks) {
        const auto is_good = [&](uint8_t Smart::*field) {
            return disk.values.*field >= disk.thresholds.*field;
        };
        all_good &= JudgeTemperature(disk.values.temperature, now, health);
        all_good &= std::ranges::all_of(kWatched, is_good);
        for (size_t i = 0; i < std::size(kReported); i++) {
            const auto& [field, error, name, sets_state] = kReported[i];
            const std::u16string figures = platform::format(
                u"Threshold : %d, Present %s %d", disk.thresholds.*field, name, disk.values.*field);
            if (is_good(field)) {
                if (!IsReportDue(i, now)) continue;
                log_.WriteLog(kLogNormal, kLogSystem, u"[Regular Reporting] %s", figures);
                continue;
            }
            all_good = false;
            if (health.IsHddError()) continue;
            log_.WriteLog(kLogCritical, kLogSystem, u"[%s Error] %s", error, figures);
            if (sets_state) health.SetHddStatus(true);
        }
    }
    if (all_good) health.SetHddStatus(false);
}

bool DiskCheck::JudgeTemperature(int celsius, int64_t now, DiskHealth& health) {
    constexpr int kTooHot = 55;
    const std::u16string figures =
        platform::format(u"Threshold : %dC / %lfF, Present Temperature :: %dC / %lfF", kTooHot,
                         fahrenheit(kTooHot), celsius, fahrenheit(celsius));
    if (celsius < kTooHot) {
        if (IsReportDue(kTemperature, now)) {
            log_.WriteLog(kLogNormal, kLogSystem, u"[Regular Reporting] %s", figures);
        }
        return true;
    }
    if (!health.IsHddError()) {
        log_.WriteDiagnostic(kLogCritical, kLogSystem, u"[Temperature Error] " + figures);
        health.SetHddStatus(true);
    }
    return false;
}

bool DiskCheck::IsReportDue(size_t attribute, int64_t now) {
    int64_t& last = reported_[attribute];
    if (last != 0 && now - last <= kDay) return false;
    last = now;
    return true;
}

}  // namespace zn
