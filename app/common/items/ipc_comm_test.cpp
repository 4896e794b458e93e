#include "app/common/items/ipc_comm.h"

#include <gtest/gtest.h>

#include "common/sync/objects.h"
#include "gui/engine/application/win_app.h"
#include "platform/testing/test_aid.h"
#include "platform/windows/clock.h"

namespace zn {
namespace {

TEST(IpcComm, AnItemCanBeReadForAMinuteAndIsThenWiped) {
    const WinApp app;
    TestClock clock;
    IpcComm writer, other;
    IpcSvrItem recorder;
    recorder.SetAddr(0x0A000007, 12000);
    IpcLogin login;
    login.SetUser(u"anna", u"secret");
    ASSERT_EQ(writer.AddCommItem(login), 1000);
    clock.advance(30'000);
    ASSERT_EQ(other.AddCommItem(recorder), 1001);
    EXPECT_EQ(writer.GetCommItem(1001)->GetIpv4(), 0x0A000007u);
    EXPECT_EQ(dynamic_cast<IpcLogin&>(*other.GetCommItem(1000)).GetPwd(),
              std::u16string(u"secret"));

    const Handle memory = shm_alloc_exist(u"zn IpcComm 1000");
    void* const view = shm_attach(memory);
    const std::u16string_view block(static_cast<char16_t*>(view), shm_size(memory) / 2);
    EXPECT_EQ(block.find(u"secret"), block.npos);
    clock.advance(30'000);
    run_pending_messages();
    EXPECT_EQ(block.find_first_not_of(u'\0'), block.npos);
    EXPECT_TRUE(!other.GetCommItem(1000) && other.GetCommItem(1001));
    shm_detach(view);
    shm_free(memory);
}

// Writes an item, and then stops while it holds the mutex for picking the next number.
const zntest::Part holds_item("holds_item", [](zntest::Channel& parent) {
    const WinApp app;
    parent.say(std::to_string(GetIpcComm()->AddCommItem(IpcSvrItem())));
    parent.say(evt_timewait(mtx_create(u"zn IpcComm"), 0) ? "picks" : "waits");
    return parent.hear().empty();
});

TEST(IpcComm, AKilledProgramLeavesNeitherItemNorLock) {
    const WinApp app;
    zntest::Process other("holds_item");
    ASSERT_EQ(other.hear(), "1000");
    ASSERT_EQ(other.hear(), "picks");
    EXPECT_TRUE(GetIpcComm()->GetCommItem(1000));
    // While this handle is open, the mutex outlives its killed owner, and AddCommItem below has to
    // take it over.
    const Handle picking = mtx_create(u"zn IpcComm");
    other.kill();
    EXPECT_FALSE(GetIpcComm()->GetCommItem(1000));
    EXPECT_EQ(IpcComm().AddCommItem(IpcSvrItem()), 1000);
    mtx_destroy(picking);
}

TEST(IpcComm, RefusesWhatDoesNotFit) {
    const Handle small = shm_alloc(u"zn IpcComm 1005", 8);
    EXPECT_FALSE(GetIpcComm()->GetCommItem(1005) || GetIpcComm()->GetCommItem(IpcComm::kNoItem));
    shm_free(small);
    IpcLogin login;
    login.SetUser(std::u16string(256, u'a').c_str(), u"");
    EXPECT_EQ(GetIpcComm()->AddCommItem(login), IpcComm::kNoItem);
}

}  // namespace
}  // namespace zn
