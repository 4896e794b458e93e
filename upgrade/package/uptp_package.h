// A new version in one file, a zip or tar archive: an installer, and what it installs.
#pragma once

#include <cstdint>
#include <string>

#include "upgrade/package/setup_info.h"

namespace zn {

class UptpPackage {
 public:
    // Empties the folder and unpacks the package into it. Returns 0, or 1 when that fails or the
    // file is no package; then nothing is loaded. Refuses a package that lies in that folder.
    uint32_t LoadPackage(const std::u16string& path, const std::u16string& folder);
    void InitPackage() { *this = {}; }

    bool IsLoaded() const { return !name_.empty(); }
    const std::u16string& GetOEM() const { return info_.oem; }
    const std::u16string& GetVer() const { return info_.version; }
    const std::u16string& GetDate() const { return info_.date; }
    const std::u16string& GetFileName() const { return name_; }  // without its folder
    uint32_t GetFileSize() const { return size_; }
    // Reads a part of the file. Returns how many bytes that were, or 0xFFFFFFFF when no package is
    // loaded or its file can't be opened.
    uint32_t GetBuffer(uint32_t offset, void* bytes, uint32_t size) const;

    // 0 when the package is for that OEM.
    int CmprOEM(const std::u16string& system_oem) const;
    // Below 0 when the system's version is older than the package's.
    int CmprVersion(const std::u16string& system_version) const;

 private:
    std::u16string folder_, name_;
    uint32_t size_ = 0;
    SetupInfo info_;
};

// Empties the folder and unpacks the package into it. A name that ends in ".tar" means a tar
// archive, any other a zip archive.
bool unpack_package(const std::u16string& path, const std::u16string& folder);
// Whether the OEM that a package names fits the system's. Packages for the system OEM "TQM" name
// "Tessaro".
bool oem_fits(const std::u16string& package_oem, const std::u16string& system_oem);

}  // namespace zn
