#include "common/xml/profile.h"

namespace zn {

int ProfileXml::Open(const char16_t* path, int create) {
    if (!path || !*path) return 7;
    Close();
    document_ = xml_open(path, create);
    return document_ ? 0 : 1;
}

int ProfileXml::OpenFromMem(const char16_t* text, unsigned bytes) {
    if (!text) return 7;
    Close();
    document_ = xml_open_mem(text, bytes);
    return document_ ? 0 : 1;
}

const char16_t* ProfileXml::GetPath() const { return xml_get_path(document_); }

void ProfileXml::Close() { xml_close(document_); }

int ProfileXml::Save() { return xml_save(document_); }

void ProfileXml::Empty(int with_root) { xml_empty(document_, with_root); }

int ProfileXml::IsExist(const char16_t* path, const char16_t* name) const {
    return xml_is_exist(document_, path, name);
}

int ProfileXml::GetChildCnt(const char16_t* path) const {
    return xml_get_child_cnt(document_, path);
}

int ProfileXml::GetChildCnt(const char16_t* path, const char16_t* name) const {
    return xml_get_child_cnt(document_, path, name);
}

void ProfileXml::RemoveChild(const char16_t* path, unsigned index) {
    xml_remove_child(document_, path, static_cast<int>(index));
}

void ProfileXml::RemoveAtrb(const char16_t* path, const char16_t* name) {
    xml_remove_atrb(document_, path, name);
}

}  // namespace zn
