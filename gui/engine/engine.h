// What nearly every control and panel needs of the engine.
#pragma once

#include "common/drawing/shapes.h"
#include "common/drawing/strings.h"
#include "gui/engine/core/ctrl_skin_engine.h"
#include "gui/engine/drawings/drawing.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/res/ids.h"
