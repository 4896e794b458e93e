#include "platform/desktop/exchange/drop_site.h"

#include <string.h>
#include <unistd.h>

#include <utility>

#include "platform/text/format.h"

namespace platform {
namespace {

using desktop::DragAnswer;
using desktop::DragStep;

constexpr char16_t kSiteClass[] = u"ZN drop site";
constexpr char16_t kTargetProperty[] = u"ZN target of drops";

// Messages to a site have this number plus the step's kind, with the point in lParam. wParam holds,
// from the lowest bit: 7 bits of keys, 3 of effects, and the thread. The answer is the effect + 1,
// or 0.
constexpr uint32_t kFirstStep = WM_USER;
constexpr int kEffectsAt = 7, kThreadAt = 10;
constexpr uint32_t kKeyBits = 0x7F, kEffectBits = 7;

// The drag that is over a target of this thread.
struct Visit {
    HWND window = nullptr;
    std::shared_ptr<COleDataObject> data;
    uint32_t effect = DROPEFFECT_NONE;
};
thread_local Visit visit;

COleDropTarget* target_of(HWND window) {
    return reinterpret_cast<COleDropTarget*>(window_property(window, kTargetProperty));
}

void leave() {
    const Visit left = std::exchange(visit, {});
    if (COleDropTarget* target = target_of(left.window))
        target->OnDragLeave(CWnd::FromHandle(left.window));
}

// Each call may destroy the window or its target, so the target is looked up anew for each.
void move_over(HWND window, const DragStep& step, const std::function<Offer()>& read_offer) {
    const bool enters = window != visit.window;
    if (enters) leave();
    if (!target_of(window)) return;
    const POINT at = screen_to_client(window, step.at);
    if (enters) {
        visit = {window, std::make_shared<COleDataObject>(read_offer())};
        visit.effect = target_of(window)->OnDragEnter(CWnd::FromHandle(window), visit.data.get(),
                                                      step.keys, at);
    } else {
        target_of(window)->OnDragScroll(CWnd::FromHandle(window), step.keys, at);
        if (!target_of(window)) return;
        visit.effect = target_of(window)->OnDragOver(CWnd::FromHandle(window), visit.data.get(),
                                                     step.keys, at);
    }
    visit.effect &= step.allowed;
}

uint32_t drop(POINT at) {
    if (!visit.effect || !target_of(visit.window)) return leave(), DROPEFFECT_NONE;
    const Visit last = std::exchange(visit, {});
    target_of(last.window)
        ->OnDrop(CWnd::FromHandle(last.window), last.data.get(), last.effect,
                 screen_to_client(last.window, at));
    return last.effect;
}

DragAnswer follow(const DragStep& step, const std::function<Offer()>& read_offer) {
    if (step.kind == DragStep::kDrop) return drop(step.at);
    const HWND under = step.kind == DragStep::kOver ? window_from_point(step.at) : nullptr;
    HWND window = under;
    while (window && !target_of(window)) window = window_parent(window);
    move_over(window, step, read_offer);
    return under ? DragAnswer(visit.effect) : std::nullopt;
}

std::u16string memory_name(uint32_t thread) { return format(u"ZN drag %u", thread); }

// Names and bytes in turn, each after its length in 4 bytes. Reading stops at what does not fit.
Offer unpack(std::string_view bytes) {
    const auto next = [&bytes]() -> std::optional<std::string> {
        uint32_t length;
        if (bytes.size() < sizeof length) return {};
        memcpy(&length, bytes.data(), sizeof length);
        bytes.remove_prefix(sizeof length);
        if (length > bytes.size()) return {};
        return std::string(std::exchange(bytes, bytes.substr(length)).substr(0, length));
    };
    Offer offer;
    for (;;) {
        const auto name = next(), data = name ? next() : std::nullopt;
        if (!data || name->empty()) return offer;
        offer[*name] = *data;
    }
}

Offer read_shared_offer(uint32_t thread) {
    const ObjectHandle memory = open_memory(memory_name(thread));
    Offer offer;
    if (void* view = map_memory(memory)) {
        offer = unpack({static_cast<const char*>(view), memory_size(memory)});
        unmap_memory(view);
    }
    close_object(memory);
    return offer;
}

Param site_proc(void*, HWND, uint32_t message, Param wParam, Param lParam) {
    if (message < kFirstStep || message > kFirstStep + DragStep::kLeave) return 0;
    const uint32_t bits = wParam;
    const DragStep step{static_cast<DragStep::Kind>(message - kFirstStep), point_of(lParam),
                        bits & kKeyBits, bits >> kEffectsAt & kEffectBits};
    const DragAnswer answer = follow(step, [=] { return read_shared_offer(bits >> kThreadAt); });
    return answer ? *answer + 1 : 0;
}

void open_site() {
    thread_local HWND site = nullptr;
    if (site) return;
    register_class(kSiteClass, 0, {site_proc, nullptr});
    site = create_window({kSiteClass, u"", 0, 0, {}, nullptr, 0, nullptr});
}

}  // namespace

bool COleDropTarget::Register(CWnd* window) {
    const HWND number = CWnd::handle_of(window);
    if (window_ || !number || target_of(number)) return false;
    set_window_property(window_ = number, kTargetProperty, as_param(this));
    open_site();
    return true;
}

void COleDropTarget::Revoke() {
    set_window_property(std::exchange(window_, nullptr), kTargetProperty, 0);
}

namespace desktop {

DragAnswer drag_in_program(const DragStep& step, const Offer& offer) {
    return follow(step, [&] { return offer; });
}

SharedOffer::SharedOffer(const Offer& offer) {
    std::string bytes;
    for (const auto& [name, data] : offer) {
        for (const std::string* part : {&name, &data}) {
            const uint32_t length = part->size();
            bytes.append(reinterpret_cast<const char*>(&length), sizeof length).append(*part);
        }
    }
    memory_ = create_memory(memory_name(gettid()), bytes.size());
    if (void* view = map_memory(memory_)) {
        // While a program that hangs still holds the memory of the previous drag, create_memory
        // returns that memory. It may be too small for this offer, whose end is then cut off.
        memcpy(view, bytes.data(), std::min<size_t>(bytes.size(), memory_size(memory_)));
        unmap_memory(view);
    }
}

std::vector<HWND> far_drop_sites() { return find_far_windows(kSiteClass); }

DragAnswer drag_at_site(HWND site, const DragStep& step) {
    const uint32_t bits = (step.keys & kKeyBits) | (step.allowed & kEffectBits) << kEffectsAt |
                          static_cast<uint32_t>(gettid()) << kThreadAt;
    const Param answer =
        send_message(site, kFirstStep + step.kind, bits, make_param(step.at.x, step.at.y));
    return answer ? DragAnswer((answer - 1) & step.allowed) : std::nullopt;
}

}  // namespace desktop
}  // namespace platform
