// The recorders in "svrdata.xml", with their logins. Consoles only read this file, which an owner
// can write by hand.
#pragma once

#include <vector>

#include "app/context/recorders/app_ctx.h"

namespace zn {

// A recorder is identified by its address, whose case does not matter, and its port. Results are 1
// and 0.
class SvrList {
 public:
    const std::vector<SvrData>& GetSvrs() const { return recorders_; }
    const SvrData* FindSvr(const char16_t* address, uint32_t port) const;
    void AddSvr(const SvrData& recorder);  // replaces the entry of the same recorder
    int RemSvr(const char16_t* address, uint32_t port);

    int LoadFromFile(const char16_t* file);  // when this returns 0, the list is empty
    int SaveToFile(const char16_t* file) const;

 private:
    std::vector<SvrData> recorders_;
};

}  // namespace zn
