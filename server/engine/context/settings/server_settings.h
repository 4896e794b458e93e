// The recorder's configuration in memory. A record that was handed out never changes: saving puts a
// new one in its place. So whoever reads a record holds no lock, and doesn't wait while a new one
// is written to the disk.
//
//     const auto cameras = context.settings().Get<cfgSET_CAMERA>();
//     if (cameras->items.get(3).bEnable) ...
//
// Results are SetupResult: 0 when done.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "common/ids/version.h"
#include "config/panel_states/setup_panel_manager.h"
#include "config/record_types.h"
#include "config/setup_manager.h"

namespace zn {

class ServerSettings {
 public:
    // Loads every record from SetupManager's folder, and brings old ones up to date. A record whose
    // file cannot be read gets the default values, except for a few settings whose defaults would
    // do harm: these are also kept in the registry, and come from there.
    void LoadAll();
    // Tries to read the unreadable files again. Returns the records that it could read, which hold
    // from now on.
    std::vector<int> ReadAgain();
    std::vector<std::u16string> UnreadFiles();
    // Takes a record from its file, which the owner may have edited. When the file is missing or
    // damaged, the record stays as it was, and the result is false.
    bool TakeEdited(int type);
    // Moves the schedules when the PC has got another time zone, so that they keep their local
    // times. Returns the types of their records then, and otherwise none.
    std::vector<int> FollowTimeZone();

    // Never null.
    template <class Record>
    std::shared_ptr<const Record> Get() {
        const auto record =
            std::static_pointer_cast<const Record>(GetSetupData(kSetupTypeOf<Record>));
        return record ? record : std::make_shared<const Record>();
    }
    template <class Record>
    uint16_t Set(const Record& record) {
        return SetSetupData(kSetupTypeOf<Record>, &record);
    }
    // Has `change` work on a copy, and saves that if it differs. No other save comes between.
    template <class Record, class Change>
    uint16_t Update(Change change) {
        CsGuard guard(saving_);
        const auto old = Get<Record>();
        Record record = *old;
        change(record);
        return record == *old ? uint16_t{kSetupDone} : Set(record);
    }

    // Get and Set with the record's number. GetSetupData returns null when there is no such record.
    std::shared_ptr<const void> GetSetupData(int type);
    uint16_t SetSetupData(int type, const void* record);

    // Records as they travel to and from consoles.
    uint16_t GetSetupFileData(int type, std::vector<uint8_t>& image);
    // Saves the record only if `is_fit` accepts it. No lock is held during that call, because it
    // may ask a drive that hangs. When somebody else has saved the record meanwhile, `is_fit` is
    // called again.
    uint16_t SetSetupFileData(int type, const void* image, uint32_t length,
                              const SetupManager::IsFit& is_fit = {});
    // What the record would be after saving `image`. Null when the image is refused.
    std::shared_ptr<void> Preview(int type, const void* image, uint32_t length);
    uint16_t GetSetupPnlData(int panel_type, std::vector<uint8_t>& image);

    // Chooses the version that this recorder tells its consoles. 0 for an OEM that has none.
    int SetZnOemVer(uint32_t oem);
    const ZNVER& GetZnVer() const { return version_; }

    // Notes that the clock was just compared with the time server.
    void UpdateTimeSyncSchd();

 private:
    std::shared_ptr<void> NewRecord(int type) const;
    uint16_t Reload(int type);
    void Keep(int type, std::shared_ptr<void> record);
    std::shared_ptr<const void> FindRecord(int type) const;
    void Note(int type);
    template <class Record>
    void Recall(const char16_t* name, void (*put)(Record&, uint32_t));
    void RecallNotes();

    Cs saving_;  // held while records are loaded or saved; taken before lock_
    SetupManager manager_;
    SetupPanelManager panels_;
    std::set<int> unread_;  // records whose file could not be read

    mutable Cs lock_;  // guards records_
    std::map<int, std::shared_ptr<const void>> records_;

    ZNVER version_{};
};

}  // namespace zn
