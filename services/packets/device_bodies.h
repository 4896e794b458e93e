// Bodies for the recorder's devices: cameras that turn, monitors, the board, and the tills.
#pragma once

#include "common/types.h"
#include "services/packets/packet.h"

namespace zn {

struct PKB_PTZ_REQ {
    int32_t camera;
    uint32_t command, value;
};

// Shows one camera on a whole spot monitor, or ends that when `on` is 0.
struct PKB_SPOT_FULL_EVENT_REQ {
    int32_t output = 0, camera = 0;
    uint16_t state = 0;
    int32_t dwell_seconds = 0, on = 0;
    void fields(Fields& f) { f(output, camera, state, dwell_seconds, on); }
};

struct PKB_ALARM_OUT_REQ {
    int32_t output;
    uint32_t state;
};

// A camera and its place on a divided screen.
struct CAM_INFO {
    uint32_t camera = 0;
    uint16_t position = 0;
    void fields(Fields& f) { f(camera, position); }
};

constexpr size_t kMostCameraPlaces = 16;

struct PKB_SPOT_DISP_CAM_REQ {
    std::vector<CAM_INFO> places;  // at most kMostCameraPlaces

    void fields(Fields& f) {
        constexpr size_t kPlaceSize = 6;
        f.counted<uint16_t>(places);
        f.require(places.size() <= kMostCameraPlaces);
        if (f.ok()) f.unused((kMostCameraPlaces - places.size()) * kPlaceSize);
    }
};

// What the board's own video output shows.
struct PKB_CAM_VIP_REQ {
    uint16_t division = 0;
    std::vector<CAM_INFO> places;

    void fields(Fields& f) {
        f(division);
        f.counted<uint16_t>(places);
    }
};

struct PKB_VID_ADJ_REQ {
    int32_t camera = 0;
    uint32_t item = 0;
    uint8_t value = 0;
    void fields(Fields& f) { f(camera, item, value); }
};

// Asks for one page of the transactions that match.
struct PKB_POS_TRS_REQ {
    int32_t terminal = 0;  // counted from 1, as `camera` is
    int32_t camera = 0;
    utime from = 0, to = 0;
    int32_t first_row = 0, last_row = 0;  // counted from 1
    std::u16string text;
    // Where to look for `text`: "ItemName", "ItemUnitCost", "Seller", "TOTAL" or "CASH", or "" for
    // the lines as they were printed.
    std::u16string field;
    uint32_t rows_per_page = 0;

    void fields(Fields& f) {
        f(terminal, camera, from, to, first_row, last_row);
        f.text(text, 30);
        f.text(field, 20);
        f(rows_per_page);
    }
};

struct PosTransaction {
    uint64_t key = 0;
    uint64_t number = 0;  // consoles have no use for it
    int32_t camera = 0, terminal = 0;
    utime time = 0;
    double cash = 0, total = 0;
    std::u16string seller, note;

    void fields(Fields& f) {
        f(key, number, camera, terminal, time, cash, total);
        f.text(seller, 30);
        f.text(note, 30);
    }
};

struct PKB_POS_TRS_RSP {
    uint32_t found = 0;  // on all pages
    uint32_t rows_per_page = 0;
    std::vector<PosTransaction> transactions;
    bool search_failed = false;  // sent as four more bytes at the end

    void fields(Fields& f) {
        f(found, rows_per_page);
        f.counted(transactions);
        if (f.reading()) search_failed = f.more(4);
        if (search_failed) f.filler(4);
    }
};

// The lines of one transaction.
struct PKB_POS_TRS_ITEM_REQ {
    uint64_t key = 0;
    int32_t terminal = 0;
    utime from = 0, to = 0;
    void fields(Fields& f) { f(key, terminal, from, to); }
};

struct PosReceiptLine {
    int32_t numbers[4] = {};  // consoles have no use for them
    std::u16string product;
    double unit_cost = 0;
    int32_t quantity = 0;
    utime time = 0;
    std::u16string note, short_note;

    void fields(Fields& f) {
        f(numbers);
        f.text(product, 100);
        f(unit_cost, quantity, time);
        f.text(note, 100);
        f.text(short_note, 20);
    }
};

struct PKB_POS_TRS_ITEM_RSP {
    uint64_t key = 0;
    std::vector<PosReceiptLine> lines;
    bool search_failed = false;  // sent as four more bytes at the end

    void fields(Fields& f) {
        f(key);
        f.counted(lines);
        if (f.reading()) search_failed = f.more(4);
        if (search_failed) f.filler(4);
    }
};

}  // namespace zn
