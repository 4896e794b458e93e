#include "common/log/event_log.h"

#include <algorithm>
#include <array>
#include <memory>
#include <mutex>
#include <vector>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/log/log_text.h"
#include "common/text/copy_text.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/files/names.h"

namespace zn {
namespace {

using View = std::u16string_view;

constexpr size_t kLongestText = 1023;
constexpr char16_t kByteOrder = 0xFEFF;
constexpr char16_t kFileName[] = u"znsvr_%04d_%02d_%02d.log";
constexpr uint32_t kShareAll = kFileShareRead | kFileShareWrite | kFileShareDelete;

constexpr View kLevels[] = {u"fatal", u"critical", u"normal", u"verbose"};
constexpr View kTypes[] = {u"system", u"network",  u"video",     u"db",     u"backup", u"setup",
                           u"search", u"alarm in", u"alarm out", u"notify", u"motion"};

template <size_t N>
std::u16string name_of(const View (&names)[N], int number) {
    return number >= 1 && number <= static_cast<int>(N) ? std::u16string(names[number - 1]) : u"";
}

template <size_t N>
int16_t number_of(const View (&names)[N], View name) {
    const auto same = [name](View known) { return platform::compare_names(name, known) == 0; };
    const View* found = std::find_if(std::begin(names), std::end(names), same);
    return found == std::end(names) ? 0 : static_cast<int16_t>(found - names + 1);
}

std::u16string day_path(const std::u16string& folder, const SYSTEMTIME& day) {
    char16_t name[64];
    ZnLog::Date2FileName(day, name);
    return folder + u'\\' + name;
}

bool open_day(FileIO& file, const std::u16string& folder, const SYSTEMTIME& today) {
    const std::u16string path = day_path(folder, today);
    constexpr uint32_t kMode = kFileWrite | kFileAppend | kShareAll;
    if (file.Open(path.c_str(), kMode)) return true;
    // Makes the file only when it is missing, so that none is ever emptied. If that fails, another
    // program may just have made it.
    return fs_mak_dir(folder.c_str()) &&
           (file.Open(path.c_str(), kMode | kFileCreateNew) || file.Open(path.c_str(), kMode));
}

// ---- Reading

// The three numbers of a date or a time, whatever separates them.
std::array<int, 3> numbers_of(View text) {
    std::array<int, 3> numbers = {};
    size_t n = 0;
    for (const char16_t c : text) {
        if (c >= '0' && c <= '9') {
            numbers[n] = (numbers[n] * 10 + (c - '0')) % 100'000;
        } else if (++n == numbers.size()) {
            break;
        }
    }
    return numbers;
}

// Days, and times of a day in ms, as numbers to compare.
int day_of(const SYSTEMTIME& t) { return (t.wYear * 100 + t.wMonth) * 100 + t.wDay; }
int ms_of(int hour, int minute, int second) { return ((hour * 60 + minute) * 60 + second) * 1000; }
int ms_of(const SYSTEMTIME& t) { return ms_of(t.wHour, t.wMinute, t.wSecond) + t.wMilliseconds; }

std::unique_ptr<char16_t[]> read_file(const std::u16string& path, View& text) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kShareAll)) return nullptr;
    const uint32_t size = file.GetFileSize32();
    auto units = std::make_unique_for_overwrite<char16_t[]>(size / 2 + 1);
    text = View(units.get(), file.Read(units.get(), size) / 2);
    return text.starts_with(kByteOrder) ? std::move(units) : nullptr;
}

tagLogItem item_of(const StoredLogRecord& record) {
    const auto [year, month, day] = numbers_of(record.date);
    const auto [hour, minute, second] = numbers_of(record.time);
    SYSTEMTIME local = {};
    local.wYear = static_cast<uint16_t>(year);
    local.wMonth = static_cast<uint16_t>(month);
    local.wDay = static_cast<uint16_t>(day);
    local.wHour = static_cast<uint16_t>(hour);
    local.wMinute = static_cast<uint16_t>(minute);
    local.wSecond = static_cast<uint16_t>(second);
    tagLogItem item;
    localstm_to_utime(local, item.time, 1);
    item.level = number_of(kLevels, record.level);
    item.type = number_of(kTypes, record.type);
    item.text = new_copy(log_value(record.contents));
    return item;
}

// Locked while a record is written, to keep records in the order of their times. This may take
// long, so each log guards its settings with another lock: nobody who asks for them has to wait for
// a write.
Cs& order() {
    static Cs& lock = *new Cs;
    return lock;
}

}  // namespace

void ZnLog::SetDir(const char16_t* folder) {
    const CsGuard guard(lock_);
    folder_ = folder;
}

std::u16string ZnLog::folder() {
    const CsGuard guard(lock_);
    return folder_;
}

int ZnLog::GetDir(char16_t* folder, int size) {
    const std::u16string text = this->folder();
    if (!folder || static_cast<int>(text.size()) >= size) return 0;
    folder[text.copy(folder, text.size())] = 0;
    return 1;
}

void ZnLog::SetDurDay(int days) {
    const CsGuard guard(lock_);
    days_ = days;
}

