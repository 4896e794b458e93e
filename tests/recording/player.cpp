#include "tests/recording/player.h"

#include <algorithm>
#include <random>

#include "tests/recording/clip.h"

namespace zntest {

constexpr int kPicturesAtATime = 50;

Player::Player(ZNBReader& reader, utime from, const std::atomic<utime>& to)
    : reader_(reader), from_(from), to_(to), thread_([this] { Play(); }) {}

int Player::Stop() {
    stopping_ = true;
    thread_.join();
    return played_;
}

void Player::Play() {
    std::minstd_rand random(1);
    for (bool forward = true; !stopping_; forward = !forward) {
        const utime time = from_ + random() % std::max<utime>(to_ - from_, 1);
        if (PlayFrom(time, forward)) continue;
        played_ = -1;
        return;
    }
}

bool Player::PlayFrom(utime time, bool forward) {
    tagZNBFRAME picture, sound;
    uint32_t result = reader_.ReadVideo(&picture, time, forward, 0);
    if (result == kStoreOk && forward && picture.kind == kFrameDependent) {
        result = reader_.ReadKeyFrameOf(&picture);
    }
    for (int i = 0; i < kPicturesAtATime && result == kStoreOk; i++) {
        if (!is_whole_picture(picture)) return false;
        if (sound.audio_length != 0 && !is_whole_sound(sound)) return false;
        const utime before = picture.time;
        result = reader_.ReadNextVideo(&picture, &sound, forward, 1);
        if (result == kStoreOk && (picture.time > before) != forward) return false;
        played_++;
    }
    return true;
}

}  // namespace zntest
