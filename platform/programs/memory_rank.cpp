#include "platform/programs/memory_rank.h"

#include <fstream>

namespace platform {

void go_before_recorder() {
    // Thousandths of the PC's memory that are added to what the program takes. A recorder has 100
    // at most, and is no larger than a console by another tenth. Anybody may raise it.
    constexpr int kRank = 200;
    constexpr char kFile[] = "/proc/self/oom_score_adj";
    int rank = 0;
    std::ifstream(kFile) >> rank;
    if (rank < kRank) std::ofstream(kFile) << kRank;
}

}  // namespace platform
