#include "store/blockdb/core/folder_check.h"

#include <algorithm>

#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "store/blockdb/catalogue/table_check.h"
#include "store/blockdb/files/paths.h"

namespace zn {

namespace {

// Renames a file whose name is in capitals, as in a storage that was copied from a disc. Recording
// looks for names in lower case only.
void put_in_lower_case(const std::string& folder, std::string& name) {
    std::string lower = name;
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
    if (lower != name && platform::rename_to_new(folder + '/' + name, folder + '/' + lower)) {
        name = lower;
    }
}

}  // namespace

bool FolderCheck::operator()() {
    if (storage_.has_failed()) return true;
    if (!listed_.empty()) {
        auto& [list, files] = listed_.back();
        for (int i = 0; i < 100 && !files.empty(); i++, files.pop_back()) {
            check_file_length(storage_.folder(), *list, files.back());
        }
        if (files.empty()) listed_.pop_back();
        return false;
    }
    if (channels_done_ == kPartitionsPerTable) {
        storage_.has_crashed = false;
        return true;
    }
    Look(channels_done_++);
    return false;
}

void FolderCheck::Look(uint32_t channel) {
    const std::string folder = platform::find_path(channel_folder(storage_.folder(), channel));
    std::vector<std::string> names = platform::names_in(folder);
    for (std::string& name : names) {
        if (read_table_file_name(name, ".tbl") || read_table_file_name(name, ".tix")) {
            put_in_lower_case(folder, name);
        }
        // An earlier version gave this ending to files that it was about to delete.
        if (read_table_file_name(name, ".del")) platform::remove_open_file(folder + '/' + name);
    }
    auto lists = storage_.FileLists();
    std::erase_if(lists, [&](const auto& list) { return list->key().channel != channel; });
    std::vector<utime> first_times;
    for (const auto& list : lists) first_times.push_back(list->FirstTime());
    check_file_lists(storage_.folder(), channel, names, lists, {false, true});
    for (size_t i = 0; i < lists.size(); i++) {
        const utime first = first_times[i], now = lists[i]->FirstTime();
        // A list that had no recordings before this check has lost none: recording has just begun,
        // or a file that could not be read at the start can be read now.
        const bool has_less = first && (!now || now > first);
        if (storage_.has_crashed && has_less) CutTimeline(*lists[i]);
        listed_.emplace_back(lists[i], lists[i]->All());
    }
}

// Removes from the timeline the recordings whose files are gone. A recorder that was killed while
// it overwrote a file has left them there. When no file is left, this removes all that was recorded
// before the start. What is being recorded now stays, because its file may not be listed yet.
void FolderCheck::CutTimeline(const BDBFileList& list) {
    const auto [table, channel] = list.key();
    BDBTimelineSlot* const timeline = storage_.Timeline(channel);
    // Pre-alarm files are often gone, because the buffer deletes them while no event comes. Those
    // were never on the timeline: it has only what events have taken out of the buffer.
    if (!timeline || table == kPrealarmTable) return;
    {
        CsGuard guard(storage_.cut_lock);
        const utime first = list.FirstTime(), gone = first ? first : storage_.recorded_until + 1;
        timeline->CutTable(table, gone);
        if (table != kAudioTable) timeline->CutAudioOf(table, gone);
    }
    storage_.SaveTimeline(channel);
}

}  // namespace zn
