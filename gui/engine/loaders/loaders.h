// Loads things by their names in the skin. The caller owns what is returned, except texts. A null
// or empty name, and one that the skin lacks, gives null or 0, unless a function says otherwise.
#pragma once

#include <string>

#include "common/drawing/images.h"
#include "gui/engine/desktop.h"

namespace platform {
class CImageList;
struct ACCEL;
using HMENU = struct Menu*;
}  // namespace platform

namespace zn {

class Drawing;
class FontSet;
class ImgList;
class ResMgr;

// The program's skin.
ResMgr& res_mgr();

// The text of that id in the current language, valid until the language changes. Only the part of
// the id before a comma is looked up. When the skin lacks the text, returns that part of the id. If
// the id has no comma, this is the very pointer that the caller has passed.
const char16_t* LoadStringW(const char16_t* id);
// The same text, followed by what stands after the comma.
int LoadStringW(const char16_t* id, std::u16string* text);

HFONT LoadFont(const char16_t* name);
std::unique_ptr<FontSet> LoadFontSet(const char16_t* name);
// Makes the skin's own font files known.
void LoadFontRes();

HCURSOR LoadCursorW(const char16_t* name);
HIMG LoadResImg(const char16_t* name);
int LoadImgList(const char16_t* name, ImgList* list);
HMENU LoadMenuW(const char16_t* name);

// Makes a drawing. The caller passes it to SetDrawing or use_drawing, and it is deleted after its
// last use. For a drawing element (IDDR_) that drawing_lib() already knows with this `type`,
// returns the known drawing, so that its windows share it. A name that the skin lacks gives a
// drawing without items.
//
// For kDrawOwn, `name` may also name a colour, gradation, pattern or image. `window_type` then
// tells which items to make of it: for a button, the first frame of an image becomes IDDRI_BTN, the
// second IDDRI_BTN_PRESSED, and so on.
Drawing* MakeDrawing(const char16_t* name, uint32_t type, uint32_t window_type = 0);
// Adds a colour, gradation or pattern, or the first frame of an image.
void AddDrawingItem(Drawing* drawing, const char16_t* drawing_id, const char16_t* name);

// The parameters of the profile. A parameter that is absent, or is no number where one is asked
// for, gives `otherwise`. GetFuncParamBool answers 1 for "true", and 0 for any other text.
const char16_t* GetFuncParam(const char16_t* name);
int GetFuncParamBool(const char16_t* name, int otherwise);
int GetFuncParamInt(const char16_t* name, int otherwise);

// Writes to stderr which files of the skin are missing or damaged. Where there is a screen, also
// shows them in a box that needs no skin, and waits for the user. False when there are none.
bool tell_unread_skin_files();

// ---- Only for programs outside the suite
int LoadImgList(const char16_t* name, CImageList* list);
std::vector<ACCEL> LoadAccel(const char16_t* name);
const char16_t* GetOem();
const char16_t* GetEdt();
uint32_t GetFuncParamUint(const char16_t* name, uint32_t otherwise);
int64_t GetFuncParamInt64(const char16_t* name, int64_t otherwise);
uint64_t GetFuncParamUint64(const char16_t* name, uint64_t otherwise);
double GetFuncParamDouble(const char16_t* name, double otherwise);

}  // namespace zn
