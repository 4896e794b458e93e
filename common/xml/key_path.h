// Settings in XML files: typed lists of values in attributes of elements that a key path names,
// such as "proj\znset\camset\info#3". ProfileXml (profile.h) is the comfortable way in.
//
// The parts of a path are separated by '.', '/' or '\'. Each is a name pattern and stands for the
// first element of that name below the one before, at any depth. "info#3" stands for the fourth
// "info": the first one is number 0, and its later siblings of that name are 1, 2 and 3.
//
// Several threads may use a document; their calls run one after the other. The number of a handle
// is never given again, so the handle of a closed document can't name another one.
#pragma once

#include <string>

#include "common/text/zn_string.h"
#include "common/types.h"

namespace zn {

class XmlDocument;

using XmlHandle = int64_t;  // 0: none

enum XmlResult {
    kXmlDone = 0,
    kXmlNoDocument = 1,
    // A setter returns this, too, when it has added a new attribute. That is no error.
    kXmlNoElement = 4,
    kXmlNoAttribute = 5,
    kXmlNotWritten = 6,
};

// With `create`, makes a missing file with nothing but the XML declaration. Returns 0 when the file
// can't be read, is empty or has elements nested too deep. A damaged file opens with what is left
// of it, and is kept as "<path>.bad".
XmlHandle xml_open(const char16_t* path, int create);
XmlHandle xml_open_mem(const char16_t* text, unsigned bytes);
int xml_close(XmlHandle document);  // without saving
// Returns kXmlDone, kXmlNoDocument, or kXmlNotWritten: then the file has not changed. A document
// from memory can't be written, nor a damaged file of which no copy can be kept.
int xml_save(XmlHandle document);
int xml_saveas(XmlHandle document, const char16_t* path);  // 1 when it was written, else 0
// The bytes of the file that saving would make; empty for a document that is not open.
std::u16string xml_save_mem(XmlHandle document);
// Valid while the document is open.
const char16_t* xml_get_path(XmlHandle document);
XmlDocument* xml_get_parser(XmlHandle document);

int xml_is_exist(XmlHandle document, const char16_t* path, const char16_t* name);
int xml_get_child_cnt(XmlHandle document, const char16_t* path);  // of every kind
// Direct children of exactly this name.
int xml_get_child_cnt(XmlHandle document, const char16_t* path, const char16_t* name);
void xml_remove_child(XmlHandle document, const char16_t* path, int index);  // all when below 0
// With `with_root`, removes the root element. Without it, empties the last top-level node. Usually
// that is the root element, too. But when a comment stands behind the root element, nothing is
// removed.
void xml_empty(XmlHandle document, int with_root);
void xml_remove_atrb(XmlHandle document, const char16_t* path, const char16_t* name);
// Valid until the value changes. "" for a missing attribute; null for a missing element, and for an
// attribute that was written without a value.
const char16_t* xml_get_value(XmlHandle document, const char16_t* path, const char16_t* name);

// For each type a getter and a setter of `count` values in one attribute.
//
// A getter returns kXmlDone when the attribute is there. Values that its text does not give take
// the default. When the element or the attribute is missing, the getter returns kXmlNoElement or
// kXmlNoAttribute, and all values take the default. With the handle 0, it returns kXmlNoDocument
// and leaves the values as they were.
//
// A setter makes the elements that are missing: "item#2" makes three.
#define ZN_XML_VALUES(name, Type)                                                           \
    int xml_get_##name(XmlHandle document, const char16_t* path, const char16_t* attribute, \
                       Type* values, int count, Type otherwise);                            \
    int xml_set_##name(XmlHandle document, const char16_t* path, const char16_t* attribute, \
                       const Type* values, int count);
ZN_XML_VALUES(bool, int)
ZN_XML_VALUES(int8, int8_t)
ZN_XML_VALUES(uint8, uint8_t)
ZN_XML_VALUES(int16, int16_t)
ZN_XML_VALUES(uint16, uint16_t)
ZN_XML_VALUES(int, int)
ZN_XML_VALUES(uint, unsigned)
ZN_XML_VALUES(int32, int32_t)
ZN_XML_VALUES(uint32, uint32_t)
ZN_XML_VALUES(int64, int64_t)
ZN_XML_VALUES(uint64, uint64_t)
ZN_XML_VALUES(float, float)
ZN_XML_VALUES(znstring, ZnStringW)
ZN_XML_VALUES(tstring, std::u16string)
ZN_XML_VALUES(rect, RECT)
ZN_XML_VALUES(size, SIZE)
ZN_XML_VALUES(point, POINT)
ZN_XML_VALUES(color, COLORREF)
#undef ZN_XML_VALUES

// Gives new copies, which the caller frees with delete[].
int xml_get_string(XmlHandle document, const char16_t* path, const char16_t* attribute,
                   char16_t** values, int count, const char16_t* otherwise);

}  // namespace zn
