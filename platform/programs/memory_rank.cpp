#include "platform/programs/memory_rank.h"

#include <fstream>

namespace platform {

void go_before_recorder() {
    // When memory runs out, the kernel ends the program that takes most. To the memory of this
    // program, it adds kRank thousandths of the PC's memory. A recorder has a rank of 100 at most,
    // and takes at most a tenth of the PC's memory more than a console. Raising the rank needs no
    // rights.
    constexpr int kRank = 200;
    constexpr char kFile[] = "/proc/self/oom_score_adj";
    int rank = 0;
    std::ifstream(kFile) >> rank;
    if (rank < kRank) std::ofstream(kFile) << kRank;
}

}  // namespace platform
