#include "server/engine/context/capture/encoders.h"

#include "common/plugins/plugin_loader.h"
#include "media/records/codec_types.h"
#include "server/engine/context/log/server_log.h"

namespace zn {
namespace {

// A kind of encoder, and what the log says about it.
struct Kind {
    ZNGUID type, id;
    const char16_t *not_found, *invalid, *loaded;
};

constexpr Kind kRecord{
    kRecordedFormat,
    {0x9067A0DA, 0x18B7, 0x45FF, {0xB7, 0x41, 0x84, 0xE2, 0x89, 0xA2, 0x3C, 0x40}},
    u"default local recording codec's are not found.",
    u"invalid local recording codec.(camera: %d)",
    u"%d local recording codec(s) loaded"};
constexpr Kind kRemote{
    kLiveFormat,
    {0xD37BDD57, 0x2B8B, 0x441E, {0xB3, 0xED, 0x62, 0x4D, 0x68, 0x09, 0xFF, 0xA6}},
    u"default remote live codec's are not found.",
    u"invalid remote live codec.(camera: %d)",
    u"%d remote live codec(s) loaded"};
constexpr Kind kAudio{
    kSoundFormat,
    {0x634F22C1, 0xA016, 0x429F, {0xAE, 0xC8, 0x87, 0xA0, 0x9C, 0x3A, 0x87, 0x16}},
    u"default audio codec's are not found.",
    u"invalid Audio codec.(audio id: %d)",
    u"%d audio codec(s) loaded"};

// One of the encoders that each channel gets.
struct Use {
    Encoders::List& list;
    const char16_t* not_loaded;
};

// A channel has all its encoders or none.
int load(const Kind& kind, std::initializer_list<Use> uses, int channels, ServerLog& log) {
    PluginLoader loader;
    if (!loader.Scan(u"codec", u"enc", &kind.type, 0) || loader.LocCount() == 0) {
        log.WriteLog(kLogCritical, kLogSystem, kind.not_found);
        return 0;
    }
    const auto add = [&](const Use& use, int channel) {
        Plugin* made = nullptr;
        loader.LoadById(kind.id, made);
        std::unique_ptr<Plugin> plugin(made);
        if (!plugin || !plugin->IsClassOf(u"Encoder")) {
            log.WriteLog(kLogCritical, kLogSystem, plugin ? kind.invalid : use.not_loaded,
                         channel + 1);
            return false;
        }
        use.list[channel].reset(static_cast<Encoder*>(plugin.release()));
        return true;
    };

    for (const Use& use : uses) use.list.resize(channels);
    int loaded = 0;
    for (int channel = 0; channel < channels; channel++) {
        bool all = true;
        for (const Use& use : uses) all = all && add(use, channel);
        if (all) {
            loaded++;
        } else {
            for (const Use& use : uses) use.list[channel].reset();
        }
    }
    log.WriteLog(kLogNormal, kLogSystem, kind.loaded, loaded);
    return 1;
}

}  // namespace

int Encoders::LoadRecordCodec(int cameras, ServerLog& log) {
    return load(kRecord,
                {{record_, u"loading default local recording codec.(camera: %d)"},
                 {prealarm_, u"loading default local prealarm recording codec.(camera: %d)"}},
                cameras, log);
}

int Encoders::LoadRemoteCodec(int cameras, ServerLog& log) {
    return load(kRemote, {{remote_, u"loading remote live codec.(camera: %d)"}}, cameras, log);
}

int Encoders::LoadAudioCodec(int inputs, ServerLog& log) {
    return load(kAudio, {{audio_, u"loading default audio codec.(audio id: %d)"}}, inputs, log);
}

}  // namespace zn
