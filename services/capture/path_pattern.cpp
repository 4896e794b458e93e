// Only tests and programs outside the suite reach this code, by FrmRateControl::GetPathReg.
#include "services/capture/path_pattern.h"

#include <algorithm>

namespace zn {
namespace {

constexpr int kChannels = 16;
constexpr int kNtscFrames = 60, kPalFrames = 50;
constexpr int kOneField = 2, kTwoFields = 3, kFullFrame = 4;  // size classes

using Bytes = std::vector<uint8_t>;

uint8_t frame_of(int first, int next) { return (first & 0xF) << 4 | (next & 0xF); }
int first_field(uint8_t frame) { return frame >> 4; }
int next_field(uint8_t frame) { return frame & 0xF; }
int frames_a_second(const PathCamera& camera) {
    return is_pal(camera.resolution) ? kPalFrames : kNtscFrames;
}

// Packs pictures into frames. A frame is a byte that names the channels of two fields. One frame
// may still lack its second field.
class Frames {
 public:
    Bytes bytes;

    int size() const { return bytes.size(); }
    bool is_open() const { return open_ >= 0; }
    void close_with(int channel) {
        if (is_open()) bytes[open_] = frame_of(bytes[open_], channel);
        open_ = -1;
    }
    void add(int channel, int size) {
        if (size == kOneField && is_open()) return close_with(channel);
        if (size == kOneField) {
            open_ = bytes.size();
            bytes.push_back(channel);
        } else {
            bytes.insert(bytes.end(), size == kFullFrame ? 2 : 1, frame_of(channel, channel));
        }
    }

 private:
    int open_ = -1;
};

Bytes one_round(std::span<const PathCamera> cameras) {
    // When the number of one-field pictures is odd, one frame has a free second field. That field
    // goes to the camera whose picture starts at the beginning of frame 6 (counted from 0), or to
    // camera 0 if no picture starts there.
    constexpr int kRepeatedPosition = 6;
    Frames frames;
    int repeated = 0;
    for (const PathCamera& camera : cameras) {
        if (frames.size() == kRepeatedPosition) repeated = camera.camera;
        const int size = size_class(camera.resolution);
        if (size >= kOneField && size <= kFullFrame) frames.add(camera.camera, size);
    }
    frames.close_with(repeated);
    return frames.bytes;
}

// In which of a second's `rounds` a camera takes its turn, as evenly as whole steps allow.
std::vector<bool> turns(int rate, int rounds, int max_cameras) {
    rate = std::clamp(rate, 0, rounds);
    const int pauses = rounds - rate;
    std::vector<bool> taken(rounds, rate >= pauses);
    if (rate == 0 || pauses == 0) return taken;
    if (rate >= pauses) {
        const int step = rate / pauses;
        for (int i = 0; i < pauses; ++i) taken[step + i * (step + 1)] = false;
        return taken;
    }
    const int step = pauses / rate;
    const int rest = rounds - 1 - (rate - 1) * (step + 1);
    const int stretched = rest / step >= 3 && rate >= max_cameras ? rest : 0;
    for (int i = 0; i < rate; ++i) taken[i * (step + 1) + std::min(i, stretched)] = true;
    return taken;
}

// Packs the cameras' pictures round by round, then pads the result to a second with filler frames:
// first where a camera would follow itself, the rest between the rounds.
class PatternBuilder {
 public:
    PatternBuilder(std::span<const PathCamera> cameras, int max_cameras)
        : cameras_(cameras), max_cameras_(max_cameras) {}

    Bytes build() {
        choose_spares();
        pack();
        const int length = frames_a_second(cameras_.back());
        const std::vector<int> conflicts = find_conflicts();
        const int fillers = length - frames_.size();
        drop_gaps(conflicts, fillers);
        separate(conflicts);
        fill_gaps(fillers - static_cast<int>(conflicts.size()));
        frames_.bytes.resize(length, filler());
        blank_repeats();
        return frames_.bytes;
    }

