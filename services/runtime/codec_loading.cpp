#include "services/runtime/codec_loading.h"

#include <memory>

#include "common/plugins/plugin_loader.h"
#include "common/sync/cs.h"

namespace zn {
namespace {

// Remembers where it has found plug-ins, so that no folder is searched again for a type that was
// found.
class SharedLoader {
 public:
    Plugin* load(const char16_t* folder, const char16_t* ending, const ZNGUID* type,
                 const char16_t* base_class) {
        if (!folder || !type) return nullptr;
        CsGuard guard(lock_);
        if (loader_.FindLoc(ending, *type) < 0) loader_.Scan(folder, ending, type, 0);
        Plugin* made = nullptr;
        if (!loader_.LoadById(ending, *type, made)) return nullptr;
        std::unique_ptr<Plugin> object(made);
        return object->IsClassOf(base_class) ? object.release() : nullptr;
    }

 private:
    Cs lock_;  // guards the loader
    PluginLoader loader_;
};

SharedLoader codecs, filters;

}  // namespace

Decoder* znafLoadDecoder(const char16_t* folder, const ZNGUID* type) {
    return static_cast<Decoder*>(codecs.load(folder, u"dec", type, u"Decoder"));
}

Encoder* znafLoadEncoder(const char16_t* folder, const ZNGUID* type) {
    return static_cast<Encoder*>(codecs.load(folder, u"enc", type, u"Encoder"));
}

DeintFilter* znafLoadDeintFilter(const char16_t* folder, const ZNGUID* type) {
    return static_cast<DeintFilter*>(filters.load(folder, u"deint", type, u"DeintFilter"));
}

}  // namespace zn
