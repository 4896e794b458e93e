#include "store/blockdb/files/table/table_file_reader.h"

#include <algorithm>

#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/files/table/table_file_writer.h"
#include "store/blockdb/files/table/table_index.h"
#include "store/blockdb/results.h"

namespace zn {

uint32_t BDBTableFileReader::Open(const std::u16string& path, const TableFileDesc& desc) {
    path_ = path;
    if (!file_.Open((path + u".tbl").c_str(), kFileRead | kShareAll)) return kStoreCannotOpen;
    TableFileHeader header;
    if (uint32_t result = read_table_header(file_, &header)) {
        file_.Close();
        return result;
    }
    Renew(desc);
    StandAt(0);
    return kStoreOk;
}

void BDBTableFileReader::Renew(const TableFileDesc& desc) {
    desc_ = desc;
    end_ = file_.GetFileSize64() - kRecordsStart;
    BDBIndexFile index;
    entries_.clear();
    if (index.Open(path_, false) == kStoreOk) index.Load(&entries_);
    while (!entries_.empty() && NumberOf(entries_.back()) > desc.last_number) entries_.pop_back();
}

bool BDBTableFileReader::HeadAt(int64_t offset, RecordHead* head) {
    return read_record_head(file_, offset, end_, head) == RecordAt::kThere &&
           head->number <= desc_.last_number && head->time <= desc_.last_time;
}

bool BDBTableFileReader::EntryHolds(const IndexEntry& entry, RecordHead* head) {
    return HeadAt(entry.offset, head) && head->time == entry.time;
}

bool BDBTableFileReader::NextAt(int64_t* offset, RecordHead* head) {
    if (*offset == 0) seen_ = {.time = desc_.first_time - 1};
    if (!HeadAt(*offset, head)) {
        auto entry = std::partition_point(entries_.begin(), entries_.end(),
                                          [&](const IndexEntry& e) { return e.offset <= *offset; });
        while (entry != entries_.end() && !EntryHolds(*entry, head)) ++entry;
        const bool found = entry != entries_.end();
        if (seen_.number < desc_.last_number)
            unread_.add({seen_.time + 1, found ? head->time - 1 : desc_.last_time});
        if (!found) return false;
        *offset = entry->offset;
    }
    seen_ = *head;
    return true;
}

int64_t BDBTableFileReader::NumberOf(const IndexEntry& entry) const {
    return desc_.first_number + (&entry == entries_.data() ? 0 : entry.number);
}

template <class Reached>
int64_t BDBTableFileReader::Walk(int64_t offset, Reached reached) {
    RecordHead head;
    while (NextAt(&offset, &head) && !reached(offset, head)) offset += head.length();
    return offset;
}

template <class IsBefore, class Reached>
void BDBTableFileReader::Seek(IsBefore is_before, Reached reached) {
    auto entry = std::partition_point(entries_.begin(), entries_.end(), is_before);
    // An entry may be damaged, so it counts only when its record agrees.
    RecordHead head;
    while (entry != entries_.begin() && !(EntryHolds(entry[-1], &head) && !reached(head))) --entry;
    const int64_t start = entry == entries_.begin() ? 0 : entry[-1].offset;
    StandAt(Walk(start, [&](int64_t, const RecordHead& record) { return reached(record); }));
}

void BDBTableFileReader::SeekForward(utime time) {
    time = std::max(time, utime{desc_.first_time});
    Seek([&](const IndexEntry& e) { return e.time < time; },
         [&](const RecordHead& head) { return head.time >= time; });
}

void BDBTableFileReader::SeekBackward(utime time) {
    Seek([&](const IndexEntry& e) { return e.time <= time; },
         [&](const RecordHead& head) { return head.time > time; });
}

bool BDBTableFileReader::SeekNumber(int64_t number) {
    Seek([&](const IndexEntry& e) { return NumberOf(e) < number; },
         [&](const RecordHead& head) { return head.number >= number; });
    RecordHead head;
    return HeadAt(after_, &head) && head.number == number;
}

bool BDBTableFileReader::StepForward() {
    auto entry = std::partition_point(entries_.begin(), entries_.end(),
                                      [&](const IndexEntry& e) { return e.offset < after_; });
    RecordHead head;
    while (entry != entries_.end() && !EntryHolds(*entry, &head)) ++entry;
    if (entry == entries_.end()) return false;
    StandAt(entry->offset);
    return true;
}

bool BDBTableFileReader::StepBackward() {
    auto entry = std::partition_point(entries_.begin(), entries_.end(),
                                      [&](const IndexEntry& e) { return e.offset < before_; });
    RecordHead head;
    while (entry != entries_.begin() && !EntryHolds(entry[-1], &head)) --entry;
    if (entry == entries_.begin() || entry[-1].time < desc_.first_time) return false;
    StandAt(entry[-1].offset);
    return true;
}

uint32_t BDBTableFileReader::Read(int64_t offset, const RecordHead& head, BDBRecordBuffer& record) {
    before_ = offset;
    after_ = offset + head.length();
    seen_ = head;
    bytes_.resize(head.length());
    if (file_.ReadAt(kRecordsStart + offset, bytes_.data(), head.length()) != head.length() ||
        !record.Take(bytes_.data(), head.length())) {
        unread_.add({head.time, head.time});
        return kStoreShortRead;
    }
    return kStoreOk;
}

uint32_t BDBTableFileReader::ReadForward(BDBRecordBuffer& record) {
    RecordHead head;
    int64_t offset = after_;
    return NextAt(&offset, &head) ? Read(offset, head, record) : kStoreAtEnd;
}

int64_t BDBTableFileReader::Previous(int64_t offset) {
    RecordHead head, previous;
    if (HeadAt(offset, &head) && HeadAt(head.previous, &previous) &&
        head.previous + previous.length() == offset) {
        return head.previous;
    }
    // No link leads back from the end of the last record, nor across records that the disk has
    // lost. So walk forward from an earlier index entry.
    auto entry = std::partition_point(entries_.begin(), entries_.end(),
                                      [&](const IndexEntry& e) { return e.offset < offset; });
    for (int64_t last = -1;; --entry) {
        const int64_t start = entry == entries_.begin() ? 0 : entry[-1].offset;
        Walk(start, [&](int64_t at, const RecordHead&) {
            if (at < offset) last = at;
            return at >= offset;
        });
        if (last >= 0 || entry == entries_.begin()) return last;
    }
}

uint32_t BDBTableFileReader::ReadBackward(BDBRecordBuffer& record) {
    int64_t offset = Previous(before_);
    RecordHead head;
    if (!HeadAt(offset, &head) || head.time < desc_.first_time) return kStoreAtStart;
    return Read(offset, head, record);
}

int64_t BDBTableFileReader::Measure(utime from, utime to, uint32_t* count) {
    RecordHead first, last;
    SeekForward(from);
    const int64_t start = after_;
    SeekBackward(to);
    const int64_t end = before_;
    *count = 0;
    if (end <= start || !HeadAt(start, &first) || !HeadAt(Previous(end), &last)) return 0;
    *count = static_cast<uint32_t>(last.number - first.number + 1);
    return end - start;
}

std::vector<BDBTableFileReader::Run> BDBTableFileReader::Runs(utime from, utime gap) {
    std::vector<Run> runs;
    SeekForward(from);
    Walk(after_, [&](int64_t, const RecordHead& head) {
        const bool goes_on = !runs.empty() && head.time <= runs.back().end + gap;
        if (!goes_on) runs.push_back({head.time, head.time});
        runs.back().end = std::max(runs.back().end, utime{head.time});
        return false;
    });
    return runs;
}

}  // namespace zn
