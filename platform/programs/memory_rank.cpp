#include "platform/programs/memory_rank.h"

#include <fstream>

namespace platform {

void go_before_recorder() {
    // When memory runs out, the kernel ends the program that takes most. To what this one takes, it
    // adds so many thousandths of the PC's memory. A recorder has 100 at most, and is not larger
    // than a console by another tenth. Raising it needs no rights.
    constexpr int kRank = 200;
    constexpr char kFile[] = "/proc/self/oom_score_adj";
    int rank = 0;
    std::ifstream(kFile) >> rank;
    if (rank < kRank) std::ofstream(kFile) << kRank;
}

}  // namespace platform
