// Puts the last minutes of the selected camera on the backup console's list, for a folder of this
// PC that the user chooses.
#pragma once

#include "app/panels/consoles/backup_entry.h"

namespace zn {

class WchFrame;

class InstantBackup {
 public:
    explicit InstantBackup(WchFrame& frame) : frame_(frame), entry_([this] { go_on(); }) {}

    void begin();
    void take_drives(const ipkey& recorder, const PKB_DEV_INFO_RSP& drives) {
        entry_.take_drives(recorder, drives);
    }
    void take_size(uint64_t bytes);
    void give_up();

    void show_console() { entry_.show_console(); }

 private:
    void go_on();

    WchFrame& frame_;
    BackupEntry entry_;
};

}  // namespace zn
