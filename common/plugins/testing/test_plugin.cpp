#include <cstring>
#include <new>

#include "common/plugins/plugin.h"

using namespace zn;

// A test can set this function. `operator delete` calls it at its end, when the object is gone but
// code of this file still runs. So the test can check that the file is still loaded then.
extern "C" void (*at_the_end)();
void (*at_the_end)() = nullptr;

namespace {

constexpr ZNGUID kId = {1, 2, 3, {4}}, kTypeId = {5, 6, 7, {8}};

struct TestPlugin : Plugin {
    ZNGUID GetId() const override { return kId; }
    ZNGUID GetTypeId() const override { return kTypeId; }
    void GetBaseClassName(ZnStringW& name) const override { name = u"Decoder"; }
    static void operator delete(void* object) {
        ::operator delete(object);
        if (at_the_end) at_the_end();
    }
};

char16_t* put(char16_t* out, const char16_t (&text)[5]) {
    std::memcpy(out, text, sizeof text);
    return out;
}

}  // namespace

extern "C" {
ZNGUID* GetId(ZNGUID* id) { return &(*id = kId); }
ZNGUID* GetTypeId(ZNGUID* id) { return &(*id = kTypeId); }
ZNVER* GetVer(ZNVER* version) { return &(*version = {1, 0, 0, 1, 0}); }
char16_t* GetName(char16_t* name) { return put(name, u"name"); }
#ifndef WITHOUT_DESCRIPTION
char16_t* GetDesc(char16_t* description) { return put(description, u"desc"); }
#endif
Plugin* CreatePlugin() { return new TestPlugin; }
}
