// All elements of a skin, as the skin engine reads them.
#pragma once

#include "gui/res/elements/bars.h"
#include "gui/res/elements/drawings.h"
#include "gui/res/elements/texts.h"
#include "gui/res/elements/windows.h"
