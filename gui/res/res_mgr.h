// The skin of a program: loads its profile and all that it names, finds elements by their ids, and
// changes the language. For the GUI thread.
#pragma once

#include "gui/res/elements.h"
#include "gui/res/ids.h"

namespace zn {

class ResMgr {
 public:
    ResMgr();
    ~ResMgr();

    // 0 when the file is no profile. A relative path starts at the program folder. Files that
    // cannot be read are skipped; unread_files() names them afterwards.
    int Load(const char16_t* profile_path);
    // The files, the profile included, that the last Load or ChangeResLang found missing or
    // damaged.
    const std::vector<std::u16string>& unread_files() const;
    // An element of the skin inherits from the one that its attribute `base` names. These are the
    // names that were not found in the profile's base files.
    const std::vector<std::u16string>& unknown_bases() const;

    // Replaces all texts and fonts, whichever file they came from. The choice is kept in the
    // registry. 0, and nothing changes, for the current language, an unknown one, and one that
    // cannot be read.
    int ChangeResLang(const char16_t* language);
    const char16_t* GetCurLang() const;  // null when there is none
    int GetLangCount() const;
    const char16_t* GetLangName(int index) const;  // in the order of their names

    const char16_t* GetOem() const;
    const char16_t* GetEdition() const;
    int GetOemEdition(std::u16string& oem, std::u16string& edition) const;
    const char16_t* GetParam(const char16_t* name) const;

    // Finds an element by its type and its id, whatever the id's case; null when there is none.
    // When several tables have such an element, the table whose own id sorts first counts. Texts
    // are those of the current language.
    //
    // Panels inside frames are searched last. Controls of panels inside these panels are not found.
    const ResWrap* find(ResType type, const char16_t* id) const;
    const ResString* GetString(const char16_t* id) const { return get<ResString>(id); }
    const ResFrame* GetFrame(const char16_t* id) const { return get<ResFrame>(id); }
    const ResPanel* GetPanel(const char16_t* id) const { return get<ResPanel>(id); }
    const ResControl* GetControl(const char16_t* id) const { return get<ResControl>(id); }
    const ResMenu* GetMenu(const char16_t* id) const { return get<ResMenu>(id); }
    const ResAccel* GetAccel(const char16_t* id) const { return get<ResAccel>(id); }
    const ResFont* GetFont(const char16_t* id) const { return get<ResFont>(id); }
    const ResFontSet* GetFontSet(const char16_t* id) const { return get<ResFontSet>(id); }
    const ResCapbar* GetCapbar(const char16_t* id) const { return get<ResCapbar>(id); }
    const ResColor* GetColor(const char16_t* id) const { return get<ResColor>(id); }
    const ResGradation* GetGradation(const char16_t* id) const { return get<ResGradation>(id); }
    const ResPattern* GetPattern(const char16_t* id) const { return get<ResPattern>(id); }
    const ResImage* GetImage(const char16_t* id) const { return get<ResImage>(id); }
    const ResImgList* GetImgList(const char16_t* id) const { return get<ResImgList>(id); }
    const ResIcon* GetIcon(const char16_t* id) const { return get<ResIcon>(id); }
    const ResCursor* GetCursor(const char16_t* id) const { return get<ResCursor>(id); }
    const ResDrawing* GetDrawing(const char16_t* id) const { return get<ResDrawing>(id); }
    const ResFontResTbl* GetFontResTbl(const char16_t* id) const { return get<ResFontResTbl>(id); }

    // For code that goes through the whole skin, such as a search for missing images.
    ResList<ResWrap> tables() const;

 private:
    class ResMgrImpl;

    template <class Element>
    const Element* get(const char16_t* id) const {
        return res_cast<Element>(find(Element::kType, id));
    }

    std::unique_ptr<ResMgrImpl> impl_;
};

}  // namespace zn
