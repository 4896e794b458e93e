#include "install/setup/data/cabinet.h"

#include <mspack.h>
#include <sys/stat.h>

#include <memory>

namespace zn {

bool UnpackCabinet(const std::string& cabinet, const std::string& file, uint32_t file_size) {
    const auto close = [](mscab_decompressor* reader) { mspack_destroy_cab_decompressor(reader); };
    const std::unique_ptr<mscab_decompressor, decltype(close)> reader(
        mspack_create_cab_decompressor(nullptr), close);
    if (!reader) return false;
    mscabd_cabinet* const opened = reader->open(reader.get(), cabinet.c_str());
    if (!opened) return false;
    bool runs = false, done = opened->files;
    for (mscabd_file* inner = opened->files; inner && done; inner = inner->next) {
        done = reader->extract(reader.get(), inner, file.c_str()) == MSPACK_ERR_OK;
        runs = inner->attribs & MSCAB_ATTRIB_EXEC;
    }
    reader->close(reader.get(), opened);
    struct stat unpacked;
    return done && stat(file.c_str(), &unpacked) == 0 && unpacked.st_size == file_size &&
           chmod(file.c_str(), runs ? 0700 : 0600) == 0;
}

}  // namespace zn
