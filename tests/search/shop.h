// A recorder on the test's own PC, at about noon. Its first camera records all the time: something
// jumps about in the left half of the picture, and nothing ever moves in the right. Alarm input 1
// and till 1 belong to this camera.
#pragma once

#include "tests/devices/wire.h"
#include "tests/serving/served_recorder.h"

namespace zntest {

class Shop {
 public:
    Shop();

    // Starts the recorder. Consoles on this PC then log in as its owner.
    [[nodiscard]] bool Open();
    void Sell(const std::string& product) const;  // for 1.20
    void SetAlarm(bool on) const { recorder.WriteFile("alarm-inputs", on ? "1\n" : "\n"); }

    ServedRecorder recorder;

 private:
    Wire till_;
};

}  // namespace zntest
