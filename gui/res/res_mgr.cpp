/*
 * Loads a skin and finds its elements by type and id. Load() reads the profile, and load_files()
 * then takes the base files, the resource files and the file of the chosen language. add_tables()
 * completes each table from its bases and builds it into elements that `tables` owns. make_index()
 * enters plain pointers to them in `index`, which find() searches. Because the index points into
 * the tables, it has to be rebuilt after every change to them, as Load() and ChangeResLang() do.
 */
#include "gui/res/res_mgr.h"

#include <map>

#include "common/registry/registry.h"
#include "common/text/value_text.h"
#include "gui/res/elements/builder.h"
#include "gui/res/inheritance.h"
#include "gui/res/profile.h"
#include "gui/res/vocabulary.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

// The chosen language is kept in the registry, because all users of the machine share the skin's
// folder, and may not be allowed to write into it.
constexpr char16_t kChoiceKey[] = u"Software\\Zorvane\\Skin";
constexpr char16_t kChoiceName[] = u"Language";

using Key = std::pair<ResType, const char16_t*>;  // the text belongs to the element

// Orders by type first and then by id without regard to case, so find() accepts an id in any case,
// and elements of different types can share an id.
struct IgnoringCase {
    bool operator()(const Key& a, const Key& b) const {
        return a.first != b.first ? a.first < b.first : str_cmpnc(a.second, b.second) < 0;
    }
};

}  // namespace

class ResMgr::ResMgrImpl {
 public:
    std::optional<res::Node> read(const std::u16string& path) {
        std::optional<res::Node> root = res::read_skin_file(path);
        if (!root) unread.push_back(path);
        return root;
    }

    // A table replaces an earlier one of the same kind and id.
    void add_tables(res::Node root) {
        const ResBuilder builder{profile.image_folder, profile.language_folder};
        for (res::Node& table : root.children) {
            const auto type = static_cast<ResType>(GetTableId(table.name.c_str()));
            // Skips children whose name is no known table and tables without an id, which could
            // not be told apart.
            if (!type || !table.attributes[u"id"]) continue;
            // Must come before the build, which consumes the node and so has to see the inherited
            // attributes and children.
            bases.resolve(root.name, table);
            std::unique_ptr<ResWrap>& place = tables[{type, table.attributes[u"id"]}];
            // Ends the old table before the new one is built, so the two do not exist side by
            // side. Until make_index() runs, the index still points to the old elements.
            place.reset();
            place = builder.build_table(std::move(table));
        }
        for (std::u16string& name : bases.take_unknown()) unknown_bases.push_back(std::move(name));
    }

    void load_files() {
        // Base files come first, because tables look up their bases as they are added. The
        // language file comes last, so its tables replace those of the same kind and id from the
        // resource files.
        for (const std::u16string& path : profile.base_files) {
            if (auto root = read(path)) bases.add(path, std::move(*root));
        }
        for (const std::u16string& path : profile.resource_files) {
            if (auto root = read(path)) add_tables(std::move(*root));
        }
        char16_t chosen[260] = {};
        get_reg_str(HKEY_CURRENT_USER, kChoiceKey, kChoiceName, chosen);
        // A stored language that this skin does not have falls back to the primary one. So does an
        // empty choice, because no language has an empty name.
        language = profile.language_files.contains(chosen) ? chosen : profile.primary_language;
        if (const auto file = profile.language_files.find(language);
            file != profile.language_files.end()) {
            if (auto root = read(file->second)) add_tables(std::move(*root));
        }
    }

    // The first of equal ids stays in the index, so the order here is the order of the search.
    void make_index() {
        index.clear();
        for (const auto& [key, table] : tables) {
            const auto* texts = res_cast<ResStrTbl>(table.get());
            // String tables of other languages, or without a language, stay in `tables` but cannot
            // be found by id.
            if (texts && !(texts->GetLang() && texts->GetLang() == language)) continue;
            enter(*table);
            for (const auto& element : table->children()) {
                const auto* panel = res_cast<ResPanel>(element.get());
                panel ? enter_panel(*panel, kEveryDepth) : enter(*element);
            }
        }
        // A second pass, so that everything entered from the tables takes precedence over equal
        // ids in frames.
        for (const auto& [key, table] : tables) {
            if (key.first != kResFrmTbl) continue;
            for (const auto& frame : table->children()) {
                for (const ResPanel* panel : res_cast<ResFrame>(frame.get())->GetChildPanelList())
                    enter_panel(*panel, 1);
            }
        }
    }

    std::u16string loaded_path, language;
    res::ResProfile profile;
    res::Bases bases;
    // This key respects case, unlike the index. Tables "MAIN" and "Main" of one type are both
    // kept, but the index holds only "MAIN", which sorts first.
    std::map<std::pair<ResType, std::u16string>, std::unique_ptr<ResWrap>> tables;
    std::map<Key, const ResWrap*, IgnoringCase> index;
    std::vector<std::u16string> unread, unknown_bases;

