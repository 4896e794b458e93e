#include "gui/res/vocabulary.h"

#include <map>
#include <string>

namespace zn {
namespace {

using Words = std::map<std::u16string, uint32_t, std::less<>>;
using StyleWords = std::map<uint32_t, Words>;  // by control type

struct Vocabulary {
    Words control_types, drawing_ids, child_drawing_ids, commands, font_ids, tables;
    StyleWords styles, extended_styles;
};

Vocabulary& all() {
    static Vocabulary vocabulary;
    return vocabulary;
}

void add(Words& words, const tagRES_ID* rows) {
    for (; rows && rows->name; ++rows) words[rows->name] = rows->id;
}

void add(StyleWords& styles, const tagRES_CTRL_STYLE* rows) {
    for (; rows && rows->name; ++rows) styles[rows->control_type][rows->name] = rows->bits;
}

uint32_t find(const Words& words, const char16_t* name, uint32_t otherwise = 0) {
    const auto found = name ? words.find(std::u16string_view(name)) : words.end();
    return found == words.end() ? otherwise : found->second;
}

uint32_t find(StyleWords& styles, const char16_t* name, uint32_t control_type) {
    return find(styles[control_type], name, find(styles[0], name));
}

const char16_t* name_at(StyleWords& styles, uint32_t index, uint32_t control_type) {
    for (const Words* words : {&styles[0], &styles[control_type]}) {
        if (index < words->size()) return std::next(words->begin(), index)->first.c_str();
        index -= words->size();
    }
    return nullptr;
}

}  // namespace

void AddCtrlTypeMapping(const tagRES_ID* rows) { add(all().control_types, rows); }
void AddDrIdMapping(const tagRES_ID* rows) { add(all().drawing_ids, rows); }
void AddChildDrIdMapping(const tagRES_ID* rows) { add(all().child_drawing_ids, rows); }
void AddCmdIdMapping(const tagRES_ID* rows) { add(all().commands, rows); }
void AddFontIdMapping(const tagRES_ID* rows) { add(all().font_ids, rows); }
void AddTableIdMapping(const tagRES_ID* rows) { add(all().tables, rows); }
void AddCtrlStyleMapping(const tagRES_CTRL_STYLE* rows) { add(all().styles, rows); }
void AddCtrlExStyleMapping(const tagRES_CTRL_STYLE* rows) { add(all().extended_styles, rows); }

uint32_t GetCtrlTypeValue(const char16_t* name) { return find(all().control_types, name); }
uint32_t GetDrId(const char16_t* name) { return find(all().drawing_ids, name); }
uint32_t GetChildDrId(const char16_t* name) { return find(all().child_drawing_ids, name); }
uint32_t GetCmdId(const char16_t* name) { return find(all().commands, name); }
uint32_t GetFontId(const char16_t* name) { return find(all().font_ids, name); }
uint32_t GetTableId(const char16_t* name) { return find(all().tables, name); }

uint32_t GetCtrlStyleVaule(const char16_t* name, uint32_t control_type) {
    return find(all().styles, name, control_type);
}

uint32_t GetCtrlExStyleVaule(const char16_t* name, uint32_t control_type) {
    return find(all().extended_styles, name, control_type);
}

const char16_t* GetCtrlStyleName(uint32_t index, uint32_t control_type) {
    return name_at(all().styles, index, control_type);
}

const char16_t* GetCtrlExStyleName(uint32_t index, uint32_t control_type) {
    return name_at(all().extended_styles, index, control_type);
}

}  // namespace zn
