// A text file, and how its characters are stored. Reading and writing lines is not built: these
// functions do nothing and return 0. Nothing in the suite uses this class; programs of others may.
#pragma once

#include <string>

#include "common/files/file_io.h"

namespace zn {

class TextFileIO {
 public:
    explicit TextFileIO(int unicode) : unicode_(unicode) {}
    // Copies only whether the file is Unicode, not the file.
    TextFileIO(const TextFileIO& other) : unicode_(other.unicode_) {}
    TextFileIO& operator=(const TextFileIO& other) {
        unicode_ = other.unicode_;
        return *this;
    }
    virtual ~TextFileIO() = default;

    int IsUnicode() const { return unicode_; }
    void SetUnicode(int unicode) { unicode_ = unicode; }

    int ReadLine(char16_t*) { return 0; }
    int WriteLine(const char16_t*) { return 0; }
    int WriteLine(const std::u16string&) { return 0; }

 private:
    FileIO file_;
    int unicode_;
};

}  // namespace zn
