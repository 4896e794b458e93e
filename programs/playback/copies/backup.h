// Lets the user order a backup of the range that is marked on the timeline. The backup console
// makes it.
#pragma once

#include "app/panels/consoles/backup_entry.h"

namespace zn {

class BakPanel;
class PlbFrame;

class PlbBackup : public BackupEntry {
 public:
    explicit PlbBackup(PlbFrame& frame) : BackupEntry([this] { show_dialog(); }), frame_(frame) {}

    void prepare();
    // `size` is empty when the recorder refused to tell it.
    void take_size(const std::optional<PKB_BACKUP_SIZE_RSP>& size);
    // For g_uStoppedBackup: warns the user if the backup had no room. `result` is a BakResult.
    static void tell_of_stop(Param result);

    int OnTimer(TimerEvent* event) override;

 private:
    void show_dialog();

    PlbFrame& frame_;
    BakPanel* panel_ = nullptr;  // while it is open
    std::u16string drives_;  // this PC's drive letters when the dialog last looked for new drives
};

}  // namespace zn
