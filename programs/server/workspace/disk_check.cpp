#include "programs/server/workspace/disk_check.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "common/time/utime.h"
#include "platform/registry/registry.h"
#include "platform/text/trim.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/log/server_log.h"

namespace zn {
namespace {

using Smart = _tagSmartThreshold;
using platform::format;

constexpr int kTooHot = 55;

constexpr struct {
    uint8_t Smart::* field;
    const char16_t *error, *name;
} kValues[] = {
    {&Smart::reallocated_sectors, u"ReallocatedSectors", u"Reallocated Sectors :"},
    {&Smart::transfer_errors, u"CRC", u"CRC Error Count:"},
    {&Smart::read_errors, u"RawReadErrorRate", u"Read Error Rate :"},
    {&Smart::seek_errors, u"SeekErrorRate", u"Seek Error Rate :"},
    {&Smart::write_errors, u"RawWriteErrorRate", u"Write Error Rate :"},
};

constexpr double fahrenheit(int celsius) { return celsius * 1.8 + 32; }

template <size_t kSize>
std::u16string text_of(const char16_t (&field)[kSize]) {
    const std::u16string_view text(field, std::find(field, field + kSize, u'\0') - field);
    return std::u16string(platform::trimmed(text, u" "));
}

// Whether this was not logged within the last day. Notes that it is logged now.
bool is_due(const std::u16string& disk, const std::u16string& what, utime now) {
    constexpr char16_t kKey[] = u"SOFTWARE\\Zorvane\\Disks";
    std::u16string name = disk + u' ' + what;
    std::ranges::replace_if(name, [](char16_t c) { return c == u'\\' || c == u'/'; }, u'_');
    const auto told = platform::read_registry(platform::HKEY_LOCAL_MACHINE, kKey, name);
    utime last = 0;
    if (told && told->data.size() == sizeof last) memcpy(&last, told->data.data(), sizeof last);
    if (now >= last && now - last < kDay) return false;
    platform::write_registry(
        platform::HKEY_LOCAL_MACHINE, kKey, name,
        {platform::RegistryType::kBytes, {reinterpret_cast<const char*>(&now), sizeof now}});
    return true;
}

}  // namespace

void DiskCheck::Run(DiskHealth& health) {
    health.Init();  // since the last check, a disk or the system's disk service may have come
    if (!health.GetHddDeviceCnt() && !std::exchange(told_blind_, true)) {
        log_.WriteLog(kLogNormal, kLogSystem,
                      u"The health of the disks is not watched: no disk reports it, or the package "
                      u"udisks2 is not installed.");
    }
    std::vector<Disk> disks;
    for (int i = 0; i < health.GetHddDeviceCnt(); i++) {
        _tagSmartAttribute attributes;
        Smart thresholds;
        if (!health.GetHddStatus(i, &attributes, &thresholds)) continue;
        disks.push_back({text_of(attributes.model) + u' ' + text_of(attributes.serial_number),
                         attributes.values, thresholds});
    }
    Judge(disks, getcurutime());
}

void DiskCheck::Judge(std::span<const Disk> disks, utime now) {
    const auto tell = [&](const Disk& disk, const char16_t* error, bool is_good,
                          const char16_t* danger, const std::u16string& figures) {
        if (!is_due(disk.name, is_good ? format(u"%s good", error) : error, now)) return;
        if (is_good) {
            log_.WriteLog(kLogNormal, kLogSystem, u"[Regular Reporting] %s, Disk : %s", figures,
                          disk.name);
        } else {
            log_.WriteLog(kLogCritical, kLogSystem, u"Disk %s %s [%s Error] %s", disk.name, danger,
                          error, figures);
        }
    };
    for (const Disk& disk : disks) {
        const int celsius = disk.values.temperature;
        tell(disk, u"Temperature", celsius < kTooHot, u"is too hot.",
             format(u"Threshold : %dC / %lfF, Present Temperature :: %dC / %lfF", kTooHot,
                    fahrenheit(kTooHot), celsius, fahrenheit(celsius)));
        for (const auto& [field, error, name] : kValues) {
            const int value = disk.values.*field, least = disk.thresholds.*field;
            tell(disk, error, !is_in_danger(value, least), u"may fail soon: replace it.",
                 format(u"Threshold : %d, Present %s %d", least, name, value));
        }
    }
}

}  // namespace zn
