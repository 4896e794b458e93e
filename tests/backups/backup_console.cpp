#include "tests/backups/backup_console.h"

#include "media/core/local/local_source.h"
#include "services/identity/messages.h"
#include "tests/session/logged_in.h"

namespace zntest {

BackupConsole::BackupConsole(const RealRecorder& recorder, uint32_t way) {
    EXPECT_TRUE(eventually([&] {
        session.Close();
        return log_in(session, recorder);
    })) << recorder.output();
    Connect(way, platform::format(u"127.0.0.1:%u", recorder.port()));
}

BackupConsole::BackupConsole(const std::u16string& native_backup) {
    constexpr char16_t kKey[] = u"1.2.3.4:1000002";
    session.SetType(kSessionBackupFolder);
    session.SetZnbPath(native_backup.c_str());
    EXPECT_TRUE(ConnectDvrSvr(&session, kKey));
    Connect(kMediaBackupDatabase, kKey);
}

void BackupConsole::Connect(uint32_t way, const std::u16string& address) {
    window_.handler = [this](uint32_t message, Param result, Param) -> Param {
        if (message == g_uStoppedBackup)
            told_ += result == kBakDone         ? "done"
                     : result == kBakUnfinished ? "interrupted"
                                                : "failed";
        if (message == g_uForceClosedBackup) told_ += "cancelled";
        return 0;
    };
    process.SetCbFunc([](MdProc* from, uint32_t id, Param record, Param) {
        EXPECT_EQ(id, kMdEnded);
        delete reinterpret_cast<MdEnd*>(record);
        ++static_cast<Process*>(from)->ends;
    });
    process.SetSrc(CreateMediaSrc(kMediaSource | kMediaBackup | way, u"", u"", address.c_str(),
                                  kDefaultListenKey),
                   1);
    EXPECT_TRUE(ConnectMedia(&process, session.GetPassport(), 0, 8000));
    EXPECT_TRUE(eventually([&] { return process.GetSrc()->State() == kConnected; }));
}

void BackupConsole::Start(const BakupItem& job, const std::function<void()>& before_blocks) {
    ASSERT_TRUE(manager.SetBackupItem(&job, 1, 0));
    ASSERT_TRUE(process.InitBackup(&manager, job.path));
    if (before_blocks) before_blocks();
    ASSERT_TRUE(StartAudioMedia(&process, job.cameras));
    ASSERT_TRUE(StartMedia(&process, job.cameras, job.start, job.end, 1));
}

std::string BackupConsole::WaitForEnd() {
    EXPECT_TRUE(eventually([&] {
        for (platform::MSG message; take_message(message);) dispatch_message(message);
        const int burn = manager.GetStarburnSts();
        return !told_.empty() && process.ends && (burn == kBurnIdle || burn == kBurnFinished);
    }));
    EXPECT_EQ(process.ends.exchange(0), 1);
    return std::exchange(told_, {});
}

int BackupConsole::Process::onSrcChanged(int count) {
    MdProcBak::onSrcChanged(count);
    if (GetPrgsTime() && IsBakState(kProcRunning, 1) && after_first_picture)
        std::exchange(after_first_picture, nullptr)();
    return 1;
}

}  // namespace zntest
