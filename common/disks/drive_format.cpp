#include "common/disks/drive_format.h"

#include <atomic>
#include <memory>

#include "platform/disks/whole_drive.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

std::atomic<int> last_percent = 0, last_success = 0;

constexpr uint64_t kGiB = uint64_t{1} << 30;

uint32_t cluster_size(uint64_t volume) {
    return volume < 20 * kGiB ? 4096 : volume < 100 * kGiB ? 16384 : 65536;
}

}  // namespace

StgFormat::~StgFormat() {
    if (thread_) thr_close(thread_);
}

int StgFormat::FormatDrive(HWND window, uint32_t message, uint32_t letter, int, uint64_t size) {
    auto* request = new FormatRequest{window, message, letter, cluster_size(size)};
    const Handle thread = thr_create(GetFormatProc(), request);
    if (!thread) {
        delete request;
        return 0;
    }
    if (thread_) thr_close(thread_);
    thread_ = thread;
    return 1;
}

uint32_t StgFormat::FormatProc(void* argument) {
    const std::unique_ptr<FormatRequest> request(static_cast<FormatRequest*>(argument));
    last_success = platform::format_drive(request->letter, u"ZNB",
                                          [](int percent) { last_percent = percent; });
    platform::post_message(request->window, request->message, request->letter, 0);
    return 0;
}

int StgFormat::GetPercent() { return last_percent; }

int StgFormat::IsComplete() { return last_success; }

}  // namespace zn
