#include "platform/board/terminals.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <charconv>
#include <fstream>
#include <sstream>

#include "platform/board/board.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/kernel/make_thread.h"

namespace platform::board {
namespace {

constexpr char kNewAlarmInputs[] =
    R"(# The alarm inputs that are closed at this moment, as numbers from 1 to 16. The file is read again
# whenever it changes, so a script raises inputs 1 and 3 and lets them go again with
#
#     echo 1 3 > alarm-inputs; sleep 1; echo > alarm-inputs

)";

constexpr char kOutputsComment[] =
    "# Written by the recorder: the alarm outputs that are on, and what its monitors show.\n";

std::string path_of(const char* name) { return root_folder() + '/' + name; }

// Nothing while the file is away, as it is for a moment when an editor saves it.
std::optional<std::string> text_of(const char* name) {
    std::ifstream file(path_of(name));
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

uint16_t parse_alarm_inputs(const std::string& text, const Notice& notice) {
    uint16_t closed = 0;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line.substr(0, line.find('#')));
        for (std::string word; words >> word;) {
            int input = 0;
            const char* const end = word.data() + word.size();
            if (std::from_chars(word.data(), end, input).ptr != end || input < 1 || input > 16) {
                notice("the file \"alarm-inputs\" holds a word that is no number from 1 to 16");
            } else {
                closed |= 1 << (input - 1);
            }
        }
    }
    return closed;
}

}  // namespace

Terminals::Terminals(const CameraNotice& notice)
    : camera_notice_(notice),
      notice_([notice](const std::string& text) { notice(CaptureDevice::kNoCamera, text); }),
      inputs_(notice),
      wake_fd_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      watch_fd_(watch_root()) {
    create_file(path_of("alarm-inputs"), kNewAlarmInputs);
    // All inputs are off until the file `cameras` is understood: an input without a source shows a
    // drawn room, which must not be recorded in place of the owner's camera.
    lines_.fill({Source::Kind::kOff, ""});
    read_files();
    thread_ = wait_for_thread<std::jthread>([this](const std::stop_token& stop) { run(stop); });
}

Terminals::~Terminals() {
    thread_.request_stop();
    wake();
    thread_.join();
    write_outputs();
    close(wake_fd_);
    close(watch_fd_);
}

void Terminals::connect() {
    std::unique_lock lock(mutex_);
    may_connect_ = true;
    wake();
    connected_changed_.wait(lock, [this] { return connected_; });
}

void Terminals::set_source(int camera, std::optional<Source> source) {
    const std::lock_guard lock(mutex_);
    set_sources_.erase(camera);
    if (source) set_sources_[camera] = *source;
    wake();
}

void Terminals::set_output(const std::string& name, const std::string& state) {
    const std::lock_guard lock(mutex_);
    outputs_[name] = state;
    wake();
}

void Terminals::wait_for_alarm_inputs(uint16_t known, int milliseconds) {
    std::unique_lock lock(mutex_);
    alarm_inputs_changed_.wait_for(lock, std::chrono::milliseconds(milliseconds),
                                   [&] { return alarm_inputs_ != known; });
}

void Terminals::wake() const { eventfd_write(wake_fd_, 1); }

void Terminals::run(const std::stop_token& stop) {
    // The system limits how many watches a user has. Without a watch, looks at the files ten times
    // a second.
    const int longest = watch_fd_ < 0 || wake_fd_ < 0 ? 100 : -1;
    for (int patience = 0; !stop.stop_requested();) {
        pollfd waits[] = {{wake_fd_, POLLIN, 0}, {watch_fd_, POLLIN, 0}};
        poll(waits, 2, patience);
        for (const pollfd& wait : waits) {
            char events[4096];
            while (read(wait.fd, events, sizeof events) > 0) continue;
        }
        patience = read_files() ? longest : 1000;
        write_outputs();
    }
}

bool Terminals::read_files() {
    if (const auto text = text_of("alarm-inputs"); text && *text != alarm_text_) {
        const uint16_t closed = parse_alarm_inputs(alarm_text_ = *text, notice_);
        const std::lock_guard lock(mutex_);
        alarm_inputs_ = closed;
        alarm_inputs_changed_.notify_all();
    }
    const Sources before = lines_;
    if (const auto text = read_owner_file(kCameraFile)) lines_ = parse_cameras(*text);
    Sources sources = lines_;
    std::unique_lock lock(mutex_);
    if (!may_connect_) return true;
    // Cameras that have a new line, but use a source from set_source() instead.
    std::vector<int> in_vain;
    for (const auto& [camera, source] : set_sources_) {
        const bool has_line = lines_[camera].kind != Source::Kind::kUnnamed;
        if (connected_ && has_line && lines_[camera] != before[camera]) in_vain.push_back(camera);
        sources[camera] = source;
    }
    lock.unlock();
    for (const int camera : in_vain) {
        camera_notice_(camera,
                       "still uses the address from Setup, page Cameras, and not its new line in "
                       "the file \"cameras\". To use that line, switch the address off in Setup");
    }
    const bool complete = inputs_.connect(sources);
    lock.lock();
    connected_ = true;
    connected_changed_.notify_all();
    return complete;
}

void Terminals::write_outputs() {
    std::string text = kOutputsComment;
    {
        const std::lock_guard lock(mutex_);
        if (!connected_) return;  // first come the cameras, for which recording waits
        for (const auto& [name, state] : outputs_) text += name + ':' + state + '\n';
    }
    if (text == output_text_) return;
    // The text is remembered even if it can't be written, so that the owner is told only once. We
    // do not wait for the disk: the file is written anew at each start, and a busy disk would hold
    // up the cameras and alarm inputs, which this thread reads.
    if (!replace_unflushed(path_of("outputs"), output_text_ = text)) {
        notice_("the file \"outputs\" cannot be written");
    }
}

}  // namespace platform::board
