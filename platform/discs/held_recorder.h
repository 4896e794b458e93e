// A recorder that nobody else can use while the object lives, and its disc. Only the code of this
// folder uses it.
//
// A disc is either sequential (CD-R, CD-RW, DVD-R) or can be overwritten anywhere (DVD+RW, a file).
// Each new session lists the files of those before, so only the newest one counts. The recorder
// itself knows where the sessions of a sequential disc are. On the other kind, the newest session
// is found by the disc's first 32 blocks:
//
//     block 0: copy of the newest session's head | 32: first session | next session ...
//
// These blocks are written last. So a burn that fails leaves such a disc as it was.
#pragma once

#include <stdint.h>
// The next two headers take the fixed-width types for granted.
#include <libburn/libburn.h>
#include <libisofs/libisofs.h>

#include <array>

#include "platform/discs/disc_recorders.h"

namespace platform {

using namespace burn;
using burn::burn_source;  // not the global one, which libisofs declares

constexpr int64_t kDiscBlock = 2048;
constexpr int kHeadBlocks = 32;
using DiscHead = std::array<char, kHeadBlocks * kDiscBlock>;

bool is_image_recorder(const Drive& drive);
// The size of the disc, for a recorder that burns into a file.
int64_t image_capacity(const Drive& drive);

class HeldRecorder {
 public:
    explicit HeldRecorder(const Drive& drive);
    ~HeldRecorder();
    HeldRecorder(const HeldRecorder&) = delete;
    HeldRecorder& operator=(const HeldRecorder&) = delete;

    // Whether we hold the recorder. If not, nothing but eject_at_the_end() may be called.
    explicit operator bool() const { return info_ != nullptr; }

    burn_drive* drive() const { return info_->drive; }
    const DiscFacts& disc() const { return disc_; }
    bool is_cd() const;
    bool is_overwritable() const { return overwritable_; }
    int last_session() const { return last_session_; }  // its first block
    int next_session() const { return next_session_; }

    bool write_head(DiscHead& head);
    bool erase();
    void eject_at_the_end() { eject_ = true; }

 private:
    void look_at_sequential_disc();
    void look_at_overwritable_disc();
    int64_t image_room() const;

    const Drive place_;
    const std::string image_;  // "" for a real recorder
    int lock_;
    burn_drive_info* info_ = nullptr;
    int profile_ = 0;  // the kind of disc
    DiscFacts disc_;
    bool overwritable_ = false, eject_ = false;
    int last_session_ = 0, next_session_ = 0;
};

}  // namespace platform
