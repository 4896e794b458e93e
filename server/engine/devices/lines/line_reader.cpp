#include "server/engine/devices/lines/line_reader.h"

#include "server/engine/context/log/server_log.h"

namespace zn {

LineReader::LineReader(ServerLog& log, const char16_t* device, const SerialLine& line,
                       Listener listener)
    : line_(line), listener_(std::move(listener)) {
    const bool open = Open();
    if (!port_.is_plugged()) {
        log.WriteLog(kLogCritical, kLogSystem, u"the %s's port COM%d cannot be opened.", device,
                     line.port);
    }
    thread_.Post([this, open] { Run(open); });
}

void LineReader::Stop() {
    stopping_ = true;
    port_.interrupt();
    thread_.Stop();
}

bool LineReader::Open() {
    return port_.configure(line_.settings) &&
           port_.open(line_.port) != platform::SerialPort::kRefused;
}

void LineReader::Run(bool open) {
    constexpr int kTryEvery = 1000;
    while (!open && thread_.Pause(kTryEvery)) open = Open();
    // Opening takes an interruption back, so that alone would not do.
    while (open && !stopping_) {
        uint8_t bytes[kLongestLine];
        const int count = port_.read(bytes, listener_.pass());
        for (int i = 0; i < count; i++) {
            for (const char byte : listener_.text(bytes[i])) Take(byte);
        }
    }
}

void LineReader::Take(char byte) {
    if (byte == 0) return;
    if (byte != '\r' && byte != '\n') {
        if (text_.size() < kLongestLine) text_ += byte;
        return;
    }
    if (text_.empty()) return;
    const std::string answer = listener_.line(text_);
    text_.clear();
    if (answer.empty()) return;
    send_on_line(port_, line_, {reinterpret_cast<const uint8_t*>(answer.data()), answer.size()});
}

}  // namespace zn
