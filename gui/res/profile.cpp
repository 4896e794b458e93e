/*
 * Reads the profile section of one file into a ResProfile, and opens the descriptor files that it
 * names for the OEM, the parameters and the languages. read_profile() hands the section to a
 * ProfileReader, where paths() collects the entries of a section, and folder() and descriptor()
 * build on it. Base, resource and language files are only listed here, not opened. An unreadable
 * descriptor leaves its fields empty; only an unreadable profile fails the call.
 */
#include "gui/res/profile.h"

#include "platform/files/path_parts.h"

namespace zn::res {
namespace {

// The first element of that name in one of the skin's own files.
std::optional<Node> read_section(const std::u16string& path, const char16_t* name) {
    const std::optional<Node> root = read_skin_file(path);
    const Node* section =
        root && same_word(root->name.c_str(), u"znres") ? root->find(name) : nullptr;
    // Returns a copy, because `section` points into `root`, which ends here.
    return section ? std::optional(*section) : std::nullopt;
}

std::u16string text_of(const Node& node, const char16_t* attribute) {
    const char16_t* const text = node.attributes[attribute];
    // A string must not be built from a null pointer, so an absent attribute becomes an empty
    // text.
    return text ? text : u"";
}

class ProfileReader {
 public:
    ProfileReader(const std::u16string& path, const Node& profile,
                  std::vector<std::u16string>& unread)
        : folder_(platform::folder_of(path)), profile_(profile), unread_(unread) {}

    ResProfile read() const {
        ResProfile profile;
        profile.image_folder = folder(u"img");
        // Has to be set before the languages are read, because their paths are built on it.
        profile.language_folder = folder(u"lng");
        profile.base_files = paths(u"res_base", u"item", u"file");
        profile.resource_files = paths(u"res_file", u"item", u"file");
        if (const auto oem = descriptor(u"oem")) {
            profile.oem = text_of(*oem, u"name");
            profile.edition = text_of(*oem, u"edition");
            // Goes backwards because inherit() adds only what is absent: of a="1" followed by
            // a="2", the later "2" is kept.
            for (auto child = oem->children.rbegin(); child != oem->children.rend(); ++child) {
                if (child->name == u"param") profile.parameters.inherit(child->attributes);
            }
        }
        if (const auto languages = descriptor(u"language")) {
            profile.primary_language = text_of(*languages, u"primary");
            for (const Node& child : languages->children) {
                const char16_t *name = child.attributes[u"name"], *file = child.attributes[u"file"];
                // An entry needs both attributes. A repeated name keeps its last file.
                if (name && file) profile.language_files[name] = profile.language_folder + file;
            }
        }
        return profile;
    }

 private:
    std::vector<std::u16string> paths(const char16_t* section, const char16_t* entry,
                                      const char16_t* attribute) const {
        std::vector<std::u16string> found;
        const Node* const parent = profile_.find(section);
        if (!parent) return found;
        for (const Node& child : parent->children) {
            const char16_t* const path = child.attributes[attribute];
            if (path && same_word(child.name.c_str(), entry)) found.push_back(folder_ + path);
        }
        return found;
    }

    std::u16string folder(const char16_t* entry) const {
        const auto found = paths(u"res_path", entry, u"path");
        // The last entry wins, and without one the profile's own folder is used. Callers append
        // file names directly, so the result ends in a backslash: path="img" gives the profile's
        // folder followed by "img\".
        return found.empty() ? folder_ : found.back() + u'\\';
    }

    std::optional<Node> descriptor(const char16_t* section) const {
        const auto found = paths(section, u"desc", u"file");
        // A section without a <desc> is no error and is not reported; only a named file that
        // cannot be read goes into `unread_`. Further <desc> entries are ignored.
        if (found.empty()) return {};
        std::optional<Node> node = read_section(found[0], section);
        if (!node) unread_.push_back(found[0]);
        return node;
    }

    const std::u16string folder_;
    const Node& profile_;
    std::vector<std::u16string>& unread_;
};

}  // namespace

std::optional<ResProfile> read_profile(const std::u16string& path,
                                       std::vector<std::u16string>& unread) {
    const std::optional<Node> profile = read_section(path, u"profile");
    if (!profile) return {};
    return ProfileReader(path, *profile, unread).read();
}

}  // namespace zn::res
