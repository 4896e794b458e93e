// The words of skin files and the numbers that they stand for. ResMgr adds the names of tables; the
// skin engine adds the other words before it loads a skin. Nothing adds command words yet. Words
// compare exactly. A word that is added again takes its new number; an unknown word gives 0. For
// the GUI thread.
#pragma once

#include <cstdint>

namespace zn {

// Arrays of these end with a null name. The names are copied.
struct tagRES_ID {
    const char16_t* name;
    uint32_t id;
};

struct tagRES_CTRL_STYLE {
    const char16_t* name;
    uint32_t control_type;  // 0: of every control
    uint32_t bits;
};

void AddCtrlTypeMapping(const tagRES_ID* rows);
void AddDrIdMapping(const tagRES_ID* rows);
void AddChildDrIdMapping(const tagRES_ID* rows);
void AddCmdIdMapping(const tagRES_ID* rows);
void AddFontIdMapping(const tagRES_ID* rows);
void AddTableIdMapping(const tagRES_ID* rows);
void AddCtrlStyleMapping(const tagRES_CTRL_STYLE* rows);
void AddCtrlExStyleMapping(const tagRES_CTRL_STYLE* rows);

uint32_t GetCtrlTypeValue(const char16_t* name);
uint32_t GetDrId(const char16_t* name);
uint32_t GetChildDrId(const char16_t* name);
uint32_t GetCmdId(const char16_t* name);
uint32_t GetFontId(const char16_t* name);
uint32_t GetTableId(const char16_t* name);

// A style word of the control type wins over a common one of the same name.
uint32_t GetCtrlStyleVaule(const char16_t* name, uint32_t control_type);
uint32_t GetCtrlExStyleVaule(const char16_t* name, uint32_t control_type);
// The word at `index`, where the common words come first and then the control type's own, both in
// alphabetical order. Null after the last.
const char16_t* GetCtrlStyleName(uint32_t index, uint32_t control_type);
const char16_t* GetCtrlExStyleName(uint32_t index, uint32_t control_type);

}  // namespace zn
