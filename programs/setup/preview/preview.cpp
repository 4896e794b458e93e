#include "programs/setup/preview/preview.h"

namespace zn {
namespace {

class NoPreview : public Preview {
 public:
    void Show(int) override {}
    void Take(int) override {}
    void Stop() override {}
};

Preview* current = nullptr;

}  // namespace

Preview& preview() {
    static NoPreview none;
    return current ? *current : none;
}

void set_preview(Preview* preview) { current = preview; }

}  // namespace zn
