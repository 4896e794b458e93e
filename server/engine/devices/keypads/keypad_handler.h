// Serves up to four keypads. Each drives either the consoles or the spot monitor, and may ask for
// their state. Any thread may call.
#pragma once

#include <list>
#include <mutex>

#include "server/engine/devices/lines/line_reader.h"
#include "server/engine/devices/ptz/ptz_hand.h"
#include "server/engine/devices/spot/spot_ptz.h"

namespace zn {

class DvrSvrCtx;
struct KeypadLine;
struct cfgSET_KEYPAD;

class KpdHandler {
 public:
    explicit KpdHandler(DvrSvrCtx& context);

    void Start();
    void Stop();
    // Opens the ports anew with the current keypad settings, if the keypads are being served.
    void UpdateKeypadInfo();

 private:
    void OpenPorts();
    void ClosePorts();
    std::string Hear(const cfgSET_KEYPAD& record, int port, std::string_view text);
    // Called under lock_, except LetGo, which takes it. Keypads count from 1.
    void SetCmd(int keypad, bool for_consoles, const KeypadLine& line);
    void LetGo();
    std::string Status(bool for_consoles) const;
    int GetCurKeypad() const;

    DvrSvrCtx& context_;

    std::mutex lock_;  // guards the five below
    PtzHand hand_;     // moves cameras for the spot monitor's keypads
    SpotPtz spot_ptz_;
    bool moves_on_console_ = false;  // whether the last key for the consoles moves a camera
    // The keypad that drove the consoles last. For 30 seconds after its last key, the spot monitor
    // ignores the keys of other keypads.
    int current_ = 0;
    int64_t last_console_key_ = 0;

    std::mutex ports_lock_;  // guards the two below; taken before lock_
    bool running_ = false;
    std::list<LineReader> ports_;
};

}  // namespace zn
