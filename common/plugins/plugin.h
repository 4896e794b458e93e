// What a plug-in file gives the programs that load it, and the base of the objects that it makes.
//
// A plug-in file exports six functions with C linkage. Those with an argument fill the caller's
// record or buffer and return it:
//
//     ZNGUID* GetId(ZNGUID*)          the plug-in's own id
//     ZNGUID* GetTypeId(ZNGUID*)      the codec type that it implements
//     ZNVER* GetVer(ZNVER*)
//     char16_t* GetName(char16_t*)    32 characters with the terminator
//     char16_t* GetDesc(char16_t*)    256 characters with the terminator
//     Plugin* CreatePlugin()          a new object, or null
#pragma once

#include "common/ids/guid.h"
#include "common/ids/version.h"
#include "common/text/zn_string.h"

namespace zn {

constexpr int kPluginNameSize = 32;
constexpr int kPluginDescSize = 256;

// While an object lives, its file stays loaded. Any thread may destroy it.
class Plugin {
 public:
    Plugin() = default;
    virtual ~Plugin();
    Plugin(const Plugin&) = delete;
    Plugin& operator=(const Plugin&) = delete;

    virtual ZNGUID GetId() const = 0;
    virtual ZNGUID GetTypeId() const = 0;
    virtual void GetBaseClassName(ZnStringW& name) const = 0;
    virtual int IsClassOf(const char16_t* base_class) const;

 private:
    friend class PluginLoader;
    void SetPath(const ZnStringW& path) { path_ = path; }

    ZnStringW path_;  // of the file that made the object
};

}  // namespace zn
