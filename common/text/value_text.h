// The text forms of values in settings files: lists of numbers, booleans, texts, places and
// colours.
//
// The functions for lists fill exactly `count` values. Values that the text doesn't give take the
// default, and so do all values for a null text. They return 1, or 0 for a null text. Numbers are
// separated by commas or blanks; Str2Uint16 also reads times like "12:30", and Str2Uint and
// Str2Uint32 addresses like "10.1.0.1". Several texts are separated by '|' or ';'. A single text is
// taken whole.
#pragma once

#include "common/text/zn_string.h"
#include "common/types.h"

namespace zn {

// Types of values. Where the name doesn't say it, a comment gives the C++ type that holds one
// value.
enum ValueType {
    kValueBool = 1002,  // an int
    kValueInt8 = 1003,
    kValueUint8 = 1004,
    kValueInt16 = 1005,
    kValueUint16 = 1006,
    kValueInt = 1007,
    kValueUint = 1008,
    kValueInt32 = 1009,
    kValueUint32 = 1010,
    kValueInt64 = 1011,
    kValueUint64 = 1012,
    kValueFloat = 1014,
    kValueText = 1015,    // a char16_t*; for several texts, see Data2Str
    kValueString = 1016,  // a std::u16string
    kValueZnString = 1017,
    kValueRect = 1018,
    kValuePoint = 1019,
    kValueSize = 1020,
    kValueColor = 1021,
};

int Str2Bool(const char16_t* text, int* values, int count, int otherwise);
int Str2Int8(const char16_t* text, int8_t* values, int count, int8_t otherwise);
int Str2Int16(const char16_t* text, int16_t* values, int count, int16_t otherwise);
int Str2Uint16(const char16_t* text, uint16_t* values, int count, uint16_t otherwise);
int Str2Int(const char16_t* text, int* values, int count, int otherwise);
int Str2Uint(const char16_t* text, unsigned* values, int count, unsigned otherwise);
int Str2Int32(const char16_t* text, int32_t* values, int count, int32_t otherwise);
int Str2Uint32(const char16_t* text, uint32_t* values, int count, uint32_t otherwise);
int Str2Int64(const char16_t* text, int64_t* values, int count, int64_t otherwise);
int Str2Uint64(const char16_t* text, uint64_t* values, int count, uint64_t otherwise);
int Str2Float(const char16_t* text, float* values, int count, float otherwise);
int Str2Rect(const char16_t* text, RECT* values, int count, RECT otherwise);
int Str2Point(const char16_t* text, POINT* values, int count, POINT otherwise);
int Str2Size(const char16_t* text, SIZE* values, int count, SIZE otherwise);
// "#FF8000" or "255 128 0": red, green, blue.
int Str2Color(const char16_t* text, COLORREF* values, int count, COLORREF otherwise);
int Str2ZnStr(const char16_t* text, ZnStringW* values, int count, const ZnStringW& otherwise);
int Str2TStr(const char16_t* text, std::u16string* values, int count,
             const std::u16string& otherwise);
// Gives new copies, which the caller frees with delete[]; null where there is no text nor default.
int Str2Str(const char16_t* text, char16_t** values, int count, const char16_t* otherwise);

// Fills a list of any type, with the default given as text. Returns 1, or 0 for an unknown type;
// then it writes nothing.
int Str2Data(int type, const char16_t* text, void* values, int count, const char16_t* otherwise);
// Makes the text of `count` values. `values` points to the first one. Only for several values of
// kValueText, it points to the pointer to the first one:
//
//     int sizes[2];      Data2Str(kValueInt, text, sizes, 2);
//     char16_t* name;    Data2Str(kValueText, text, &name, 1);
//     char16_t** names;  Data2Str(kValueText, text, &names, 2);
int Data2Str(int type, std::u16string& text, const void* values, int count);

// For terminated texts. `out` must have room for what is copied and the terminator.
int str_len(const char16_t* text);
void str_left(const char16_t* text, char16_t* out, int count);
void str_right(const char16_t* text, char16_t* out, int count);
void str_mid(const char16_t* text, char16_t* out, int start, int count);
int str_cmp(const char16_t* a, const char16_t* b);
int str_cmpnc(const char16_t* a, const char16_t* b);  // ignores the case of A to Z
void trim_left(char16_t* text);                       // white space of every kind
void trim_right(char16_t* text);

}  // namespace zn
