/*
 * Gives access to XML documents by number: opening parses a file or a text and enters it in a
 * registry, and later calls find it there by its handle. Such a call first makes a HeldDocument,
 * which keeps the document alive and locked until the call returns, and then looks up the element
 * that the path names. Typed getters and setters share two functions that convert between
 * attribute text and arrays of values. Setters change only the tree in memory; the file changes
 * when the document is saved. A damaged file must have its copy before it is overwritten.
 */
#include "common/xml/key_path.h"

#include <map>
#include <memory>
#include <mutex>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/sync/cs.h"
#include "common/text/value_text.h"
#include "common/xml/open_document.h"
#include "common/xml/text/file_text.h"

namespace zn {
namespace {

// The declaration counts as markup, so a file that was just made from this does not open as
// damaged.
constexpr std::u16string_view kEmptyFile = u"\uFEFF<?xml version=\"1.0\" encoding=\"UNICODE\"?>";

// `lock` guards the map and the counter, not the documents, which have locks of their own. The
// pointers are shared so that a call still at work on a document keeps it alive when another
// thread closes it.
struct Registry {
    Cs lock;
    std::map<XmlHandle, std::shared_ptr<OpenDocument>> open;
    XmlHandle last = 0;
};

// Never destroyed: a static object of another library may close its document after us.
Registry& registry() {
    static Registry& all = *new Registry;
    return all;
}

// Enters a parsed document and returns its handle, or 0 when parsing gave none.
XmlHandle add(std::u16string path, std::unique_ptr<XmlDocument> document, bool damaged) {
    if (!document) return 0;
    auto opened = std::make_shared<OpenDocument>();
    opened->path = std::move(path);
    opened->document = std::move(document);
    opened->needs_copy = damaged;
    // Needs `path` and `needs_copy` to be set. It runs before the registry is locked, so copying a
    // file does not hold up other threads. A failure is not reported here: `needs_copy` stays set,
    // and xml_save() tries again.
    opened->keep_damaged_file();
    Registry& all = registry();
    const CsGuard guard(all.lock);
    // Counts up before use, so the first handle is 1 and 0 stays free to mean none.
    all.open[++all.last] = std::move(opened);
    return all.last;
}

}  // namespace

// Tells whether the file has exactly this text. It asks for one byte more than the text has, to
// notice a longer file: for 10 characters it asks for 21 bytes, and only a file of 20 bytes gives
// 20. The spare character in `found` makes room for that byte.
static bool holds(const std::u16string& path, const std::u16string& text) {
    FileIO file;
    std::u16string found(text.size() + 1, 0);
    const size_t size = text.size() * sizeof(char16_t);
    return file.Open(path.c_str(), kFileRead | kFileShareRead) &&
           file.Read(found.data(), size + 1) == size && found.starts_with(text);
}

// Does not look at `needs_copy`. Whoever writes to the document's own path must call
// keep_damaged_file() first.
bool OpenDocument::write(const std::u16string& file) const {
    const std::u16string text = document->to_text();
    // Leaves a file that has this text already: the recorder saves at each start, mostly without a
    // change, and a busy disk takes many seconds to write.
    if (holds(file, text)) return true;
    return fs_replace_file(file.c_str(), text.data(), text.size() * sizeof(char16_t));
}

// Returns true when the file may be overwritten: no copy was needed, the file is gone, or the copy
// has just been made. Success clears the flag, so a later save does not copy the file that an
// earlier save wrote.
bool OpenDocument::keep_damaged_file() {
    needs_copy = needs_copy && fs_is_exist(path.c_str()) &&
                 !fs_cpy_file(path.c_str(), (path + u".bad").c_str());
    return !needs_copy;
}

// Stays empty for an unknown handle. The registry is unlocked again before the wait for the
// document's own lock; otherwise a slow save of one document would block calls for all the others.
HeldDocument::HeldDocument(XmlHandle handle) {
    {
        Registry& all = registry();
        const CsGuard guard(all.lock);
        const auto found = all.open.find(handle);
        if (found == all.open.end()) return;
        // From here on this share keeps the document alive, even if xml_close() takes it out of
        // the registry during the wait below.
        open_ = found->second;
    }
    lock_ = std::unique_lock(open_->lock);
}

XmlHandle xml_open(const char16_t* path, int create) {
    if (!path) return 0;
    // The result is not needed: if the file could not be made, opening it below fails and gives 0.
    if (create && !fs_is_exist(path)) {
        fs_create_file(path, kEmptyFile.data(), kEmptyFile.size() * sizeof(char16_t));
    }
    FileIO file;
    if (!file.Open(path, kFileRead | kFileShareRead)) return 0;
    std::string bytes(file.GetFileSize32(), 0);
    if (file.Read(bytes.data(), bytes.size()) != bytes.size()) return 0;
    const std::u16string text = xml_file_text(bytes);
    if (text.empty()) return 0;
    auto document = XmlDocument::parse(text);
    // A damaged file is copied aside before somebody saves what is left of it, because saving would
    // destroy the rest. A file without any markup was no settings file and counts as damaged,
    // unless it holds nothing but the byte-order mark.
    const bool has_markup = document && document->root.first_child;
    // A file with only "hello" parses into an empty tree and is longer than one character, so it
    // counts as damaged. One with the byte-order mark alone has size 1 and does not.
    const bool damaged = document && (!document->complete || (!has_markup && text.size() > 1));
    return add(path, std::move(document), damaged);
}

// `bytes` is a size in bytes, and an odd last byte is ignored: 9 bytes give 4 characters. The path
// stays empty, which is how xml_save() knows that there is no file to write.
XmlHandle xml_open_mem(const char16_t* text, unsigned bytes) {
    return text ? add({}, XmlDocument::parse({text, bytes / sizeof(char16_t)}), false) : 0;
}

int xml_close(XmlHandle document) {
    std::shared_ptr<OpenDocument> closed;  // freed after the unlock, as it is declared first
    Registry& all = registry();
    const CsGuard guard(all.lock);
    const auto found = all.open.find(document);
    if (found == all.open.end()) return 0;
    // Takes the pointer out before the entry goes, so that erasing does not free the tree under
    // the registry lock.
    closed = std::move(found->second);
    all.open.erase(found);
    return 1;
}

int xml_save(XmlHandle document) {
    const HeldDocument held(document);
    if (!held) return kXmlNoDocument;
    const bool written =
        !held->path.empty() && held->keep_damaged_file() && held->write(held->path);
    return written ? kXmlDone : kXmlNotWritten;
}

int xml_saveas(XmlHandle document, const char16_t* path) {
    const HeldDocument held(document);
    // Writing to another path leaves a damaged original untouched, so only the document's own path
    // needs the copy first. The document keeps its old path, and a later xml_save() still writes
    // there.
    return held && path && (path != held->path || held->keep_damaged_file()) && held->write(path);
}

std::u16string xml_save_mem(XmlHandle document) {
    const HeldDocument held(document);
    return held ? held->document->to_text() : std::u16string();
}

const char16_t* xml_get_path(XmlHandle document) {
    const HeldDocument held(document);
    return held ? held->path.c_str() : nullptr;
}

// The lock ends with this call. While the caller uses the tree, it must itself make sure that no
// other thread changes it.
XmlDocument* xml_get_parser(XmlHandle document) {
    const HeldDocument held(document);
    return held ? held->document.get() : nullptr;
}

// Returns 0, which is kXmlDone, when the thing exists. Without a name, the element alone is asked
// for.
int xml_is_exist(XmlHandle document, const char16_t* path, const char16_t* name) {
    const HeldDocument held(document);
    if (!held) return kXmlNoDocument;
    XmlTreeNode* element = held.element(path);
    if (!element) return kXmlNoElement;
    return !name || element->find_attribute({name}) ? kXmlDone : kXmlNoAttribute;
}

int xml_get_child_cnt(XmlHandle document, const char16_t* path) {
    const HeldDocument held(document);
    const XmlTreeNode* element = held.element(path);
    return element ? element->child_count : 0;
}

int xml_get_child_cnt(XmlHandle document, const char16_t* path, const char16_t* name) {
    const HeldDocument held(document);
    const XmlTreeNode* element = held.element(path);
    return element && name ? element->count_children(name) : 0;
}

// The index counts children of every kind, comments and texts included, and one past the end does
// nothing. Removing a child moves the later ones down by one, so a loop that removes several
// should run from the back.
void xml_remove_child(XmlHandle document, const char16_t* path, int index) {
    const HeldDocument held(document);
    XmlTreeNode* element = held.element(path);
    if (!element) return;
    if (index < 0) {
        element->remove_children();
    } else if (XmlTreeNode* child = element->child_at(index)) {
        element->remove_child(child);
    }
}

void xml_empty(XmlHandle document, int with_root) {
    const HeldDocument held(document);
    if (!held) return;
    XmlTreeNode& top = held->document->root;
    if (!with_root) {
        if (top.last_child) top.last_child->remove_children();
        return;
    }
    // Takes away only the first top-level element. The declaration, comments and any further
    // elements stay.
    if (XmlTreeNode* element = held->document->first_element()) top.remove_child(element);
}

void xml_remove_atrb(XmlHandle document, const char16_t* path, const char16_t* name) {
    const HeldDocument held(document);
    XmlTreeNode* element = held.element(path);
    if (!element || !name) return;
    const XmlTreeAttr* found = element->find_attribute({name});
    // The distance from the first attribute is the index: 2 for the third. The later attributes
    // move down by swapping their text pointers, so what xml_get_value() gave for them stays
    // valid.
    if (found)
        element->attributes.erase(element->attributes.begin() + (found - &element->attributes[0]));
}

const char16_t* xml_get_value(XmlHandle document, const char16_t* path, const char16_t* name) {
    const HeldDocument held(document);
    XmlTreeNode* element = held.element(path);
    if (!element) return nullptr;
    const XmlTreeAttr* found = name ? element->find_attribute({name}) : nullptr;
    return found ? found->value.c_str() : u"";
}

// `convert` is one of the list readers of value_text.h. For a null text, it gives each value the
// default.
template <class Value, class Default, class Convert>
static int get_values(XmlHandle document, const char16_t* path, const char16_t* name, Value* values,
                      int count, const Default& otherwise, Convert convert) {
    // Only the handle 0 leaves the values alone. Other calls go on to `convert`, which fills in
    // the default when nothing was found.
    if (!document) return kXmlNoDocument;
    const HeldDocument held(document);
    XmlTreeNode* element = held.element(path);
    const XmlTreeAttr* found = element && name ? element->find_attribute({name}) : nullptr;
    // Runs while the document is still held, because the text belongs to the tree and another
    // thread could replace it.
    convert(found ? found->value.c_str() : nullptr, values, count, otherwise);
    return found ? kXmlDone : element ? kXmlNoAttribute : kXmlNoElement;
}

static int set_values(XmlHandle document, const char16_t* path, const char16_t* name, int type,
                      const void* values, int count) {
    const HeldDocument held(document);
    // A null name is turned away before the path is followed, so that it does not leave new, empty
    // elements behind.
    XmlTreeNode* element = name ? held.element(path, true) : nullptr;
    if (!element) return kXmlNoDocument;
    std::u16string text;
    Data2Str(type, text, values, count);
    // Removes the blank that Data2Str puts after the last boolean. Only the values that schema.cpp
    // writes keep this blank.
    if (type == kValueBool && !text.empty()) text.pop_back();
    return element->set_attribute(name, text) ? kXmlDone : kXmlNoElement;
}

// Reads through int8_t, which has the same eight bits.
static int Str2Uint8(const char16_t* text, uint8_t* values, int count, uint8_t otherwise) {
    return Str2Int8(text, reinterpret_cast<int8_t*>(values), count, otherwise);
}

// The header has undefined its own macro of this name, so this one can take two more arguments.
// `type` must fit `Type`: set_values() gets a bare void pointer, and the compiler would not notice
// a wrong pair.
#define ZN_XML_VALUES(name, Type, type, convert)                                            \
    int xml_get_##name(XmlHandle document, const char16_t* path, const char16_t* attribute, \
                       Type* values, int count, Type otherwise) {                           \
        return get_values(document, path, attribute, values, count, otherwise, convert);    \
    }                                                                                       \
    int xml_set_##name(XmlHandle document, const char16_t* path, const char16_t* attribute, \
                       const Type* values, int count) {                                     \
        return set_values(document, path, attribute, type, values, count);                  \
    }
