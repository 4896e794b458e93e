#include "programs/server/workspace/settings/regional_settings.h"

#include <algorithm>
#include <string>

#include "common/registry/registry.h"
#include "platform/text/format.h"

namespace zn {
namespace {

struct Region {
    std::u16string_view language;
    const char16_t *locale, *ansi_page, *oem_page, *layout;
    const char16_t* substitute = nullptr;  // the keyboard that stands for `layout`
    bool second = false;  // `layout` has no Latin letters, so it comes after the English one
};

constexpr char16_t kEnglishLayout[] = u"00000409";

constexpr Region kRegions[] = {
    {u"Japanese", u"0411", u"932", u"932", u"e0010411"},
    {u"Chinese", u"0804", u"936", u"936", u"e00e0804"},
    {u"English", u"0409", u"1252", u"437", kEnglishLayout},
    {u"Czech", u"0405", u"1250", u"852", u"00000405"},
    {u"Spanish", u"0c0a", u"1252", u"850", u"00000c0a", u"0000040a"},
    {u"Russian", u"0419", u"1251", u"866", u"00000419", nullptr, true},
    {u"Portuguese", u"0816", u"1252", u"850", u"00000816"},
    {u"Polish", u"0415", u"1250", u"852", u"00000415", u"00010415"},
    {u"Italian", u"0410", u"1252", u"850", u"00000410"},
    {u"German", u"0407", u"1252", u"850", u"00000407"},
    {u"French", u"040c", u"1252", u"850", u"0000040c"},
};

void set_fonts_and_keys() {
    static constexpr char16_t kFonts[] =
        u"SimSun.TTC,SimSun\0mingliu.ttc,PMingLiU\0MSGOTHIC.TTC,MS UI Gothic\0gulim.ttc,gulim\0";
    set_reg_binary(HKEY_LOCAL_MACHINE,
                   u"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\FontLink\\SystemLink",
                   u"Verdana", kFonts, sizeof kFonts);
    constexpr char16_t kToggle[] = u"Keyboard Layout\\Toggle";
    set_reg_str(HKEY_CURRENT_USER, kToggle, u"Hotkey", u"1");
    set_reg_str(HKEY_CURRENT_USER, kToggle, u"Language Hotkey", u"1");
    set_reg_str(HKEY_CURRENT_USER, kToggle, u"Layout Hotkey", u"2");
}

void set_keyboard(const Region& region) {
    constexpr char16_t kPreload[] = u"Keyboard Layout\\Preload";
    constexpr char16_t kSubstitutes[] = u"Keyboard Layout\\Substitutes";
    set_reg_str(HKEY_CURRENT_USER, kPreload, u"1", region.second ? kEnglishLayout : region.layout);
    if (region.second) {
        set_reg_str(HKEY_CURRENT_USER, kPreload, u"2", region.layout);
    } else {
        remove_registry_value(HKEY_CURRENT_USER, kPreload, u"2");
    }
    set_reg_dword(HKEY_CURRENT_USER, u"Software\\Microsoft\\CTF\\LangBar", u"ShowStatus", 4);

    if (region.substitute) {
        set_reg_str(HKEY_CURRENT_USER, kSubstitutes, region.layout, region.substitute);
        return;
    }
    for (const Region& other : kRegions) {
        if (other.substitute) remove_registry_value(HKEY_CURRENT_USER, kSubstitutes, other.layout);
    }
}

void set_code_pages(const Region& region) {
    const auto set = [](const char16_t* set, const char16_t* key, const char16_t* name,
                        const char16_t* text) {
        const std::u16string path = platform::format(u"SYSTEM\\%s\\Control\\Nls\\%s", set, key);
        set_reg_str(HKEY_LOCAL_MACHINE, path.c_str(), name, text);
    };
    for (const char16_t* each : {u"ControlSet001", u"ControlSet002", u"CurrentControlSet"}) {
        set(each, u"CodePage", u"ACP", region.ansi_page);
        set(each, u"CodePage", u"OEMCP", region.oem_page);
    }
    for (const char16_t* each : {u"ControlSet001", u"ControlSet002"}) {
        set(each, u"Language", u"Default", region.locale);
    }
}

}  // namespace

void set_regional_settings(const char16_t* language) {
    set_fonts_and_keys();
    const auto region = std::ranges::find(kRegions, language, &Region::language);
    if (region == std::end(kRegions)) return;
    set_keyboard(*region);
    set_code_pages(*region);
}

}  // namespace zn
