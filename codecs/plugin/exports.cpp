// The six functions of a plug-in file.
#include <algorithm>
#include <new>
#include <string_view>

#include "codecs/plugin/codec_plugin.h"

#define EXPORT extern "C" __attribute__((visibility("default")))

using namespace zn;

namespace {

// Copies the text, and fills the rest of the buffer with zeros.
char16_t* put(std::u16string_view text, char16_t* buffer, int size) {
    std::fill_n(buffer, size, u'\0');
    // Stops one short of the size, so a text that is cut still ends with a zero.
    text.copy(buffer, size - 1);
    return buffer;
}

}  // namespace

// The caller provides the memory, and gets the same pointer back.
EXPORT ZNGUID* GetId(ZNGUID* id) { return &(*id = kIdentity.id); }
EXPORT ZNGUID* GetTypeId(ZNGUID* id) { return &(*id = kIdentity.type_id); }
EXPORT ZNVER* GetVer(ZNVER* version) { return &(*version = {1, 0, 0, 1, 0}); }
EXPORT char16_t* GetName(char16_t* name) { return put(kIdentity.name, name, kPluginNameSize); }
EXPORT char16_t* GetDesc(char16_t* description) {
    return put(kIdentity.description, description, kPluginDescSize);
}

// The caller owns the result. Lack of memory becomes null, as an exception must not reach a caller
// through a C interface. Until release, the unique_ptr frees the codec if ResetAllVal throws.
EXPORT Plugin* CreatePlugin() {
    try {
        std::unique_ptr<Codec> codec = make_codec();
        codec->ResetAllVal();
        return codec.release();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
