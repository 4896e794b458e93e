// Motion records of the first version had five zones for each camera and no schedule.
#pragma once

#include "config/records/events.h"

namespace zn {

// Gives such a record five zones for each kind of day. False when it is up to date.
bool UpgradeMotionSetup(cfgSET_MOTION& motion);

}  // namespace zn
