// SetupManager, through which every program loads and saves the recorder's configuration: one
// record for each SetupType, each in its own file of the repository folder.
//
// Some records hold passwords as plain text, because consoles rely on it. So only their owner may
// read folder and files, and no field of a record belongs in a log.
#pragma once

#include <map>

#include "config/setup_repository.h"
#include "config/setup_types.h"

namespace zn {

class SetupManager : public SetupRepository {
 public:
    // Sets the folder for the whole process, and makes it when it is missing. Called before
    // anything is loaded.
    static void SetRepositoryName(const char16_t* folder);
    static const char16_t* GetRepositoryName();
    // Sets another folder for this manager alone.
    void SetRepositoryInstanceName(const char16_t* folder) { set_setup_folder(folder_, folder); }
    const char16_t* GetRepositoryInstanceName() const { return folder_.c_str(); }

    int GetSchemaCount() const;
    // The path of a record's file. The text is valid until the next call.
    const char16_t* GetFileName(int type);
    const char16_t* GetFileNameFromTypeName(int type, int full);
    int GetSetupTypeFromFileName(const char16_t* name, int* size) const;  // 0 when there is none
    // Whether an image, which is a settings file that a console sends, replaces the recorder's file
    // instead of being merged into it.
    int IsOverwriteSetup(int type) const;

    // With `create`, a missing file is made with the defaults. Without it, as when a console
    // imports a folder of settings, a file that is missing, damaged or holds something else is
    // refused.
    uint16_t Load(void* record, int type, int create);
    // Takes a console's image into the file. Refuses an image that holds anything but this record,
    // and one for which `is_fit` rejects the record as it would be stored. That record can differ
    // from the one in the image, because the image may be merged into the file.
    using IsFit = std::function<bool(const void* record)>;
    uint16_t UpdateRepository(int type, const void* image, uint32_t length,
                              const IsFit& is_fit = {});

    // Some records have lists of a fixed length, for example with one item for each camera. When
    // such a list is too short, adds the missing last items with their default values. Otherwise a
    // camera would be off although nobody has switched it off.
    void AddMissingItems(void* record, int type);

    int ReplaceSetup(void* target, const void* source, int type);
    int GetSetupStructSize(const void* record, int type) const;

    // The model that a PTZ protocol script names in its first line; `name` holds 260 characters.
    static int LoadPtzInfoFromFile(const char16_t* path, char16_t* name);
    // List the codes that a recorder model offers, numbered from 0. Each code includes the bits of
    // `base`. For qualities these say what the pictures are for, such as recording; for
    // resolutions, whether video is NTSC or PAL. Always return 1.
    int CreateQualityData(int model, uint16_t base, std::map<int32_t, uint16_t>& codes);
    int CreateResolutionData(int model, uint16_t base, std::map<int32_t, uint16_t>& codes);

 private:
    std::optional<Entry> find(int type) const override;
    std::u16string file_of(int type) const override;

    std::u16string folder_;
    std::u16string file_name_;
};

}  // namespace zn
