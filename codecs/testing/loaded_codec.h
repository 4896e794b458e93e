// A codec from its plug-in file in the folder "codec", as the programs load it.
#pragma once

#include <memory>

#include "common/plugins/plugin_loader.h"
#include "media/base/codec.h"

namespace zntest {

// Null when there is no such file or it holds no such codec.
template <class Codec>
std::unique_ptr<Codec> load_codec(const char16_t* file) {
    zn::PluginLoader loader;
    loader.Scan(u"codec", nullptr, nullptr, 0);
    for (int i = 0; i < loader.LocCount(); ++i) {
        if (!loader.Loc(i)->path.str().ends_with(file)) continue;
        zn::Plugin* object = nullptr;
        loader.Load(i, object);
        return std::unique_ptr<Codec>(dynamic_cast<Codec*>(object));
    }
    return nullptr;
}

}  // namespace zntest
