#include "tests/skin/references.h"

#include <algorithm>
#include <functional>

#include "common/files/fs.h"
#include "gui/engine/drawings/caches.h"
#include "gui/res/profile.h"
#include "gui/res/vocabulary.h"
#include "platform/text/utf.h"

namespace zntest {
namespace {

using namespace zn;
using platform::to_utf8;
using Text = std::u16string;

// In any element, the value of such an attribute is the id of an element of the type beside it.
constexpr std::pair<std::u16string_view, ResType> kReferences[] = {
    {u"font", kResFont},           {u"def_font", kResFont},        {u"tooltip_font", kResFont},
    {u"fontset", kResFontSet},     {u"brd_drid", kResDrawing},     {u"scrl_drid", kResDrawing},
    {u"capbar_drid", kResDrawing}, {u"tooltip_drid", kResDrawing}, {u"capbar", kResCapbar},
    {u"menu", kResMenu},           {u"accel", kResAccel},          {u"panel", kResPanel}};

// What can be painted, by the prefix of its name.
constexpr std::pair<std::u16string_view, ResType> kPaints[] = {{u"IDDR_", kResDrawing},
                                                               {u"IDL_", kResColor},
                                                               {u"IDG_", kResGradation},
                                                               {u"IDT_", kResPattern},
                                                               {u"IDB_", kResImage}};

// Of several elements of such a type with the same id, only the first is ever found.
constexpr ResType kUnique[] = {kResString, kResDrawing, kResImage, kResImgList, kResColor,
                               kResFont,   kResFontSet, kResFrame, kResCapbar,  kResMenu};

// The loaders skip elements of these types that have no id.
constexpr ResType kNamed[] = {kResControl,    kResPanel,    kResDockSplit, kResDock,
                              kResSplit,      kResInner,    kResRszGroup,  kResCtrlGroup,
                              kResTabOrder,   kResGroupBox, kResPolygon,   kResChildDrawing,
                              kResDrawingItem};

template <size_t N>
bool is_among(ResType type, const ResType (&types)[N]) {
    return std::find(types, types + N, type) != types + N;
}

void walk(const ResWrap& element, const std::string& above,
          const std::function<void(const ResWrap&, const std::string& place)>& visit) {
    const std::string place = above + "/" + (element.GetId() ? to_utf8(element.GetId()) : "?");
    visit(element, place);
    for (const auto& child : element.children()) walk(*child, place, visit);
}

// Each function returns what is wrong, or null.
class Checker {
 public:
    explicit Checker(const ResMgr& skin) : skin_(skin), ids_(ids_of(skin)) {}

    const char* of_element(const ResWrap& element) const {
        const ResType type = element.GetResType();
        const char16_t* const id = element.GetId();
        if (!id) return is_among(type, kNamed) ? "has no id" : nullptr;
        const ResWrap* const found = skin_.find(type, id);
        if (is_among(type, kUnique) && found != &element) return "is there twice";
        if (type == kResDrawingItem && !GetDrId(id)) return "is no drawing id";
        if (type == kResChildDrawing && !GetChildDrId(id)) return "is no child drawing id";
        if (type == kResFontItem && !GetFontId(id)) return "is no font id";
        if (const auto* control = res_cast<ResControl>(&element))
            return control->GetCtrlType() ? nullptr : "has no known type";
        if (const auto* dock = res_cast<ResDock>(&element))
            return dock->GetSide() ? nullptr : "has no known side";
        return nullptr;
    }

    const char* of_attribute(const ResWrap& element, const Text& name, const Text& value) const {
        const ResType type = element.GetResType();
        if (type == kResString || type == kResParam) return nullptr;
        for (const auto& [attribute, kind] : kReferences) {
            if (name == attribute) return must_exist(kind, value);
        }
        if (value.starts_with(u"IDS_") && name != u"id")
            return must_exist(kResString, value.substr(0, value.find(u',')));
        if (ResRcRule rule; name.ends_with(u"rsz") && !Str2ResRcRule(value.c_str(), &rule))
            return "is no rule";
        if (name == u"path") return of_file(element, value);
        if (name == u"refid") return of_refid(element, value);
        if (name == u"drid") {
            const bool has_usual_item = type == kResControl || type == kResPanel ||
                                        type == kResFrame || type == kResStatusbar;
            return has_usual_item ? of_paint(value) : must_exist(kResDrawing, value);
        }
        const auto* const control = res_cast<ResControl>(&element);
        return control && value == u"true" && !is_style(name, control->GetCtrlType())
                   ? "is no style of that type"
                   : nullptr;
    }

