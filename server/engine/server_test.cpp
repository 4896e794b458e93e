#include "server/engine/server.h"

#include <gmock/gmock.h>

#include "server/engine/context/context.h"
#include "server/engine/network/handler.h"
#include "server/engine/recording/engine.h"

namespace zn {
namespace {

std::string calls;
bool engine_starts = true;

// Parts that only note which of their functions are called. The handler's Start returns 0, which
// must not keep the recorder from recording.
struct Context : DvrSvrCtx {
    ~Context() override { calls += "~context"; }
    int Init(std::span<const DB_ALLOC_ITEM>, uint32_t, uint32_t) override { return 1; }
};
struct Engine : DvrEngine {
    using DvrEngine::DvrEngine;
    ~Engine() override { calls += "~engine "; }
    int Start() override { return calls += "+engine ", engine_starts; }
    void Stop() override { calls += "-engine "; }
};
struct Handler : ZnSvrHandler {
    using ZnSvrHandler::ZnSvrHandler;
    ~Handler() override { calls += "~handler "; }
    int Start() override { return calls += "+handler ", 0; }
    void Stop() override { calls += "-handler "; }
};
struct Server : DvrSvr {
    std::unique_ptr<DvrSvrCtx> CreateCtx() override { return std::make_unique<Context>(); }
    std::unique_ptr<DvrEngine> CreateEngine(DvrSvrCtx& context) override {
        return std::make_unique<Engine>(context);
    }
    std::unique_ptr<ZnSvrHandler> CreateHandler(DvrSvrCtx& context) override {
        return std::make_unique<Handler>(context);
    }
};

TEST(DvrSvr, RecordsWithoutItsPortAndFreesTheContextLast) {
    {
        Server server;
        ASSERT_TRUE(server.Init({}, 10, 2));
        engine_starts = false;
        EXPECT_FALSE(server.Start());
        EXPECT_EQ(std::exchange(calls, ""), "+engine -handler -engine ");
        engine_starts = true;
        EXPECT_TRUE(server.Start());
        EXPECT_EQ(std::exchange(calls, ""), "+engine +handler ");
    }
    EXPECT_EQ(calls, "-handler -engine ~handler ~engine ~context");
}

TEST(DvrSvr, MakesNothingElseWithoutAContext) {
    struct : DvrSvr {
        std::unique_ptr<DvrSvrCtx> CreateCtx() override { return nullptr; }
    } server;
    EXPECT_FALSE(server.Init({}, 10, 2));
    EXPECT_FALSE(server.GetSvrEngine() || server.GetSvrHandler() || server.Start());
}

}  // namespace
}  // namespace zn