 private:
    static constexpr int kEveryDepth = INT32_MAX;

    void enter(const ResWrap& element) {
        // emplace() leaves an existing entry alone, which is what makes the first of equal ids
        // win.
        if (element.GetId()) index.emplace(Key{element.GetResType(), element.GetId()}, &element);
    }

    // Leaves out the panels that lie in a panel without an id, but enters their controls.
    void enter_panel(const ResPanel& panel, int control_depth, bool hidden = false) {
        if (!hidden) enter(panel);
        if (control_depth > 0) {
            for (const ResControl* control : panel.GetChildCtrlList()) enter(*control);
        }
        // `hidden` passes down: if A has no id, B inside A and C inside B are both left out, even
        // when they have ids.
        for (const ResPanel* inner : panel.GetChildPanelList())
            enter_panel(*inner, control_depth - 1, hidden || !panel.GetId());
    }
};

ResMgr::ResMgr() : impl_(new ResMgrImpl) { ResBuilder::add_table_names(); }
ResMgr::~ResMgr() = default;

int ResMgr::Load(const char16_t* profile_path) {
    if (!profile_path) return 0;
    const std::u16string path = platform::full_path(profile_path);
    // Loading the current profile again succeeds without reading any file, so changes on disk are
    // not picked up.
    if (!path.empty() && res::same_word(path.c_str(), impl_->loaded_path.c_str())) return 1;
    impl_->unread.clear();
    std::optional<res::ResProfile> profile = res::read_profile(path, impl_->unread);
    // Fails before anything of the loaded skin is replaced, so that one stays in use; only the
    // list of unread files is new.
    if (!profile) {
        impl_->unread.push_back(path);
        return 0;
    }
    impl_->loaded_path = path;
    impl_->profile = std::move(*profile);
    impl_->load_files();
    impl_->make_index();
    // Also reached when resource or language files could not be read; unread_files() tells which.
    return 1;
}

const std::vector<std::u16string>& ResMgr::unread_files() const { return impl_->unread; }
const std::vector<std::u16string>& ResMgr::unknown_bases() const { return impl_->unknown_bases; }

int ResMgr::ChangeResLang(const char16_t* language) {
    if (!language || language == impl_->language) return 0;
    const auto file = impl_->profile.language_files.find(language);
    if (file == impl_->profile.language_files.end()) return 0;
    impl_->unread.clear();
    // Reads the new file before the old tables go, so a failure keeps the current language
    // complete.
    std::optional<res::Node> root = impl_->read(file->second);
    if (!root) return 0;
    // Has to be set before make_index(), which picks the string tables by it.
    impl_->language = file->first;
    set_reg_str(HKEY_CURRENT_USER, kChoiceKey, kChoiceName, file->first.c_str());
    // Removes all string and font tables, including those from resource files, and ends their
    // elements. Pointers that callers got to these must not be used afterwards.
    std::erase_if(impl_->tables, [](const auto& table) {
        return table.first.first == kResStrTbl || table.first.first == kResFontTbl;
    });
    impl_->add_tables(std::move(*root));
    impl_->make_index();
    return 1;
}

const char16_t* ResMgr::GetCurLang() const {
    return impl_->language.empty() ? nullptr : impl_->language.c_str();
}

int ResMgr::GetLangCount() const { return impl_->profile.language_files.size(); }

const char16_t* ResMgr::GetLangName(int index) const {
    if (index < 0 || index >= GetLangCount()) return nullptr;
    // The index follows the sorted order of the names, not the order in the file: with "en" listed
    // before "de", index 0 is "de".
    return std::next(impl_->profile.language_files.begin(), index)->first.c_str();
}

// Gives an empty text, not null, when the skin names none; GetCurLang() gives null instead.
const char16_t* ResMgr::GetOem() const { return impl_->profile.oem.c_str(); }
const char16_t* ResMgr::GetEdition() const { return impl_->profile.edition.c_str(); }

int ResMgr::GetOemEdition(std::u16string& oem, std::u16string& edition) const {
    oem = impl_->profile.oem;
    edition = impl_->profile.edition;
    return 1;
}

const char16_t* ResMgr::GetParam(const char16_t* name) const {
    return name ? impl_->profile.parameters[name] : nullptr;
}

const ResWrap* ResMgr::find(ResType type, const char16_t* id) const {
    const auto found = id ? impl_->index.find({type, id}) : impl_->index.end();
    return found == impl_->index.end() ? nullptr : found->second;
}

// Also contains the string tables that the index leaves out. The pointers last until a load or a
// change of language replaces or removes their tables.
ResList<ResWrap> ResMgr::tables() const {
    ResList<ResWrap> all;
    for (const auto& [key, table] : impl_->tables) all.push_back(table.get());
    return all;
}

}  // namespace zn