ZN_XML_VALUES(bool, int, kValueBool, Str2Bool)
ZN_XML_VALUES(int8, int8_t, kValueInt8, Str2Int8)
ZN_XML_VALUES(uint8, uint8_t, kValueUint8, Str2Uint8)
ZN_XML_VALUES(int16, int16_t, kValueInt16, Str2Int16)
ZN_XML_VALUES(uint16, uint16_t, kValueUint16, Str2Uint16)
ZN_XML_VALUES(int, int, kValueInt, Str2Int)
ZN_XML_VALUES(uint, unsigned, kValueUint, Str2Uint)
ZN_XML_VALUES(int32, int32_t, kValueInt32, Str2Int32)
ZN_XML_VALUES(uint32, uint32_t, kValueUint32, Str2Uint32)
ZN_XML_VALUES(int64, int64_t, kValueInt64, Str2Int64)
ZN_XML_VALUES(uint64, uint64_t, kValueUint64, Str2Uint64)
ZN_XML_VALUES(float, float, kValueFloat, Str2Float)
ZN_XML_VALUES(tstring, std::u16string, kValueString, Str2TStr)
ZN_XML_VALUES(znstring, ZnStringW, kValueZnString, Str2ZnStr)
ZN_XML_VALUES(rect, RECT, kValueRect, Str2Rect)
ZN_XML_VALUES(point, POINT, kValuePoint, Str2Point)
ZN_XML_VALUES(size, SIZE, kValueSize, Str2Size)
ZN_XML_VALUES(color, COLORREF, kValueColor, Str2Color)

int xml_get_string(XmlHandle document, const char16_t* path, const char16_t* attribute,
                   char16_t** values, int count, const char16_t* otherwise) {
    // Stands outside the macro because the values are char16_t* but the default is a const
    // char16_t*, and because there is no setter to go with it.
    return get_values(document, path, attribute, values, count, otherwise, Str2Str);
}

}  // namespace zn
