// Read and write attributes of an XML file by the type of their value. A missing one is read as 0
// or "".
#pragma once

#include <string>

#include "common/xml/key_path.h"

namespace zn {

#define ZN_XML_VALUE(name, Type)                                                          \
    inline int set_value(XmlHandle file, const char16_t* path, const char16_t* attribute, \
                         const Type& value) {                                             \
        return xml_set_##name(file, path, attribute, &value, 1);                          \
    }                                                                                     \
    inline int get_value(XmlHandle file, const char16_t* path, const char16_t* attribute, \
                         Type& value) {                                                   \
        return xml_get_##name(file, path, attribute, &value, 1, Type{});                  \
    }
ZN_XML_VALUE(tstring, std::u16string)
ZN_XML_VALUE(int32, int32_t)
ZN_XML_VALUE(uint32, uint32_t)
ZN_XML_VALUE(int64, int64_t)
ZN_XML_VALUE(uint64, uint64_t)
#undef ZN_XML_VALUE

}  // namespace zn
