// Marks that show whether a recorded frame, a snapshot or a backup was changed: the MD5 digest of
// the bytes, right after them. Viewers ignore what follows a picture, so a marked file stays whole
// to them.
//
// Results are 1 and 0. For a file that cannot be read or written, IsDamagedWmarkImg returns 1 and
// all others 0.
#pragma once

#include <cstdint>

#include "common/files/bitmap_file.h"  // snapshots are written with it, then marked

namespace zn {

int GetWmarkLen();  // 16: the size of every `mark` below

// Append the mark to a file. Marking twice puts a mark on the marked file.
int WmarkImg(const char16_t* path);
int WmarkAvi(const char16_t* path);  // 0 for a file that is no AVI

// Makes the mark of data in memory. The caller writes it after the data.
int WmarkImg(const uint8_t* data, int length, uint8_t* mark);

// Makes the mark that belongs to these bytes. With `exclude_mark`, the last 16 bytes are a mark
// themselves and are left out.
int GetImgWmark(const uint8_t* data, int length, uint8_t* mark, int exclude_mark);
int GetImgWmark(const char16_t* path, uint8_t* mark, int exclude_mark);

// Gives the mark that is stored in the last 16 bytes.
int GetWmarkedImg(const uint8_t* data, int length, uint8_t* mark);
int GetWmarkedImg(const char16_t* path, uint8_t* mark);

// 1 when the stored mark does not belong to the bytes before it, when there is none, and when the
// file cannot be read.
int IsDamagedWmarkImg(const uint8_t* data, int length);
int IsDamagedWmarkImg(const char16_t* path);

// These look at the first bytes of the file.
int IsBitmapFile(const char16_t* path);
int IsJpegFile(const char16_t* path);
int IsAviFile(const char16_t* path);

}  // namespace zn