int ZnLog::GetDurDay() {
    const CsGuard guard(lock_);
    return days_;
}

void ZnLog::out_va(int level, int type, const char16_t* pattern,
                   std::span<const platform::FormatArg> args) {
    std::u16string text;
    platform::append_formatted(text, pattern, args);
    const CsGuard guard(order());
    const utime time = getcurutime();
    write(time, level, type, std::move(text));
}

ZnLog::Written ZnLog::write(utime time, int level, int type, std::u16string text,
                            int64_t most_bytes) {
    const CsGuard guard(order());
    const std::u16string folder = this->folder();
    if (text.empty() || folder.empty()) return Written::kYes;
    text.resize(std::min(text.size(), kLongestText));
    make_log_text(text);

    const SYSTEMTIME now = utime_to_localstm(time);
    const auto space = platform::drive_space(folder[0]);
    if (space && space->free < kLastRoom) return Written::kDriveIsFull;
    FileIO file;
    if (!open_day(file, folder, now)) return Written::kFailed;
    const int64_t size = file.GetFileSize64();
    if (size >= most_bytes) return Written::kDayIsFull;
    // Two programs may both find the file empty: a second byte-order mark in it does no harm.
    std::u16string line(size == 0, kByteOrder);
    line += platform::format(
        u"<item date=\"%04d/%02d/%02d\" time=\"%02d:%02d:%02d\" level=\"%s\" type=\"%s\" "
        u"contents=\"%s\"/>\r\n",
        now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute, now.wSecond,
        name_of(kLevels, level), name_of(kTypes, type), text);
    const uint32_t bytes = static_cast<uint32_t>(line.size() * 2);
    return file.Write(line.data(), bytes) == bytes ? Written::kYes : Written::kFailed;
}

int ZnLog::in(utime start, utime end, int level, int type, int first, int count, tagLogItem*& items,
              int& returned, int& found) {
    items = nullptr;
    returned = found = 0;
    const std::u16string folder = this->folder();
    const SYSTEMTIME from = utime_to_localstm(start), to = utime_to_localstm(end);
    const int first_day = day_of(from), last_day = day_of(to);

    std::vector<tagLogItem> page;
    int matches = 0;
    const auto is_full = [&] { return static_cast<int>(page.size()) >= count; };
    // When the first page is full, reading goes on, to count all records that match.
    const auto is_done = [&] { return first > 0 && is_full(); };
    const std::u16string wanted_level = name_of(kLevels, level),
                         wanted_type = name_of(kTypes, type);
    const auto is_wanted = [&](const StoredLogRecord& record) {
        return (!level || platform::compare_names(record.level, wanted_level) == 0) &&
               (!type || platform::compare_names(record.type, wanted_type) == 0);
    };

    std::deque<std::u16string> names;
    GetLogFileList(folder.c_str(), names);
    for (const std::u16string& name : names) {
        SYSTEMTIME date = {};
        FileName2Date(name.c_str(), date);
        const int day = day_of(date);
        if (day < first_day || day > last_day || is_done()) continue;
        View text;
        const auto units = read_file(folder + u'\\' + name, text);
        if (!units) continue;
        LogText records(text);
        for (StoredLogRecord record; !is_done() && records.next(record);) {
            if (day == first_day || day == last_day) {
                const auto [hour, minute, second] = numbers_of(record.time);
                const int time = ms_of(hour, minute, second);
                if (day == first_day && time < ms_of(from)) continue;
                if (day == last_day && time > ms_of(to)) continue;
            }
            if (!is_wanted(record)) continue;
            if (matches++ >= first && !is_full()) page.push_back(item_of(record));
        }
    }
    if (page.empty()) return 0;
    items = new tagLogItem[page.size()];
    std::copy(page.begin(), page.end(), items);
    returned = static_cast<int>(page.size());
    found = matches;
    return 1;
}

int ZnLog::GetLogFileList(const char16_t* folder, std::deque<std::u16string>& names) {
    names.clear();
    if (!folder) return 0;
    ffdata file;
    const Param search = fs_find_first((std::u16string(folder) + u"\\znsvr_*.log").c_str(), &file);
    for (int more = search != 0; more; more = fs_find_next(search, &file)) {
        SYSTEMTIME date = {};
        FileName2Date(file.name, date);
        char16_t name[64];
        Date2FileName(date, name);
        if (platform::compare_names(name, file.name) == 0) names.push_back(file.name);
    }
    fs_find_close(search);
    return !names.empty();
}

int ZnLog::Date2FileName(const SYSTEMTIME& date, char16_t* name) {
    if (!name) return 0;
    const std::u16string made = platform::format(kFileName, date.wYear, date.wMonth, date.wDay);
    name[made.copy(name, made.size())] = 0;
    return 1;
}

int ZnLog::FileName2Date(const char16_t* name, SYSTEMTIME& date) {
    if (!name) return 0;
    date.wYear = date.wMonth = date.wDay = 0;
    platform::scan(name, kFileName, &date.wYear, &date.wMonth, &date.wDay);
    return 1;
}

}  // namespace zn
