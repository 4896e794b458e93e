#include "server/engine/context/open_files.h"

#include <errno.h>
#include <fcntl.h>
#include <unistd.h>

namespace zn {

bool is_out_of_files() {
    const int file = open("/dev/null", O_RDONLY | O_CLOEXEC);
    if (file >= 0) close(file);
    return file < 0 && (errno == EMFILE || errno == ENFILE);
}

}  // namespace zn