 private:
    const char* must_exist(ResType type, const Text& id) const {
        return skin_.find(type, id.c_str()) ? nullptr : "is not in the skin";
    }

    const char* of_paint(const Text& id) const {
        for (const auto& [prefix, type] : kPaints) {
            if (id.starts_with(prefix)) return must_exist(type, id);
        }
        return "has no prefix of something that paints";
    }

    const char* of_refid(const ResWrap& element, const Text& value) const {
        if (element.GetResType() == kResFontItem) return must_exist(kResFont, value);
        if (const auto* item = res_cast<ResDrawingItem>(&element)) {
            const ResImage* const image = skin_.GetImage(value.c_str());
            if (image && item->GetState() > std::max(1u, image->GetState()))
                return "has fewer frames than the item's state";
            return value.starts_with(u"IDDR_") ? "is a drawing itself" : of_paint(value);
        }
        for (const Text& id : res::split(value.c_str(), u", \t\r\n")) {
            if (!ids_.contains(to_utf8(id))) return "names something that is not in the skin";
        }
        return nullptr;
    }

    const char* of_file(const ResWrap& element, const Text& path) const {
        if (!fs_is_exist(path.c_str())) return "is no file";
        RECT last{};
        if (const auto* strip = res_cast<ResImage>(&element)) {
            last = strip->GetSrcRect();
            last.right += (std::max(1u, strip->GetState()) - 1) * (last.right - last.left + 1);
        } else if (const auto* list = res_cast<ResImgList>(&element)) {
            last = {0, 0, list->GetImgSize().cx * int(list->GetCount()), list->GetImgSize().cy};
        } else {
            return nullptr;
        }
        const SharedImg image = *images_.insert(img_lib().GetImg(path.c_str())).first;
        if (!image) return "is no image";
        return last.right > GetImgWidth(image.get()) || last.bottom > GetImgHeight(image.get())
                   ? "is smaller than its frames"
                   : nullptr;
    }

    static bool is_style(const Text& word, uint32_t control_type) {
        for (const auto name_at : {GetCtrlStyleName, GetCtrlExStyleName}) {
            for (uint32_t i = 0; name_at(i, control_type); ++i) {
                if (word == name_at(i, control_type)) return true;
            }
        }
        return word == u"unused";
    }

    const ResMgr& skin_;
    const std::set<std::string> ids_;
    mutable std::set<SharedImg> images_;  // so that each file is read once
};

void add_absent(const res::Node& node, const std::set<std::string>& loaded,
                std::set<std::string>& slips) {
    if (res::same_word(node.attributes[u"unused"], u"true")) return;
    if (const char16_t* id = node.attributes[u"id"]; id && !loaded.contains(to_utf8(id)))
        slips.insert(to_utf8(node.name + u" " + id) + " was not loaded");
    for (const res::Node& child : node.children) add_absent(child, loaded, slips);
}

}  // namespace

std::set<std::string> ids_of(const ResMgr& skin) {
    std::set<std::string> ids;
    for (const ResWrap* table : skin.tables()) {
        walk(*table, "", [&](const ResWrap& element, const std::string&) {
            if (element.GetId()) ids.insert(to_utf8(element.GetId()));
        });
    }
    return ids;
}

std::set<std::string> find_slips(const ResMgr& skin) {
    std::set<std::string> slips;
    for (const Text& file : skin.unread_files()) slips.insert(to_utf8(file) + " cannot be read");
    for (const Text& base : skin.unknown_bases()) slips.insert(to_utf8(base) + " is no base there");
    const Checker check(skin);
    const auto visit = [&](const ResWrap& element, const std::string& place) {
        if (const char* slip = check.of_element(element)) slips.insert(place + " " + slip);
        for (const auto& [name, value] : element.attributes()) {
            if (const char* slip = check.of_attribute(element, name, value))
                slips.insert(place + ": " + to_utf8(name + u"=\"" + value) + "\" " + slip);
        }
    };
    for (const ResWrap* table : skin.tables()) walk(*table, "", visit);
    return slips;
}

std::set<std::string> find_lost_elements(const Text& profile_path, const ResMgr& skin) {
    std::vector<Text> unread;
    const res::ResProfile profile = res::read_profile(profile_path, unread).value();
    std::vector<Text> files = profile.resource_files;
    if (skin.GetCurLang() && profile.language_files.contains(skin.GetCurLang()))
        files.push_back(profile.language_files.at(skin.GetCurLang()));
    const std::set<std::string> loaded = ids_of(skin);
    std::set<std::string> slips;
    for (const Text& file : files) {
        if (const auto root = res::read_skin_file(file)) add_absent(*root, loaded, slips);
    }
    return slips;
}

}  // namespace zntest
