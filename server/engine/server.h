// The recorder as its program sees it: one object that makes the parts, starts and stops them in
// their order, and frees them.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace zn {

class DvrEngine;
class DvrSvrCtx;
class IpCamHandler;
class KpdHandler;
class ZnSvrHandler;
struct DB_ALLOC_ITEM;

// Call it from one thread at a time. When a function returns 0, the context's ServerLog::failure()
// says why.
class DvrSvr {
 public:
    DvrSvr();
    virtual ~DvrSvr();

    // Call it once. `drives` are those that could hold the store; recordings go to those marked
    // `in_use`.
    virtual int Init(std::span<const DB_ALLOC_ITEM> drives, uint32_t most_remote, uint32_t oem);
    // 1 when the recorder records; otherwise nothing runs. The port to which consoles connect may
    // open later.
    virtual int Start();
    virtual void Stop();

    // Null before Init.
    DvrSvrCtx* GetSvrCtx() const { return context_.get(); }
    DvrEngine* GetSvrEngine() const { return engine_.get(); }
    ZnSvrHandler* GetSvrHandler() const { return handler_.get(); }

 protected:
    virtual std::unique_ptr<DvrSvrCtx> CreateCtx();
    virtual std::unique_ptr<DvrEngine> CreateEngine(DvrSvrCtx& context);
    virtual std::unique_ptr<ZnSvrHandler> CreateHandler(DvrSvrCtx& context);
    virtual std::unique_ptr<IpCamHandler> CreateIpCamHandler(DvrSvrCtx& context);
    virtual std::unique_ptr<KpdHandler> CreateKpdHandler(DvrSvrCtx& context);

 private:
    std::unique_ptr<DvrSvrCtx> context_;
    std::unique_ptr<DvrEngine> engine_;
    std::unique_ptr<ZnSvrHandler> handler_;
    std::unique_ptr<IpCamHandler> ip_cameras_;
    std::unique_ptr<KpdHandler> keypads_;
};

// The server object of this product's program.
using ZnSvr = DvrSvr;

}  // namespace zn
