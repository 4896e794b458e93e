// The drives of the PC on which the recorder could record, and which of them hold a part of the
// store.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "media/records/drive_allocation.h"
#include "platform/disks/drives.h"

namespace zn {

class ServerLog;

// The drives for recordings, and C:, sorted by letter. Drives that hold our store are `in_use`.
// With `answers`, drives for which it returns false are left out, except C:.
std::vector<DB_ALLOC_ITEM> scan_drives(const std::function<bool(char16_t letter)>& answers = {});

// The entry of a drive that held a part of the store, and is not there now.
DB_ALLOC_ITEM absent_drive(uint32_t letter, int64_t allotted);
bool is_present(const DB_ALLOC_ITEM& drive);

// Sorts a list by letters, and gives each item its number, the count and the store's folder.
void number_drives(std::vector<DB_ALLOC_ITEM>& drives);

// Whether recording can go on there. On a disk that the system has mounted read-only, as after a
// power cut, recordings can only be played.
bool takes_recordings(const DB_ALLOC_ITEM& drive);

// Why the recorder cannot begin to record on a drive, as a sentence; empty when it can.
std::u16string why_unusable(const DB_ALLOC_ITEM& drive);
// Tells what to do where another user's files keep the recorder from recording in a folder.
void tell_foreign_files(const std::u16string& storage, ServerLog& log);

std::u16string storage_path(const DB_ALLOC_ITEM& drive);  // "D:\ZNB"

}  // namespace zn
