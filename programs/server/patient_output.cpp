#include "programs/server/patient_output.h"

#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

namespace zn {

PatientOutput::PatientOutput() : fd_(-1) {
    struct stat info;
    const bool may_block =
        fstat(STDOUT_FILENO, &info) == 0 && (S_ISCHR(info.st_mode) || S_ISFIFO(info.st_mode));
    if (may_block) {
        fd_ = open("/proc/self/fd/1", O_WRONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC);
    }
}

PatientOutput::~PatientOutput() {
    if (fd_ >= 0) close(fd_);
}

void PatientOutput::Write(std::string_view text, const std::function<bool()>& waits) const {
    const int fd = fd_ >= 0 ? fd_ : STDOUT_FILENO;
    while (!text.empty()) {
        ssize_t done = send(fd, text.data(), text.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (done < 0 && errno == ENOTSOCK) done = write(fd, text.data(), text.size());
        if (done > 0) {
            text.remove_prefix(done);
        } else if (done < 0 && errno != EAGAIN && errno != EINTR) {
            return;
        } else if (!waits()) {
            return;
        }
    }
}

}  // namespace zn
