#include "tests/search/shop.h"

#include <ctime>

#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/schedules.h"
#include "services/identity/server_info.h"

namespace zntest {
namespace {

using namespace zn;

constexpr int kTillPort = 2;

// Sets the time zone so that it is about noon, because a search covers one day, and midnight must
// be far. The programs inherit the zone.
void make_it_noon() {
    const int hour = std::time(nullptr) / 3600 % 24;
    const int ahead = 12 - hour;
    setenv("TZ",
           ("Etc/GMT" + std::string(ahead > 0 ? "-" : "+") + std::to_string(abs(ahead))).c_str(),
           1);
}

std::string clip() {
    constexpr int kWidth = 176, kHeight = 120, kSide = 24;
    std::string film = "YUV4MPEG2 W176 H120 F10:1 Ip A1:1 C420\n";
    for (int number = 0; number < 5; ++number) {
        std::string picture(kWidth * kHeight * 3 / 2, '\x80');
        for (int y = 40; y < 40 + kSide; ++y)
            picture.replace(y * kWidth + 8 + 8 * number, kSide, kSide, '\xEB');
        film += "FRAME\n" + picture;
    }
    return film;
}

}  // namespace

Shop::Shop() : recorder((make_it_noon(), 2)), till_(recorder, kTillPort) {
    recorder.WriteFile("clip.y4m", clip());
    recorder.WriteFile("cameras", "1: " + recorder.root() + "/clip.y4m\n");
    SetAlarm(false);
    recorder.Change<cfgSET_RECSCHD>([](cfgSET_RECSCHD& schedule) {
        for (auto& day : schedule.items)
            std::ranges::fill(day.tables[0].uIdx, kRecordAlways | kRecordAlarm | kRecordPos);
    });
    recorder.Change<cfgSET_EVT_ARMIN>([](cfgSET_EVT_ARMIN& events) {
        events.items[0] = {.bUse = 1, .uPostRecTime = 1, .cbLinkCam = 1};
    });
    recorder.Change<cfgSET_POS_SETTING_LIST>([](cfgSET_POS_SETTING_LIST& tills) {
        tills = {.items = {{.uLinkCam = 0,
                            .szPosFormat = u"VSI-Pro",
                            .uPosId = 0,
                            .uPort = kTillPort,
                            .uBaudRate = 9600,
                            .uDatabit = 8,
                            .bUse = 1,
                            .uDispTime = 1,
                            .uWaitTime = 5}}};
    });
}

bool Shop::Open() {
    return recorder.Start() && SetServerLoginUser(kOwner.c_str(), kPassword.c_str());
}

void Shop::Sell(const std::string& product) const {
    till_.Send("SALE 000001\r\n" + product +
               " B1.20\r\n***TOTAL B1.20\r\nCASH B5.00\r\nCHANGE B3.80\r\n");
}

}  // namespace zntest
