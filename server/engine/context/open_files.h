// When a program has too many files open, what it opens next looks missing or taken.
#pragma once

namespace zn {

// Whether the system gives the recorder no more open files.
bool is_out_of_files();

}  // namespace zn
