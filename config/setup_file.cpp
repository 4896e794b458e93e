#include "config/setup_file.h"

#include <cerrno>
#include <map>
#include <set>
#include <vector>

#include "common/diagnostics/debug_output.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/xml/document.h"
#include "common/xml/text/file_text.h"

namespace zn {
namespace {

constexpr char16_t kKeptAside[] = u".bad";
// The largest file, and the largest image (the XML text of a record that a console sends), in
// bytes. No record that an owner could type in is longer.
constexpr size_t kLargest = 4 << 20;
constexpr int kDeepest = 16;  // levels down to which an image is merged; no record is as deep

// An XML document: a new one, or one parsed from the bytes of a file or image.
class Document {
 public:
    Document() {
        constexpr std::u16string_view kNew = u"<?xml version=\"1.0\" encoding=\"UNICODE\"?>";
        handle_ = xml_open_mem(kNew.data(), kNew.size() * sizeof(char16_t));
    }
    explicit Document(std::string_view bytes) {
        const std::u16string text = xml_file_text(bytes);
        handle_ = xml_open_mem(text.data(), text.size() * sizeof(char16_t));
    }
    ~Document() { xml_close(handle_); }
    Document(const Document&) = delete;
    Document& operator=(const Document&) = delete;

    XmlHandle handle() const { return handle_; }
    XmlTreeNode& root() const { return xml_get_parser(handle_)->root; }
    // Whether the document has content, and nothing of it is cut off.
    bool sound() const {
        XmlDocument* parsed = xml_get_parser(handle_);
        return parsed && parsed->complete && parsed->first_element();
    }
    bool has_markup() const {
        XmlDocument* parsed = xml_get_parser(handle_);
        return parsed && parsed->root.first_child;
    }
    std::string bytes() const {
        const std::u16string text = xml_save_mem(handle_);
        return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
    }

