// When the recorder has too many files open, it can open no more. Without this check, the log would
// blame a drive that fails or a port that is taken.
#pragma once

namespace zn {

// True when the system lets the recorder open no more files.
bool is_out_of_files();

}  // namespace zn
