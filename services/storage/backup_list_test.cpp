#include "services/storage/backup_list.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "services/storage/backup_list_lock.h"

namespace zn {
namespace {

using Job = ListedBackup;

std::vector<Job> listed() {
    std::vector<Job> jobs;
    EXPECT_TRUE(edit_backup_list([&](const Job& job) {
        jobs.push_back(job);
        return ListedJob::kKept;
    }));
    return jobs;
}

TEST(BackupList, GivesBackWhatWasAddedAndIsGoneWhenItIsEmpty) {
    fs_del_file(backup_list_path().c_str());
    EXPECT_TRUE(listed().empty());
    std::vector<Job> jobs;
    for (int i = 0; i < 3; ++i) {
        Job job;
        job.svrname = u"Shop <" + std::u16string(1, u'0' + i) + u">";
        job.ipv4 = u"10.0.0.7", job.port = 12000;
        job.id = u"owner", job.pwd = i == 1 ? u"" : u"let me in";
        job.path = u"E:\\a&b", job.driver = u"E:\\";
        job.cambit = uint64_t{1} << 63;
        job.device = job.avicps = -1;
        job.backuptype = job.evtmask = job.audio = 0xFFFFFFFF;
        job.quality = 90;
        job.watermark = job.watermarkosd = job.frameinfoosd = job.storagetype = i;
        job.backupsize = uint64_t{5} << 40;
        job.starttime = 63'900'000'000'000, job.endtime = job.starttime + 1;
        job.number = -1, job.begun = 2, job.folder = u"E:\\a";
        job.orderer = u"clerk", job.orderer_password = u"his own";
        ASSERT_TRUE(add_to_backup_list(job));
        jobs.push_back(job);
    }
    EXPECT_EQ(listed(), jobs);

    EXPECT_TRUE(edit_backup_list([](Job& job) {
        if (job.storagetype == 0) return ListedJob::kRemoved;
        job.pwd = u"changed";
        return job.storagetype == 1 ? ListedJob::kChanged : ListedJob::kKept;
    }));
    jobs.erase(jobs.begin());
    jobs[0].pwd = u"changed";
    EXPECT_EQ(listed(), jobs);

    EXPECT_TRUE(edit_backup_list([](const Job&) { return ListedJob::kRemoved; }));
    EXPECT_FALSE(fs_is_exist(backup_list_path().c_str()));
}

TEST(BackupList, ADamagedListTakesNewJobsAndIsKeptAside) {
    const std::u16string path = backup_list_path();
    ASSERT_TRUE(fs_replace_file(path.c_str(), "", 0));
    EXPECT_TRUE(listed().empty());
    const std::u16string torn = u"\xFEFF<proj><znbak><svrlist><svr port=\"1\"/><svr po";
    ASSERT_TRUE(fs_replace_file(path.c_str(), torn.data(), torn.size() * sizeof torn[0]));
    EXPECT_TRUE(add_to_backup_list({}));
    EXPECT_GE(listed().size(), 2u);
    EXPECT_TRUE(fs_is_exist((path + u".bad").c_str()));
    fs_del_file(path.c_str());
}

}  // namespace
}  // namespace zn
