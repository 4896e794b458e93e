#include "platform/programs/memory_rank.h"

#include <fstream>

namespace platform {

void go_before_recorder() {
    // When memory runs out, the kernel adds each program's rank to the memory that it takes, in
    // thousandths of the PC's memory, and ends the program with the highest sum. The recorder has a
    // rank of at most 100 when it starts with the PC, and of 200 when some desktops start it. It
    // takes at most 100 thousandths more memory than a console. So a console needs a rank of 300,
    // which is 200 + 100, to be ended first. Raising the rank needs no rights.
    constexpr int kRank = 300;
    constexpr char kFile[] = "/proc/self/oom_score_adj";
    int rank = 0;
    std::ifstream(kFile) >> rank;
    if (rank < kRank) std::ofstream(kFile) << kRank;
}

}  // namespace platform
