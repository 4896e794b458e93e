#include <gtest/gtest.h>

#include "client/session/module/outside_module.h"
#include "client/session/session.h"

namespace zn {
namespace {

struct Module : IModuleBase, IModuleConnection {
    int CreateObject(const ModuleRequest*, IModuleConnection** made) override {
        *made = this;
        calls += "create ";
        return 0;
    }
    void Release() override { calls += "release "; }
    void Disconnect() override { calls += "disconnect "; }
    void SetEventSink(IModuleEvents* sink) override { events = sink; }
    int Connect(const ModuleConnectRecord* asked) override {
        record = *asked;
        if (at_once) events->OnConnectResult(0);
        return 0;
    }

    std::string calls;
    ModuleConnectRecord record{};
    IModuleEvents* events = nullptr;
    bool at_once = false;
};

TEST(ModuleSession, FollowsWhatTheModuleReports) {
    Module module;
    {
        ZnSession session;
        session.SetType(kSessionModule);
        session.SetModuleBase(&module);
        EXPECT_FALSE(session.ConnectAsync(u"10.0.0.7:80", 0));
        session.SetSvrType(kServerModule);
        session.SetModuleBase(&module);
        session.SetUserID(u"ann");
        ASSERT_TRUE(session.ConnectAsync(u"10.0.0.7:80", 0));
        EXPECT_EQ(std::u16string(module.record.address) + module.record.user, u"10.0.0.7ann");
        EXPECT_EQ(module.record.port, 80u);
        module.events->OnConnectResult(1);
        EXPECT_EQ(session.State(), kConnecting);
        module.events->OnConnectResult(0);
        EXPECT_TRUE(session.IsConnected() && session.IsLogined() && !session.GetSvrInfo());
        module.events->OnConnectionEvent(IModuleEvents::kDisconnected);
        EXPECT_EQ(session.State(), kNotConnected);
        module.at_once = true;
        EXPECT_TRUE(session.Connect(u"10.0.0.7:80", 0) && session.IsConnected());
    }
    EXPECT_EQ(module.calls, "create disconnect release ");
}

}  // namespace
}  // namespace zn
