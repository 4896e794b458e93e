// SetupPanelManager: a record for each panel of the setup console, with the states of the panel's
// controls and a few limits (see records.h). All records are in one file. The table in the source
// file says which type number stands for which panel.
#pragma once

#include "config/setup_repository.h"

namespace zn {

class SetupPanelManager : public SetupRepository {
 public:
    // Sets the folder of this class. The recorder sets the same one as for SetupManager. Consoles
    // need none, because they get these records from the recorder.
    static void SetRepositoryName(const char16_t* folder);

    // A panel that the file lacks is added with its defaults, whatever the last argument says.
    uint16_t Load(void* record, int type, int = 0) { return load(record, type); }

 private:
    std::optional<Entry> find(int type) const override;
    std::u16string file_of(int type) const override;
};

}  // namespace zn
