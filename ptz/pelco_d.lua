-- #Pelco D
-- Seven bytes: FF, the address, two of command, two of data, and the sum of the five before it.
-- A script stands alone, so that it can be copied to another recorder as one file.

local FASTEST = 0x3F
local RIGHT, LEFT, UP, DOWN = 0x02, 0x04, 0x08, 0x10

-- The two command bytes of each motion, and whether it has a speed for panning and for tilting.
local motions = {
    up = {0, UP, tilt = true},
    down = {0, DOWN, tilt = true},
    left = {0, LEFT, pan = true},
    right = {0, RIGHT, pan = true},
    left_up = {0, LEFT + UP, pan = true, tilt = true},
    left_down = {0, LEFT + DOWN, pan = true, tilt = true},
    right_up = {0, RIGHT + UP, pan = true, tilt = true},
    right_down = {0, RIGHT + DOWN, pan = true, tilt = true},
    movestop = {0, 0},
    zoomin = {0, 0x20},
    zoomout = {0, 0x40},
    focusin = {0x01, 0},
    focusout = {0, 0x80},
    irisopen = {0x02, 0},
    irisclose = {0x04, 0},
}
motions.panstop, motions.tiltstop = motions.movestop, motions.movestop
motions.osd_up, motions.osd_down = motions.up, motions.down
motions.osd_left, motions.osd_right = motions.left, motions.right
motions.osd_enter, motions.osdoff = motions.irisopen, motions.irisclose

-- The code of each order, and the preset's number if the order has a fixed one. Scans and the menu
-- are presets with a meaning of their own.
local SET_PRESET, GO_TO_PRESET = 0x03, 0x07
local orders = {
    setpreset = {SET_PRESET},
    loadpreset = {GO_TO_PRESET},
    aux_on = {0x09},
    aux_off = {0x0B},
    set_pattern_start = {0x1F},
    set_pattern_stop = {0x21},
    runpattern = {0x23},
    focusauto = {0x2B, 0},
    focusmanual = {0x2B, 1},
    irisauto = {0x2D, 0},
    irismanual = {0x2D, 1},
    autopan_start_pos_set = {SET_PRESET, 92},
    autopan_end_pos_set = {SET_PRESET, 93},
    autopan_start = {GO_TO_PRESET, 99},
    autopan_stop = {GO_TO_PRESET, 96},
    osdon = {SET_PRESET, 95},
}

-- Consoles give a speed in ten steps. A larger number is the protocol's own.
local function speed_byte(speed)
    if speed > 10 then return math.min(speed, FASTEST) end
    return math.ceil(math.max(speed, 1) * FASTEST / 10)
end

local function data_of(command, speed, preset)
    local motion, order = motions[command], orders[command]
    if motion then
        local rate = speed_byte(speed)
        return motion[1], motion[2], motion.pan and rate or 0, motion.tilt and rate or 0
    elseif order and (order[2] or preset <= 255) then
        return 0, order[1], 0, order[2] or preset
    end
end

function get_cmdstring(command, address, speed, preset)
    local a, b, c, d = data_of(command, speed, preset)
    if not a then return "" end
    local sum = (address + a + b + c + d) % 256
    return string.format("FF%02X%02X%02X%02X%02X%02X", address % 256, a, b, c, d, sum)
end
