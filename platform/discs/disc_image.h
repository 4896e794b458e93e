// The file system of a new session, with the files of the earlier sessions. ISO 9660 with long
// names for this system and for others, readable by everybody. Only the code of this folder uses
// it.
#pragma once

#include "platform/discs/held_recorder.h"

namespace platform {

class DiscImage {
 public:
    DiscImage(const HeldRecorder& recorder, const std::string& label);
    ~DiscImage();
    DiscImage(const DiscImage&) = delete;
    DiscImage& operator=(const DiscImage&) = delete;

    // Adds the files and folders that lie in `folder`. When the disc already has something of the
    // same name, the new file or folder gets date and time added to its name.
    //
    // The exception is a folder without sub-folders: its files are added to the disc's folder of
    // that name. A folder with sub-folders may be a backup's database, and if two databases were
    // merged, only the first would be found.
    //
    // Returns false when anything is left out, or when `folder` is empty.
    bool add(const std::string& folder);

    // The session's blocks, for the caller to free; null on failure. For a disc that can be
    // overwritten, `head` gets what goes to its first blocks.
    burn_source* open_source(DiscHead& head);

 private:
    bool import_last_session();

    const HeldRecorder& recorder_;
    IsoImage* image_ = nullptr;
    const std::string label_;
};

}  // namespace platform
