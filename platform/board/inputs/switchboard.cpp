#include "platform/board/inputs/switchboard.h"

#include <algorithm>
#include <iterator>

#include "platform/board/inputs/drawn_scene.h"
#include "platform/board/inputs/streams/opening.h"
#include "platform/board/inputs/streams/stream_input.h"

namespace platform::board {
namespace {

bool is_stream(const Source& source) {
    using enum Source::Kind;
    return source.kind == kClip || source.kind == kDevice || source.kind == kNetwork;
}

}  // namespace

Switchboard::~Switchboard() {
    Sources none;
    none.fill({Source::Kind::kOff, ""});
    connect(none);
    for (const auto& stream : leaving_) stream->join();
}

bool Switchboard::connect(Sources sources) {
    using enum Source::Kind;
    const Source unnamed{std::ranges::any_of(sources, is_stream) ? kOff : kDrawn, ""};
    bool complete = true;
    for (int camera = 0; camera < kBoardCameras; ++camera) {
        const bool is_named = sources[camera].kind != kUnnamed;
        if (!is_named && is_stream(sources_[camera]))
            notice_(camera, "is not connected any more: the file \"cameras\" has no line for it");
        if (!is_named) sources[camera] = unnamed;
        const bool known = sources_[camera] == sources[camera];
        if (inputs_[camera] && known) continue;
        {
            // Stored before the stream starts, because tell_trouble() finds the camera by its
            // source.
            const std::lock_guard lock(mutex_);
            sources_[camera] = sources[camera];
        }
        std::shared_ptr<Input> input = make_input(camera, sources[camera]);
        if (!input && is_stream(sources[camera])) {
            complete = false;
            if (!known)
                tell_trouble(sources[camera], "gives no pictures yet: " + reason_for(kNoThread));
        }
        const std::lock_guard lock(mutex_);
        inputs_[camera].swap(input);
    }
    const auto unused = std::ranges::partition(streams_, [&](const auto& stream) {
        return std::ranges::find(sources, stream->source()) != sources.end();
    });
    for (const auto& stream : unused) stream->ask_to_stop();
    // Destroying a running stream may block, so `leaving_` keeps it until its thread has ended.
    std::ranges::move(unused, std::back_inserter(leaving_));
    streams_.erase(unused.begin(), unused.end());
    std::erase_if(leaving_, [](const auto& stream) { return stream->has_ended(); });
    return complete;
}

std::shared_ptr<Input> Switchboard::input(int camera) const {
    const std::lock_guard lock(mutex_);
    return inputs_[camera];
}

bool Switchboard::is_off(int camera) const {
    const std::lock_guard lock(mutex_);
    return sources_[camera].kind == Source::Kind::kOff;
}

std::shared_ptr<Input> Switchboard::make_input(int camera, const Source& source) {
    if (source.kind == Source::Kind::kDrawn) return std::make_shared<DrawnScene>(camera);
    if (!is_stream(source)) return nullptr;
    const auto shared = std::ranges::find(streams_, source, &Stream::source);
    if (shared != streams_.end()) return std::make_shared<StreamInput>(*shared);
    const auto stream = std::make_shared<Stream>(
        source, [this, source](const std::string& trouble) { tell_trouble(source, trouble); });
    if (!stream->start()) return nullptr;
    streams_.push_back(stream);
    return std::make_shared<StreamInput>(stream);
}

void Switchboard::tell_trouble(const Source& source, const std::string& trouble) const {
    std::unique_lock lock(mutex_);
    const auto camera = std::ranges::find(sources_, source) - sources_.begin();
    lock.unlock();
    if (camera == kBoardCameras) return;
    notice_(static_cast<int>(camera), trouble);
}

}  // namespace platform::board
