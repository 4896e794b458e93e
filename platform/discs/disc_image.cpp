#include "platform/discs/disc_image.h"

#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>

#include "platform/files/entries.h"

namespace platform {
namespace {

IsoDataSource* disc_reader(burn_drive* drive) {
    auto* reader = static_cast<IsoDataSource*>(calloc(1, sizeof(IsoDataSource)));
    reader->refcount = 1;
    reader->data = drive;
    reader->open = reader->close = [](IsoDataSource*) { return 1; };
    reader->free_data = [](IsoDataSource*) {};
    reader->read_block = [](IsoDataSource* self, uint32_t block, uint8_t* bytes) {
        off_t read = 0;
        const int result = burn_read_data(static_cast<burn_drive*>(self->data), block * kDiscBlock,
                                          reinterpret_cast<char*>(bytes), kDiscBlock, &read, 0);
        return result > 0 ? 1 : static_cast<int>(ISO_DATA_SOURCE_FAILURE);
    };
    return reader;
}

// "report.txt" becomes "report_Sat_Dec_26_14_32_53_2026.txt". A folder's name has no extension: a
// backup's folder may be called "2026.12.26 14.32.53".
std::string with_date(const std::string& name, bool folder) {
    constexpr size_t kLongestExtension = 4;
    const size_t dot = folder ? name.npos : name.rfind('.');
    const size_t cut =
        dot != name.npos && name.size() - dot <= kLongestExtension ? dot : name.size();
    const time_t now = time(nullptr);
    char text[32];
    std::string date = ctime_r(&now, text);
    date.pop_back();
    std::ranges::replace_if(date, [](char c) { return c == ' ' || c == ':'; }, '_');
    return name.substr(0, cut) + '_' + date + name.substr(cut);
}

bool add_folder(IsoImage* image, IsoDir* parent, const std::string& folder);

bool has_folders(const std::string& folder) {
    return std::ranges::any_of(names_in(folder), [&](const std::string& name) {
        return is_real_folder(folder + '/' + name);
    });
}

bool add_entry(IsoImage* image, IsoDir* parent, const std::string& path, std::string name) {
    struct stat info;
    if (lstat(path.c_str(), &info) != 0 || access(path.c_str(), R_OK) != 0) return false;
    const bool folder = S_ISDIR(info.st_mode);
    if (!folder && !S_ISREG(info.st_mode)) return false;
    const bool merges = folder && !has_folders(path);
    IsoNode* node = nullptr;
    while (iso_dir_get_node(parent, name.c_str(), &node) == 1 &&
           !(merges && iso_node_get_type(node) == LIBISO_DIR)) {
        name = with_date(name, folder);
        node = nullptr;
    }
    if (!node && iso_tree_add_new_node(image, parent, name.c_str(), path.c_str(), &node) < 0) {
        return false;
    }
    iso_node_set_permissions(node, info.st_mode & S_IXUSR ? 0555 : 0444);
    return !folder || add_folder(image, reinterpret_cast<IsoDir*>(node), path);
}

bool add_folder(IsoImage* image, IsoDir* parent, const std::string& folder) {
    return std::ranges::all_of(names_in(folder), [&](const std::string& name) {
        return add_entry(image, parent, folder + '/' + name, name);
    });
}

}  // namespace

DiscImage::DiscImage(const HeldRecorder& recorder, const std::string& label)
    : recorder_(recorder), label_(label) {
    iso_image_new(label.c_str(), &image_);
}

DiscImage::~DiscImage() {
    if (image_) iso_image_unref(image_);
}

bool DiscImage::import_last_session() {
    IsoReadOpts* how;
    if (iso_read_opts_new(&how, 0) < 0) return false;
    iso_read_opts_set_start_block(how, recorder_.last_session());
    IsoDataSource* const reader = disc_reader(recorder_.drive());
    IsoReadImageFeatures* features = nullptr;  // not needed, but libisofs 1.5.6 crashes without it
    const bool read = iso_image_import(image_, reader, how, &features) > 0;
    iso_read_image_features_destroy(features);
    iso_data_source_unref(reader);
    iso_read_opts_free(how);
    return read;
}

bool DiscImage::add(const std::string& folder) {
    if (!image_ || !is_real_folder(folder) || names_in(folder).empty()) return false;
    if (!recorder_.disc().blank && !import_last_session()) return false;
    iso_image_set_volume_id(image_, label_.c_str());
    iso_image_set_application_id(image_, "Zorvane");
    return add_folder(image_, iso_image_get_root(image_), folder);
}

burn_source* DiscImage::open_source(DiscHead& head) {
    constexpr int kWithRockRidge = 1, kLargeFiles = 3, kOwnedByRoot = 1;
    IsoWriteOpts* how;
    if (iso_write_opts_new(&how, kWithRockRidge) < 0) return nullptr;
    iso_write_opts_set_iso_level(how, kLargeFiles);
    iso_write_opts_set_relaxed_vol_atts(how, 1);  // keeps the label as it is
    iso_write_opts_set_joliet(how, 1);
    iso_write_opts_set_joliet_long_names(how, 1);
    iso_write_opts_set_joliet_longer_paths(how, 1);
    iso_write_opts_set_allow_deep_paths(how, 1);
    iso_write_opts_set_allow_longer_paths(how, 1);
    iso_write_opts_set_replace_mode(how, 0, 0, kOwnedByRoot, kOwnedByRoot);
    iso_write_opts_set_appendable(how, !recorder_.disc().blank);
    iso_write_opts_set_ms_block(how, recorder_.next_session());
    // Drives read ahead, and fail on the last blocks of a CD unless more follow.
    constexpr uint32_t kPaddingBlocks = 150;
    if (recorder_.is_cd()) iso_write_opts_set_tail_blocks(how, kPaddingBlocks);
    if (recorder_.is_overwritable()) {
        iso_write_opts_set_overwrite_buf(how, reinterpret_cast<uint8_t*>(head.data()));
    }
    ::burn_source* source = nullptr;
    if (iso_image_create_burn_source(image_, how, &source) < 0) source = nullptr;
    iso_write_opts_free(how);
    return reinterpret_cast<burn_source*>(source);
}

}  // namespace platform
