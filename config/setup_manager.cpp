#include "config/setup_manager.h"

#include "common/files/fs.h"
#include "common/text/value_text.h"
#include "config/ptz_scripts.h"
#include "config/types/setup_table.h"

namespace zn {

static std::u16string& repository() {
    static std::u16string folder;
    return folder;
}

void SetupManager::SetRepositoryName(const char16_t* folder) {
    set_setup_folder(repository(), folder);
}

const char16_t* SetupManager::GetRepositoryName() { return repository().c_str(); }

std::optional<SetupRepository::Entry> SetupManager::find(int type) const {
    const SetupRow* row = find_setup_row(type);
    if (!row) return std::nullopt;
    const std::u16string element = std::u16string(u"proj\\znset\\") + row->element;
    return Entry{{.element = element,
                  .record = row->record(),
                  .in_place = (row->flags & kInPlace) != 0,
                  .shared = false,
                  .needed = *row->needed ? element + u'\\' + row->needed : element,
                  .at_least = row->at_least},
                 type ? row->set_defaults : nullptr};
}

std::u16string SetupManager::file_of(int type) const {
    return (folder_.empty() ? repository() : folder_) + u'\\' + find_setup_row(type)->file;
}

int SetupManager::GetSchemaCount() const { return count_setup_rows(); }

const char16_t* SetupManager::GetFileName(int type) {
    if (!IsValidType(type)) return nullptr;
    file_name_ = file_of(type);
    return file_name_.c_str();
}

const char16_t* SetupManager::GetFileNameFromTypeName(int type, int full) {
    const SetupRow* row = find_setup_row(type);
    return !row ? nullptr : full ? GetFileName(type) : row->file;
}

int SetupManager::GetSetupTypeFromFileName(const char16_t* name, int* size) const {
    for (int type = 0; const SetupRow* row = find_setup_row(type); ++type) {
        if (str_cmpnc(name, row->file) != 0) continue;
        if (size) *size = row->record().size;
        return type;
    }
    return 0;
}

int SetupManager::IsOverwriteSetup(int type) const {
    const SetupRow* row = find_setup_row(type);
    return row && row->flags & kReplaced;
}

uint16_t SetupManager::Load(void* record, int type, int create) {
    const auto entry = find(type);
    if (entry && !create) {
        const std::u16string path = file_of(type);
        if (!fs_is_exist(path.c_str())) return kSetupMissing;
        const auto file = read_setup_file(path);
        if (!file || !is_whole_setup(entry->form, *file)) return kSetupFailed;
    }
    return load(record, type);
}

uint16_t SetupManager::UpdateRepository(int type, const void* image, uint32_t length,
                                        const IsFit& is_fit) {
    const auto entry = find(type);
    if (!entry || !type || !image) return refuse(type);
    const CsGuard guard(lock_);
    const auto is_fit_file = [&](std::string_view file) {
        if (!is_fit) return true;
        void* record = new char[GetTypeSize(type)]();
        read_setup_image(entry->form, record, file);
        const bool fits = is_fit(record);
        RemSetupData(record, type);
        return fits;
    };
    return take_setup_image(file_of(type), entry->form, {static_cast<const char*>(image), length},
                            IsOverwriteSetup(type), is_fit_file);
}

void SetupManager::AddMissingItems(void* record, int type) {
    const SetupRow* row = find_setup_row(type);
    if (!row || !(row->flags & kFixed)) return;
    void* whole = new char[GetTypeSize(type)]();
    row->set_defaults(whole);
    setup_complete(row->record(), record, whole);
    RemSetupData(whole, type);
}

int SetupManager::ReplaceSetup(void* target, const void* source, int type) {
    const SetupRow* row = type ? find_setup_row(type) : nullptr;
    if (!row) return 0;
    if (target != source) row->assign(target, source);
    return 1;
}

int SetupManager::GetSetupStructSize(const void* record, int type) const {
    const SetupRow* row = type ? find_setup_row(type) : nullptr;
    return row && record ? setup_size(row->record(), record) : 0;
}

int SetupManager::LoadPtzInfoFromFile(const char16_t* path, char16_t* name) {
    const auto model = read_ptz_model(path);
    if (model) str_left(model->c_str(), name, 259);
    return model.has_value();
}

// ---- What a recorder model offers

// A quality code has the step in bits 0 to 3, the family of recorders in bits 8 to 11, and the kind
// in bits 12 to 15.
static bool is_quality(uint16_t code) {
    const int step = code & 0xF, family = code >> 8 & 0xF, kind = code >> 12;
    return step >= 1 && step <= 5 && family >= 1 && family <= 5 && kind;
}

int SetupManager::CreateQualityData(int model, uint16_t base, std::map<int32_t, uint16_t>& codes) {
    struct Offer {
        int model, family, steps;
    };
    static constexpr Offer kOffers[] = {{0x1000, 3, 4}, {0x1001, 4, 4}, {0x1002, 5, 4}};
    Offer offer = {model, 1, 5};
    for (const Offer& known : kOffers) {
        if (known.model == model) offer = known;
    }
    codes.clear();
    for (int step = 1; step <= offer.steps; ++step) {
        const uint16_t code = base | offer.family << 8 | step;
        if (is_quality(code)) codes[codes.size()] = code;
    }
    return 1;
}

int SetupManager::CreateResolutionData(int, uint16_t base, std::map<int32_t, uint16_t>& codes) {
    codes = {{0, base | 0x1012}, {1, base | 0x1013}, {2, base | 0x1014}};
    return 1;
}

}  // namespace zn
