// Asks the recorder what it has recorded, and keeps calendar, time panel and timeline on one day.
#pragma once

#include <memory>

#include "media/base/models.h"
#include "services/packets/store_bodies.h"

namespace zn {

class PlbFrame;

class Days {
 public:
    explicit Days(PlbFrame& frame) : frame_(frame) {}

    // The last answer; null before the first.
    std::shared_ptr<const PKB_TIMELINE_RSP> timeline() const { return timeline_; }

 private:
    PlbFrame& frame_;
    std::shared_ptr<const PKB_TIMELINE_RSP> timeline_;
};

}  // namespace zn