 private:
    XmlHandle handle_;
};

SetupResult write_file(const std::u16string& path, std::string_view bytes) {
    return fs_replace_file(path.c_str(), bytes.data(), bytes.size()) ? kSetupDone : kSetupFailed;
}

// The bytes of the file: an empty text when the file is missing, nothing when it cannot be read at
// the moment.
std::optional<std::string> read_old(const std::u16string& path) {
    auto bytes = read_setup_file(path);
    if (!bytes && errno == ENOENT) bytes.emplace();
    return bytes;
}

// Puts `bytes` in the place of a damaged file, whose content is kept aside.
SetupResult write_over_damaged(const std::u16string& path, const std::string& old,
                               std::string_view bytes) {
    if (!old.empty()) {
        if (write_file(path + kKeptAside, old) != kSetupDone) return kSetupFailed;
        ZnTrace(u"%s was damaged and is kept as %s%s\r\n", path, path, kKeptAside);
    }
    return write_file(path, bytes);
}

void put(const SetupForm& form, const void* data, const Document& document) {
    const auto schema = setup_schema(form.record, form.element);
    schema->SetDocument(document.handle());
    if (form.in_place) {
        schema->SetStruct(0, data);
    } else {
        schema->SetStruct(data, 1);
    }
}

// Removes the items of a list beyond the most that it can have. True when there were none.
bool drop_surplus(XmlTreeNode& element, const SetupRecord& record) {
    bool fits = true;
    for (const SetupField& field : record.fields) {
        if (!field.items) continue;
        int count = 0;
        for (XmlTreeNode *child = element.first_child, *next; child; child = next) {
            next = child->next;
            if (child->kind != XmlKind::kElement || child->name.view() != field.attribute.name)
                continue;
            if (++count > field.attribute.count) {
                element.remove_child(child);
                fits = false;
            } else {
                fits &= drop_surplus(*child, field.items());
            }
        }
    }
    return fits;
}

void get(const SetupForm& form, void* data, const Document& document) {
    if (XmlTreeNode* const element = document.root().follow(form.element, false))
        drop_surplus(*element, form.record);
    const auto schema = setup_schema(form.record, form.element);
    schema->SetDocument(document.handle());
    setup_release(form.record, data);
    if (schema->GetNodeItemCount() > 0) schema->GetStruct(0, data);
}

// Counts two bytes for each character of the record's texts. Only texts can make a record too
// large, because get() has shortened its lists.
bool is_too_large(const SetupForm& form, const void* data) {
    return setup_size(form.record, data) * sizeof(char16_t) > kLargest;
}

int count_elements(const Document& document, const std::u16string& key_path) {
    const size_t last = key_path.rfind('\\');
    return xml_get_child_cnt(document.handle(), key_path.substr(0, last).c_str(),
                             key_path.substr(last + 1).c_str());
}

bool holds_enough(const SetupForm& form, const Document& document) {
    return form.at_least ? count_elements(document, form.needed) >= form.at_least
                         : document.has_markup();
}

// The element `name` in `parent`; null unless it is the only element there.
XmlTreeNode* only_element(XmlTreeNode& parent, std::u16string_view name) {
    XmlTreeNode* found = nullptr;
    for (XmlTreeNode* child = parent.first_child; child; child = child->next) {
        if (child->kind != XmlKind::kElement) continue;
        if (found || child->name.view() != name) return nullptr;
        found = child;
    }
    return found;
}

// The record's element, whose key path is given; null when the document holds anything else.
XmlTreeNode* only_record(const std::u16string& element, const Document& document) {
    if (!document.sound()) return nullptr;
    XmlTreeNode* node = &document.root();
    for (size_t start = 0; node && start < element.size();) {
        const size_t end = std::min(element.find('\\', start), element.size());
        node = only_element(*node, std::u16string_view(element).substr(start, end - start));
        start = end + 1;
    }
    return node;
}

// Walks each side only once and looks names up in a map, because an image may hold as many
// different names as fit into a packet.
void merge_attributes(XmlTreeNode& into, const XmlTreeNode& from) {
    std::map<std::u16string_view, size_t> places;
    for (size_t i = 0; i < into.attributes.size(); ++i) {
        places.emplace(into.attributes[i].name.view(), i);
    }
    for (const XmlTreeAttr& attribute : from.attributes) {
        if (!attribute.value.c_str()) continue;
        const auto [place, is_new] = places.emplace(attribute.name.view(), into.attributes.size());
        if (is_new) into.attributes.push_back({XmlText(attribute.name.view()), {}});
        into.attributes[place->second].value = XmlText(attribute.value.view());
    }
}

// False when elements of one name do not all stand together, as in A A B A. merge() counts from the
// first A again after the B, so it would merge the last A over the first: a later camera over an
// earlier one.
bool has_each_name_in_one_run(const XmlTreeNode& parent, int level) {
    if (level == kDeepest) return true;
    std::set<std::u16string_view> names;
    std::u16string_view name;
    for (const XmlTreeNode* child = parent.first_child; child; child = child->next) {
        if (child->kind != XmlKind::kElement) continue;
        if (child->name.view() != name && !names.insert(child->name.view()).second) return false;
        name = child->name.view();
        if (!has_each_name_in_one_run(*child, level + 1)) return false;
    }
    return true;
}

// Merges elements of the same name by their position: the first into the first, the second into the
// second.
void merge(XmlTreeNode& into, const XmlTreeNode& from, int level) {
    merge_attributes(into, from);
    if (level == kDeepest) return;
    std::map<std::u16string_view, std::vector<XmlTreeNode*>> places;
    for (XmlTreeNode* child = into.first_child; child; child = child->next) {
        if (child->kind == XmlKind::kElement) places[child->name.view()].push_back(child);
    }
    std::u16string_view name;
    size_t index = 0;
    for (const XmlTreeNode* child = from.first_child; child; child = child->next) {
        if (child->kind != XmlKind::kElement) continue;
        index = child->name.view() == name ? index + 1 : 0;
        name = child->name.view();
        std::vector<XmlTreeNode*>& row = places[name];
        if (index == row.size()) row.push_back(into.append_element(name));
        merge(*row[index], *child, level + 1);
    }
}

// The file with nothing but the record; "" when that is still too large.
std::string record_alone(const SetupForm& form, const Document& document) {
    std::vector<char> record(form.record.size);
    get(form, record.data(), document);
    const std::string bytes =
        is_too_large(form, record.data()) ? "" : make_setup_image(form, record.data());
    setup_release(form.record, record.data());
    return bytes;
}

}  // namespace

std::optional<std::string> read_setup_file(const std::u16string& path) {
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileShareRead)) return std::nullopt;
    std::string bytes(file.GetFileSize32(), 0);
    if (file.Read(bytes.data(), bytes.size()) == bytes.size()) return bytes;
    errno = EIO;
    return std::nullopt;
}

