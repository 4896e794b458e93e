#include "gui/engine/loaders/loaders.h"

#include <set>

#include "common/drawing/icons.h"
#include "gui/engine/drawings/fonts.h"
#include "gui/engine/drawings/img_list.h"
#include "gui/res/res_mgr.h"
#include "gui/res/vocabulary.h"
#include "platform/desktop/menus/menu.h"
#include "platform/text/scan.h"

namespace zn {
namespace {

HMENU make_menu(const ResList<ResMenuItem>& items) {
    CMenu menu;
    menu.CreatePopupMenu();
    for (const ResMenuItem* item : items) {
        const char16_t* const text = LoadStringW(item->GetName());
        if (!text || !*text) continue;
        if (const auto inner = item->GetChileMenuItemList(); !inner.empty()) {
            menu.AppendMenu(MF_POPUP, as_param(make_menu(inner)), text);
        } else if (std::u16string_view(text) == u"-------") {
            menu.AppendMenu(MF_SEPARATOR);
        } else {
            menu.AppendMenu(MF_STRING, Id(item->GetId()), text);
        }
    }
    return menu.Detach();
}

template <class Number>
Number parameter(const char16_t* name, const char16_t* pattern, Number value) {
    if (const char16_t* const text = GetFuncParam(name)) scan(text, pattern, &value);
    return value;
}

}  // namespace

// Never destroyed: windows of static objects may hold its elements.
ResMgr& res_mgr() {
    static auto& skin = *new ResMgr;
    return skin;
}

const char16_t* LoadStringW(const char16_t* id) {
    if (!id || !*id) return nullptr;
    const std::u16string_view whole(id);
    if (const size_t comma = whole.find(u','); comma != whole.npos) {
        // Kept for ever, because this function returns the id itself if the skin lacks its text.
        static std::set<std::u16string> cut_ids;
        id = cut_ids.emplace(whole.substr(0, comma)).first->c_str();
    }
    const ResString* const text = res_mgr().GetString(id);
    return !text ? id : text->GetValue() ? text->GetValue() : u"";
}

int LoadStringW(const char16_t* id, std::u16string* text) {
    const char16_t* const found = LoadStringW(id);
    if (!found || !text) return 0;
    const std::u16string_view whole(id);
    const size_t comma = whole.find(u',');
    *text = found + std::u16string(comma == whole.npos ? u"" : whole.substr(comma + 1));
    return 1;
}

HFONT LoadFont(const char16_t* name) {
    const ResFont* const font = res_mgr().GetFont(name);
    if (!font) return nullptr;
    return CreateFontW(font->GetFaceName(), -font->GetHeight(), font->GetBold(), font->GetItalic(),
                       font->GetUnderLine(), font->GetStrikeOut(), font->GetWidth());
}

std::unique_ptr<FontSet> LoadFontSet(const char16_t* name) {
    const ResFontSet* const element = res_mgr().GetFontSet(name);
    if (!element) return nullptr;
    auto fonts = std::make_unique<FontSet>();
    for (const ResFontItem* item : element->GetChildFontItemList()) {
        if (const HFONT font = LoadFont(item->GetRefId()))
            fonts->AddFont(GetFontId(item->GetId()), font);
    }
    return fonts;
}

void LoadFontRes() {
    const ResFontResTbl* const table = res_mgr().GetFontResTbl(u"IDFRT_FONT_RES");
    if (!table) return;
    for (const ResFontRes* file : table->GetChildFontResList())
        font_res().AddFontRes(file->GetFilePath());
}

HCURSOR LoadCursorW(const char16_t* name) {
    const ResCursor* const cursor = res_mgr().GetCursor(name);
    return cursor ? LoadCrs(cursor->GetFilePath()) : nullptr;
}

HIMG LoadResImg(const char16_t* name) {
    const ResImage* const image = res_mgr().GetImage(name);
    return image ? LoadImg(image->GetFilePath()) : nullptr;
}

int LoadImgList(const char16_t* name, ImgList* list) {
    const ResImgList* const element = res_mgr().GetImgList(name);
    if (!element || !list) return 0;
    const SIZE size = element->GetImgSize();
    list->RemAllImgs();
    list->Create(size.cx, size.cy);
    list->SetMaskColor(element->GetMask());
    for (int i = 0; i < static_cast<int>(element->GetCount()); ++i)
        list->AddImg(element->GetFilePath(), CRect({i * size.cx, 0}, size));
    return 1;
}

int LoadImgList(const char16_t* name, CImageList* list) {
    ImgList images;
    return list && LoadImgList(name, &images) && images.CopyTo(*list);
}

HMENU LoadMenuW(const char16_t* name) {
    const ResMenu* const menu = res_mgr().GetMenu(name);
    return menu ? make_menu(menu->GetChileMenuItemList()) : nullptr;
}

std::vector<ACCEL> LoadAccel(const char16_t* name) {
    const ResAccel* const element = res_mgr().GetAccel(name);
    if (!element) return {};
    std::vector<ACCEL> table;
    for (const ResAccelItem* item : element->GetChildAccelItemList()) {
        table.push_back({item->GetVirt(), static_cast<uint16_t>(item->GetKey()),
                         static_cast<uint16_t>(GetCmdId(item->GetCmd()))});
    }
    return table;
}

const char16_t* GetOem() { return res_mgr().GetOem(); }
const char16_t* GetEdt() { return res_mgr().GetEdition(); }

const char16_t* GetFuncParam(const char16_t* name) { return res_mgr().GetParam(name); }

int GetFuncParamBool(const char16_t* name, int otherwise) {
    const char16_t* const text = GetFuncParam(name);
    return text ? res::same_word(text, u"true") : otherwise;
}

int GetFuncParamInt(const char16_t* name, int otherwise) {
    return parameter(name, u"%d", otherwise);
}

uint32_t GetFuncParamUint(const char16_t* name, uint32_t otherwise) {
    return parameter(name, u"%u", otherwise);
}

int64_t GetFuncParamInt64(const char16_t* name, int64_t otherwise) {
    return parameter(name, u"%I64d", otherwise);
}

uint64_t GetFuncParamUint64(const char16_t* name, uint64_t otherwise) {
    return parameter(name, u"%I64u", otherwise);
}

double GetFuncParamDouble(const char16_t* name, double otherwise) {
    return parameter(name, u"%lf", otherwise);
}

}  // namespace zn
