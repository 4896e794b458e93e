#include "app/panels/backup/backup_choices.h"

#include <gtest/gtest.h>

#include "client/media/backup/package/package_head.h"
#include "common/time/utime.h"
#include "services/storage/stg_device.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

using Choices = BackupChoices;

Choices two_cameras_to_a_stick() {
    Choices choices;
    choices.cameras = 0b101;
    choices.from = 10'000, choices.to = 70'000, choices.moment = 25'300;
    choices.compressor = 3, choices.quality = 80;
    choices.shows_watermark = true;
    choices.device = BackupDevice{DT_REMOVABLE, 0, u'E', u"[E:\\]-stick"};
    choices.folder = u"e:\\monday";
    return choices;
}

TEST(BackupChoices, AreRefusedWithTheReason) {
    const struct {
        void (*change)(Choices&);
        std::u16string reason;
    } cases[] = {
        {[](Choices&) {}, u""},  // not refused, although the size is not known yet
        {[](Choices& c) { c.cameras = 0; }, u"IDS_BAK_NO_CAM"},
        {[](Choices& c) { c.format = kBakAvi; }, u"IDS_BAK_ONE_CAM"},
        {[](Choices& c) { c.format = kBakPackage, c.cameras = 4; }, u""},
        {[](Choices& c) { c.to = c.from; }, u"IDS_BAK_WRONG_TIME"},
        {[](Choices& c) { c.device.reset(); }, u"IDS_BAK_NO_DEVICE"},
        {[](Choices& c) { c.folder = u"D:\\monday"; }, u"IDS_BAK_WRONG_FOLDER"},
        {[](Choices& c) { c.folder = u"monday"; }, u"IDS_BAK_WRONG_FOLDER"},
        {[](Choices& c) { c.folder = u"", c.device->type = DT_CDRW; }, u""},
        {[](Choices& c) { c.size = 0; }, u"IDS_BAK_NOTHING"},
        {[](Choices& c) {
             c.format = kBakPackage, c.cameras = 4;
             c.size = kLargestPackage - package_head_size();
         },
         u""},
        {[](Choices& c) {
             c.format = kBakPackage, c.cameras = 4;
             c.size = kLargestPackage - package_head_size() + 1;
         },
         u"IDS_BAK_TOO_LARGE"},
        {[](Choices& c) { c.format = kBakJpeg, c.size = 0, c.to = 0; }, u""},
    };
    for (const auto& row : cases) {
        Choices choices = two_cameras_to_a_stick();
        row.change(choices);
        EXPECT_EQ(choices.refusal() ? choices.refusal() : u"", row.reason) << &row - cases;
    }
}

TEST(BackupChoices, TheItemHoldsWhatItsFormatUses) {
    Choices choices = two_cameras_to_a_stick();
    choices.size = 5000;
    tagInstBakupItem item = choices.item();
    EXPECT_EQ(std::tuple(item.starttime, item.endtime, item.evtmask, item.audio, item.backupsize),
              std::tuple(10'000, 70'000, ~0u, 1u, 5000u));
    EXPECT_EQ(item.avicps | item.quality | item.watermarkosd, 0u);
    EXPECT_EQ(item.driver + item.path, u"E:\\e:\\monday");
    choices.kinds = 0x2;
    EXPECT_EQ(choices.item().evtmask, 0x202u);
    choices.to = trusted_now() + kDay;
    EXPECT_EQ(choices.item().backupsize, 0u);  // unknown until all is recorded

    choices.format = kBakBmp;
    choices.device = BackupDevice{DT_CDRW | DT_DVDRW, 1, u'F', u"Writer"};
    item = choices.item();
    EXPECT_EQ(
        std::tuple(item.starttime, item.endtime, item.watermarkosd, item.device, item.storagetype),
        std::tuple(25'300, 26'300, 1u, 1, 32u));
    EXPECT_EQ(item.evtmask | item.audio | item.backupsize, 0u);
    EXPECT_EQ(item.driver + item.path, u"Writer");
}

}  // namespace
}  // namespace zn