bool is_whole_setup(const SetupForm& form, std::string_view file) {
    const Document document(file);
    return document.sound() && count_elements(document, form.element) > 0;
}

SetupResult load_setup(const std::u16string& path, const SetupForm& form, void* data,
                       void (*set_defaults)(void*)) {
    const auto old = read_old(path);
    const Document stored(old.value_or(""));
    bool has_record = holds_enough(form, stored);
    if (has_record && (form.shared || stored.sound())) {
        get(form, data, stored);
        if (!is_too_large(form, data)) return kSetupDone;
        has_record = false;
    }
    setup_release(form.record, data);
    set_defaults(data);
    const Document made(make_setup_image(form, data));
    // Keeps the values that a cut-off file still has, and takes the missing ones from the defaults.
    // Zeros in their place would switch cameras off and keep events out of the log.
    if (has_record) merge(made.root(), stored.root(), 0);
    // Reads the record back, so that it is what the next load will give: with the kept values, and
    // with "" for missing texts.
    get(form, data, made);
    if (!old) return kSetupFailed;
    // Ignores failed writes, because a full disk must not keep the recorder from starting: the
    // record is there, and the file may wait.
    if (form.shared && stored.sound()) {
        save_setup(path, form, data);
    } else if (const std::string bytes = made.bytes(); bytes != *old) {
        write_over_damaged(path, *old, bytes);
    }
    return kSetupDone;
}

SetupResult save_setup(const std::u16string& path, const SetupForm& form, const void* data) {
    const auto old = read_old(path);
    if (!old) return kSetupFailed;
    const Document stored(*old);
    if (!stored.sound()) {
        return write_over_damaged(path, *old, make_setup_image(form, data));
    }
    put(form, data, stored);
    return write_file(path, stored.bytes());
}

std::string make_setup_image(const SetupForm& form, const void* data) {
    const Document document;
    put(form, data, document);
    return document.bytes();
}

void read_setup_image(const SetupForm& form, void* data, std::string_view image) {
    get(form, data, Document(image));
}

SetupResult take_setup_image(const std::u16string& path, const SetupForm& form,
                             std::string_view image, bool replace,
                             const std::function<bool(std::string_view)>& is_fit) {
    if (image.size() > kLargest) return kSetupFailed;
    const Document sent(image);
    XmlTreeNode* const record = only_record(form.element, sent);
    if (!record || !drop_surplus(*record, form.record)) return kSetupFailed;
    const auto old = read_old(path);
    if (!old) return kSetupFailed;  // the file is unreadable: nobody knows what would be lost
    if (!replace && !has_each_name_in_one_run(sent.root(), 0)) return kSetupFailed;
    const Document stored(*old);
    const bool merges = !replace && stored.sound();
    if (merges) merge(stored.root(), sent.root(), 0);
    std::string file = merges ? stored.bytes() : std::string(image);
    // Images may have brought names that no record has, and so have made the file grow.
    if (file.size() > kLargest) file = record_alone(form, stored);
    if (file.empty() || !is_fit(file)) return kSetupFailed;
    return merges || replace ? write_file(path, file) : write_over_damaged(path, *old, file);
}

}  // namespace zn