 private:
    // A place between two rounds, where filler frames may go.
    struct Gap {
        int position;
        bool dispensable = false;
    };

    bool is_camera(int channel) const {
        return std::ranges::count(cameras_, channel, &PathCamera::camera);
    }
    bool is_spare(int channel) const { return std::ranges::count(spares_, channel); }
    uint8_t filler() const { return frame_of(spares_.back(), spares_.back()); }

    // The size class of a channel's pictures. Spare channels are those without a camera. Each fills
    // in for a camera that leaves out its turn, so it has that camera's size.
    int class_of(int channel) const {
        for (const PathCamera& camera : cameras_) {
            if (camera.camera == channel) return size_class(camera.resolution);
        }
        for (size_t i = 0; i < spares_.size(); ++i) {
            if (spares_[i] == channel) return size_class(cameras_[i].resolution);
        }
        return 0;
    }
    bool is_full_frame(int position) const {
        return class_of(next_field(frames_.bytes[position])) == kFullFrame;
    }

    // Chooses the channels that fill in for cameras. Each camera has its own as long as there are
    // enough.
    void choose_spares() {
        const bool shared = cameras_.size() > kChannels / 2;
        while (spares_.size() < cameras_.size()) {
            int spare = 0;
            while (is_camera(spare) || (!shared && is_spare(spare))) ++spare;
            spares_.push_back(spare);
        }
    }

    int free_fields() const {
        int fields = 2 * frames_a_second(cameras_.front());
        for (const PathCamera& camera : cameras_) {
            const int size = size_class(camera.resolution), rate = std::clamp(camera.rate, 0, 1000);
            fields -= rate * (size == kOneField    ? 1
                              : size == kTwoFields ? 2
                              : size == kFullFrame ? 4
                                                   : 0);
        }
        return fields;
    }

    // Whether every camera keeps its field in each round, and its spare takes the turns that it
    // leaves out. That is so when all pictures are small, and there are four cameras or as many as
    // the path can have.
    bool keeps_places() const {
        const auto small = [](const PathCamera& c) {
            return size_class(c.resolution) == kOneField;
        };
        return std::ranges::all_of(cameras_, small) &&
               (std::ssize(cameras_) == max_cameras_ || cameras_.size() == 4);
    }

    void pack() {
        const int rounds = std::ranges::max(cameras_, {}, &PathCamera::max_rate).max_rate;
        std::vector<std::vector<bool>> taken;
        for (const PathCamera& camera : cameras_) {
            taken.push_back(turns(camera.rate, rounds, max_cameras_));
        }
        const bool with_spares = keeps_places();
        int fields = free_fields();
        for (int round = 0; round < rounds; ++round) {
            for (size_t i = 0; i < cameras_.size(); ++i) {
                if (taken[i][round] || with_spares) {
                    add_picture(taken[i][round] ? cameras_[i].camera : spares_[i]);
                } else if (round == rounds - 1 && i == cameras_.size() - 1) {
                    frames_.close_with(spares_.front());
                }
            }
            end_round(fields);
        }
        frames_.close_with(spares_.back());
    }

    void add_picture(int channel) {
        const int size = class_of(channel);
        if (size == kTwoFields && !frames_.is_open() && !gaps_.empty() &&
            gaps_.back().position == frames_.size() && frames_.size() > 0 &&
            frames_.bytes.back() != frame_of(channel, channel)) {
            gaps_.back().dispensable = true;
        }
        if (size != kOneField) frames_.close_with(spares_.front());
        frames_.add(channel, size);
    }

    void end_round(int& free_fields) {
        if (free_fields < 1 || frames_.size() >= kNtscFrames) return;
        if (frames_.is_open()) --free_fields;
        frames_.close_with(spares_.front());
        if (free_fields >= 2 && (gaps_.empty() || gaps_.back().position != frames_.size())) {
            gaps_.push_back({frames_.size()});
        }
    }

