// ProfileXml, the settings object of all programs: one XML file, or a document in memory, read and
// written as typed lists of values. Paths, results and defaults work as in key_path.h.
#pragma once

#include "common/xml/key_path.h"

namespace zn {

class ProfileXml {
 public:
    ProfileXml() = default;
    virtual ~ProfileXml() { Close(); }
    ProfileXml(const ProfileXml&) = delete;
    ProfileXml& operator=(const ProfileXml&) = delete;

    // 0 when open, 1 when it cannot be read, 7 without a path. With `create` a missing file is
    // made.
    int Open(const char16_t* path, int create);
    int OpenFromMem(const char16_t* text, unsigned bytes);
    const char16_t* GetPath() const;  // "" for a document from memory
    void Close();                     // changes that were not saved are lost
    int Save();                       // 0 when it was written: see xml_save
    // 1: removes the root element; 0: only what is in it.
    void Empty(int with_root);

    int IsExist(const char16_t* path, const char16_t* name) const;
    int GetChildCnt(const char16_t* path) const;
    int GetChildCnt(const char16_t* path, const char16_t* name) const;
    void RemoveChild(const char16_t* path, unsigned index);  // -1: all of them
    void RemoveAtrb(const char16_t* path, const char16_t* name);

    // GetInt(path, attribute, values, count, otherwise), SetInt(path, attribute, values, count).
    // A fifth argument of a setter has no effect.
#define ZN_PROFILE_VALUES(Name, name, Type)                                                       \
    int Get##Name(const char16_t* path, const char16_t* attribute, Type* values, int count,       \
                  Type otherwise) const {                                                         \
        return xml_get_##name(document_, path, attribute, values, count, otherwise);              \
    }                                                                                             \
    int Set##Name(const char16_t* path, const char16_t* attribute, const Type* values, int count, \
                  int = 0) {                                                                      \
        return xml_set_##name(document_, path, attribute, values, count);                         \
    }
    ZN_PROFILE_VALUES(Bool, bool, int)
    ZN_PROFILE_VALUES(Int8, int8, int8_t)
    ZN_PROFILE_VALUES(Uint8, uint8, uint8_t)
    ZN_PROFILE_VALUES(Int16, int16, int16_t)
    ZN_PROFILE_VALUES(Uint16, uint16, uint16_t)
    ZN_PROFILE_VALUES(Int, int, int)
    ZN_PROFILE_VALUES(Uint, uint, unsigned)
    ZN_PROFILE_VALUES(Int32, int32, int32_t)
    ZN_PROFILE_VALUES(Uint32, uint32, uint32_t)
    ZN_PROFILE_VALUES(Int64, int64, int64_t)
    ZN_PROFILE_VALUES(Uint64, uint64, uint64_t)
    ZN_PROFILE_VALUES(Float, float, float)
    ZN_PROFILE_VALUES(String, znstring, ZnStringW)
    ZN_PROFILE_VALUES(Rect, rect, RECT)
    ZN_PROFILE_VALUES(Size, size, SIZE)
    ZN_PROFILE_VALUES(Point, point, POINT)
#undef ZN_PROFILE_VALUES
    // `otherwise` may be nullptr, which means an empty text.
    int GetString(const char16_t* path, const char16_t* attribute, std::u16string* values,
                  int count, const ZnStringW& otherwise) const {
        return xml_get_tstring(document_, path, attribute, values, count, otherwise.str());
    }
    int SetString(const char16_t* path, const char16_t* attribute, const std::u16string* values,
                  int count, int = 0) {
        return xml_set_tstring(document_, path, attribute, values, count);
    }

 private:
    // Close() doesn't set this to 0: with the handle of a closed document, getters give the
    // defaults, but with 0 they would leave the caller's values as they are.
    XmlHandle document_ = 0;
};

// Another name of ProfileXml, which only programs outside the suite use.
using Profile = ProfileXml;

}  // namespace zn
