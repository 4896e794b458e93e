#include "programs/setup/page/setup_line.h"

namespace zn {
namespace {

class NoLine : public SetupLine {
 public:
    int IsUserPms(int) const override { return 0; }
    int GetUserPms(Bitmask256&) const override { return 0; }
    int GetCamCount() const override { return 0; }
    int GetArmInCount() const override { return 0; }
    int GetArmOutCount() const override { return 0; }
    int GetAudCount() const override { return 0; }
    int Load(int) override { return 0; }
    int LoadSync(int, void*) override { return 0; }
    int SaveSync(int, const void*, int) override { return 0; }
    void SystemRebooting() override {}
};

SetupLine* current = nullptr;

}  // namespace

SetupLine& setup_line() {
    static NoLine none;
    return current ? *current : none;
}

void set_setup_line(SetupLine* line) { current = line; }

}  // namespace zn
