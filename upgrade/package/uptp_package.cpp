#include "upgrade/package/uptp_package.h"

#include "common/archives/archive.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/ids/version_text.h"
#include "common/text/zn_string.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

int compare_nocase(const std::u16string& a, const std::u16string& b) {
    return ZnStringW(a).compare_nocase(b);
}

}  // namespace

uint32_t UptpPackage::LoadPackage(const std::u16string& path, const std::u16string& folder) {
    InitPackage();
    const std::u16string package = platform::full_path(path);
    const std::string file = platform::find_path(package);
    const std::string target = platform::find_path(folder);
    if (file.empty() || target.empty() || file.starts_with(target + '/')) return 1;
    FileIO opened;
    if (!opened.Open(package.c_str(), kFileRead | kFileShareRead)) return 1;
    const int64_t size = opened.GetFileSize64();
    opened.Close();
    if (size > UINT32_MAX || !unpack_package(package, folder)) return 1;
    info_ = read_setup_info(folder);
    if (info_.good_lines < kSetupInfoLines) {
        InitPackage();
        return 1;
    }
    folder_ = platform::folder_of(package);
    name_ = platform::name_of(package);
    size_ = size;
    return 0;
}

uint32_t UptpPackage::GetBuffer(uint32_t offset, void* bytes, uint32_t size) const {
    FileIO file;
    if (!IsLoaded() || !file.Open((folder_ + name_).c_str(), kFileRead | kFileShareRead))
        return UINT32_MAX;
    return file.ReadAt(offset, bytes, size);
}

int UptpPackage::CmprOEM(const std::u16string& system_oem) const {
    return oem_fits(info_.oem, system_oem) ? 0 : 1;
}

int UptpPackage::CmprVersion(const std::u16string& system_version) const {
    return compare_versions(system_version, info_.version);
}

bool unpack_package(const std::u16string& package, const std::u16string& folder) {
    if (fs_is_exist(folder.c_str()) && !fs_del_dir(folder.c_str(), 1, 0)) return false;
    TarComprs tar;
    ZipComprs zip;
    const size_t dot = package.rfind(u'.');
    const bool is_tar = dot != package.npos && compare_nocase(package.substr(dot), u".tar") == 0;
    Compressor& archive = is_tar ? static_cast<Compressor&>(tar) : zip;
    return archive.Decompress(package.c_str(), folder.c_str()) == kArchiveDone;
}

bool oem_fits(const std::u16string& package_oem, const std::u16string& system_oem) {
    const bool tqm = compare_nocase(system_oem, u"TQM") == 0;
    return compare_nocase(package_oem, tqm ? u"Tessaro" : system_oem) == 0;
}

}  // namespace zn
