// Which cameras the display shows, and in which division: those selected on the timeline while
// playing back, and one of them while searching.
#pragma once

#include "common/types.h"

namespace zn {

class PlbFrame;

class Views {
 public:
    explicit Views(PlbFrame& frame) : frame_(frame) {}

    void SetDiv(int division);
    int default_division() const { return default_division_; }  // for the local recorder's cameras
    // Each takes all other cameras off the display.
    void AssignCams(uint64_t cameras);  // from position 0 on
    void ReassignSelCams();             // the timeline's selection
    void AssignCamToAllPos(int camera);

 private:
    PlbFrame& frame_;
    int default_division_ = 16;
};

}  // namespace zn
