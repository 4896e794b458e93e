// The functions that code needs to paint, without those for printers.
#pragma once

#include "platform/drawing/colours.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/icons.h"
#include "platform/drawing/objects.h"
#include "platform/drawing/paint/blits.h"
#include "platform/drawing/paint/shapes.h"
#include "platform/drawing/text/text.h"
#include "platform/geometry.h"
