#include "server/engine/devices/keypads/keypad_line.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

#include "services/packets/device_commands.h"

namespace zn {
namespace {

// The numbers that follow a key.
enum Form {
    kPlain,
    kCamera,    // the first camera is 1
    kDivision,  // places on the screen
    kJog,       // below 0: backward
    kAddress,   // of a PTZ camera
    kValue,     // address, value
    kMove,      // address, speed to the right, speed upward
    kMouse,     // to the right, downward
    kButton,
};

constexpr size_t count_of(Form form) {
    if (form == kPlain || form == kButton) return 0;
    return form == kMove ? 3 : form == kValue || form == kMouse ? 2 : 1;
}

constexpr struct Key {
    std::string_view word;
    uint32_t command;
    Form form = kPlain;
    int button = 0;
} kKeys[] = {
    {"status", KeypadLine::kAsksStatus},
    {"watch", kKeyWatch},
    {"login", kKeyLogIn},
    {"logout", kKeyLogOut},
    {"instant-playback", kKeyInstantPlayback},
    {"instant-record", kKeyInstantRecord},
    {"instant-backup", kKeyInstantBackup},
    {"sequence", kKeySequence},
    {"full-screen", kKeyFullScreen},
    {"playback", kKeyPlayback},
    {"search", kKeySearch},
    {"search-events", kKeySearchEvents},
    {"search-sequence", kKeySearchSequence},
    {"search-thumbnails", kKeySearchThumbnails},
    {"search-objects", kKeySearchObjects},
    {"search-tills", kKeySearchTills},
    {"search-start", kKeySearchStart},
    {"setup", kKeySetup},
    {"backup", kKeyBackup},
    {"backup-console", kKeyBackupConsole},
    {"local", kKeyLocalRecorder},
    {"camera", kKeySelect, kCamera},
    {"division", kKeySelect, kDivision},
    {"first", kKeyFirst},
    {"step-back", kKeyStepBack},
    {"play-back", kKeyPlayBack},
    {"play", kKeyPlay},
    {"pause", kKeyPause},
    {"stop", kKeyStop},
    {"step", kKeyStep},
    {"last", kKeyLast},
    {"refresh", kKeyRefresh},
    {"slower", kKeySlower},
    {"faster", kKeyFaster},
    {"jog", kKeyJog, kJog},
    {"keyboard", kKeyKeyboard},
    {"ok", kKeyOk},
    {"cancel", kKeyCancel},
    {"apply", kKeyApply},
    {"enter", kKeyEnter},
    {"escape", kKeyEscape},
    {"ptz-on", kKeyPtzOn},
    {"ptz-off", kKeyPtzOff},
    {"move", kKeyMove, kMove},
    {"iris-open", kKeyIrisOpen, kAddress},
    {"iris-close", kKeyIrisClose, kAddress},
    {"zoom-in", kKeyZoomIn, kAddress},
    {"zoom-out", kKeyZoomOut, kAddress},
    {"focus-in", kKeyFocusIn, kAddress},
    {"focus-out", kKeyFocusOut, kAddress},
    {"preset", kKeyPreset, kValue},
    {"set-preset", kKeySetPreset, kValue},
    {"tour", kKeyTour, kValue},
    {"pattern", kKeyPattern, kValue},
    {"record-pattern", kKeyRecordPattern, kValue},
    {"aux-on", kKeyAuxOn, kValue},
    {"aux-off", kKeyAuxOff, kValue},
    {"spot-1", kKeySpot1, kAddress},
    {"spot-2", kKeySpot2, kAddress},
    {"mouse", kKeyMouse, kMouse},
    {"left-down", kKeyMouseButtons, kButton, kLeftButtonDown},
    {"left-up", kKeyMouseButtons, kButton, kLeftButtonUp},
    {"right-down", kKeyMouseButtons, kButton, kRightButtonDown},
    {"right-up", kKeyMouseButtons, kButton, kRightButtonUp},
};

int directions(int right, int up) {
    return (right < 0) * kTowardsLeft | (right > 0) * kTowardsRight | (up > 0) * kTowardsTop |
           (up < 0) * kTowardsBottom;
}

using Words = std::vector<int32_t>;

std::optional<Words> data_of(const Key& key, const Words& n) {
    constexpr int kLastAddress = 255;
    const bool has_address = key.form == kAddress || key.form == kValue || key.form == kMove;
    if (has_address && (n[0] < 0 || n[0] > kLastAddress)) return std::nullopt;
    if ((key.form == kCamera || key.form == kDivision) && n[0] < 1) return std::nullopt;
    switch (key.form) {
        case kCamera:
            return Words{0, n[0] - 1};
        case kDivision:
            return Words{n[0], -1};
        case kJog:
            return Words{n[0] >= 0, std::abs(n[0])};
        case kMove:
            return Words{n[0] | directions(n[1], n[2]) << 16, std::abs(n[1]), std::abs(n[2])};
        case kMouse:
            return Words{directions(n[0], -n[1]), std::abs(n[0]), std::abs(n[1])};
        case kButton:
            return Words{key.button};
        default:
            return n;
    }
}

}  // namespace

std::optional<KeypadLine> read_keypad_line(std::string_view text) {
    std::istringstream words{std::string(text)};
    KeypadLine line;
    std::string word;
    if (!(words >> line.recorder >> line.keypad >> word)) return std::nullopt;
    const Key* const key = std::ranges::find(kKeys, word, &Key::word);
    if (key == std::end(kKeys)) return std::nullopt;

    Words numbers;
    for (int16_t number; numbers.size() < count_of(key->form); numbers.push_back(number)) {
        if (!(words >> number)) return std::nullopt;
    }
    const std::optional<Words> data = data_of(*key, numbers);
    if (!data || words >> word) return std::nullopt;
    line.command = key->command;
    const auto* const bytes = reinterpret_cast<const uint8_t*>(data->data());
    line.data.assign(bytes, bytes + data->size() * sizeof(int32_t));
    return line;
}

}  // namespace zn
