// A recorder's keypad, as a console sees it: its keys become commands, and the keypad is told what
// the console in front does. Each console that a keypad can control derives from this, with a table
// of its own keys.
//
// The keys for playing, for dialogs and for the mouse are the same everywhere, and handled here.
#pragma once

#include <cstring>
#include <span>

#include "config/records/devices.h"
#include "gui/engine/desktop.h"
#include "media/base/models.h"
#include "services/packets/device_commands.h"
#include "services/packets/notification_bodies.h"

namespace zn {

class ZnSession;

// What the keypad shows of the console.
enum KeypadStatus : uint16_t {
    kKeypadWatch = 1,
    kKeypadPlayback = 3,
    kKeypadSearch = 4,
    kKeypadSetup = 5,
    kKeypadInstantRecord = 7,
    kKeypadInstantPlayback = 8,
    kKeypadCycling = 9,
    kKeypadFullScreen = 10,
    kKeypadPtz = 14,
};

class Keypad {
 public:
    struct Key {
        uint32_t code;  // a KeypadCommand
        uint32_t command;
        Param first = 0;
    };

    // The table `keys` must outlive this object. press() sends the commands of these keys even
    // when no keypad is set up or the frame is not active.
    Keypad(const CWnd& frame, std::span<const Key> keys) : frame_(frame), keys_(keys) {}
    virtual ~Keypad() = default;

    void take_setup(const cfgSET_KEYPAD& setup);
    // For kNotifyKeypad. Enter, Escape and the mouse work only from a keypad of this PC's recorder.
    void press(const ipkey& recorder, const PKB_KPD_CMD_ASK& key);

    // These report to the current recorder, and only while is_listening().
    void report_status() const;
    void report_camera(int camera) const;  // -1 for none
    void report_division(int division) const;
    void report_top_app() const;  // all three, and which console this is

 protected:
    // A keypad is in use, and the frame is active.
    bool is_listening() const { return in_use_ && frame_.IsTopParentActive(); }

    // The key's data as a record. Bytes that are missing are 0.
    template <class Record>
    static Record data_of(const PKB_KPD_CMD_ASK& key) {
        Record record{};
        if (!key.data.empty())
            memcpy(&record, key.data.data(), std::min(sizeof record, key.data.size()));
        return record;
    }

    virtual KeypadStatus status() const = 0;
    virtual int selected_camera() const { return -1; }
    virtual int division() const { return -1; }
    // Called while is_listening(), and only when a user is logged in at the current recorder.
    virtual void choose_camera(int /*camera*/) {}
    // Called for any key that is not known here, even when the console is not listening.
    virtual void other_key(const PKB_KPD_CMD_ASK& /*key*/) {}

 private:
    ZnSession* listener() const;
    bool play(uint32_t code) const;
    void select(const PKB_KPD_CMD_ASK& key);
    bool make_input(const PKB_KPD_CMD_ASK& key, bool allowed) const;

    const CWnd& frame_;
    const std::span<const Key> keys_;
    bool in_use_ = false;
};

}  // namespace zn