    // A chip cannot take two pictures of a camera in frames that follow each other, unless they are
    // full pictures.
    bool next_field_repeats(uint8_t frame, uint8_t next) const {
        const int channel = next_field(frame);
        return class_of(channel) != kFullFrame &&
               (channel == first_field(next) || channel == next_field(next));
    }
    bool first_field_repeats(uint8_t frame, uint8_t next) const {
        return class_of(first_field(frame)) != kFullFrame &&
               first_field(frame) == first_field(next);
    }

    // The frames that repeat a camera of the frame before them. The first frame follows the last
    // one.
    std::vector<int> find_conflicts() const {
        std::vector<int> conflicts;
        for (int at = 0; at < frames_.size(); ++at) {
            const uint8_t before = frames_.bytes[(at ? at : frames_.size()) - 1];
            if ((next_field_repeats(before, frames_.bytes[at]) && !is_spare(next_field(before))) ||
                (first_field_repeats(before, frames_.bytes[at]) &&
                 !is_spare(first_field(before)))) {
                conflicts.push_back(at);
            }
        }
        return conflicts;
    }

    void drop_gaps(const std::vector<int>& conflicts, int fillers) {
        const auto drop_first = [&](const auto& test) {
            const auto gap = std::ranges::find_if(gaps_, test);
            if (gap == gaps_.end() || fillers >= std::ssize(gaps_) + std::ssize(conflicts)) {
                return false;
            }
            gaps_.erase(gap);
            return true;
        };
        for (const int at : conflicts)
            drop_first([&](const Gap& gap) { return gap.position == at; });
        while (drop_first([](const Gap& gap) { return gap.dispensable; })) {
        }
    }

    void insert_fillers(int position, int count) {
        frames_.bytes.insert(frames_.bytes.begin() + std::min(position, frames_.size()), count,
                             filler());
    }

    void separate(const std::vector<int>& conflicts) {
        for (Gap& gap : gaps_) {
            gap.position += std::ranges::upper_bound(conflicts, gap.position) - conflicts.begin();
        }
        int inserted = 0;
        for (const int at : conflicts) insert_fillers(at + inserted++, 1);
    }

    void fill_gaps(int fillers) {
        const int gaps = gaps_.size();
        int inserted = 0;
        for (int i = 0; i < gaps && fillers > 0; ++i) {
            const int count = fillers / gaps + (i < fillers % gaps);
            int at = gaps_[i].position + inserted;
            if (splits_picture(at)) {
                if (at == 1) continue;  // these fillers go to the end of the pattern
                ++at;
            }
            insert_fillers(at, count);
            inserted += count;
        }
    }

    // Whether the frame at this position is the second of a full picture.
    bool splits_picture(int position) const {
        if (position >= frames_.size() || !is_full_frame(position)) return false;
        int first = position;
        while (first > 0 && frames_.bytes[first - 1] == frames_.bytes[position]) --first;
        return (position - first) % 2 == 1;
    }

    // Where no filler was left to separate two pictures of a camera, one of them is given up.
    void blank_repeats() {
        Bytes& bytes = frames_.bytes;
        for (size_t at = 0; at < bytes.size(); ++at) {
            const uint8_t frame = bytes[at], next = bytes[(at + 1) % bytes.size()];
            uint8_t& loser = bytes[std::min(at + 1, bytes.size() - 1)];
            if (next_field_repeats(frame, next))
                loser = frame_of(first_field(loser), spares_.back());
            if (first_field_repeats(frame, next))
                loser = frame_of(spares_.back(), next_field(loser));
        }
    }

    const std::span<const PathCamera> cameras_;
    const int max_cameras_;
    std::vector<int> spares_;  // for each camera, the channel that fills in for it
    Frames frames_;
    std::vector<Gap> gaps_;  // by position
};

}  // namespace

std::vector<uint8_t> path_pattern(std::span<const PathCamera> cameras, int max_cameras) {
    if (cameras.empty()) return {};
    if (cameras.size() == kChannels) return one_round(cameras);
    return PatternBuilder(cameras, max_cameras).build();
}

}  // namespace zn
