#include "server/engine/devices/lines/line_reader.h"

#include "common/time/clocks.h"
#include "server/engine/context/log/server_log.h"

namespace zn {

using platform::SerialPort;

LineReader::LineReader(ServerLog& log, const char16_t* device, const SerialLine& line,
                       Listener listener)
    : log_(log), device_(device), line_(line), listener_(std::move(listener)) {
    const bool makes_sense = port_.configure(line.settings);
    if (makes_sense) port_.open(line.port);
    if (!port_.is_plugged()) {
        log.WriteLog(kLogCritical, kLogSystem, u"the %s's port COM%d cannot be opened: %s.", device,
                     line.port, why_closed(line.port));
    }
    if (makes_sense) thread_.Post([this] { Run(); });
}

void LineReader::Stop() {
    port_.interrupt();
    thread_.Stop();
}

void LineReader::Run() {
    uint8_t bytes[kLongestLine];
    for (int count; (count = port_.read(bytes, Patience())) != SerialPort::kInterrupted;) {
        const int64_t now = hqtime_now_ms();
        if (count == SerialPort::kLost) {
            log_.WriteLog(kLogCritical, kLogSystem, u"the %s's port COM%d is gone.", device_,
                          line_.port);
        }
        for (int i = 0; i < count; i++) Take(listener_.text(bytes[i]));
        if (count > 0) {
            silent_at_ = now + kLongestPause;
        } else if (count == SerialPort::kLost || (silent_at_ && now >= silent_at_)) {
            silent_at_ = 0;
            Take('\n');
            listener_.pause(count == SerialPort::kLost);
        }
    }
}

int LineReader::Patience() const {
    const int asked = listener_.pass();
    if (!silent_at_) return asked;
    const int left = std::max<int64_t>(silent_at_ - hqtime_now_ms(), 0);
    return asked == SerialPort::kNoLimit ? left : std::min(asked, left);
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
