#include "gui/engine/exchange/clip.h"

#include "gui/engine/exchange/clip_object.h"

namespace zn {
namespace {

std::map<std::u16string, uint16_t>& formats() {
    static std::map<std::u16string, uint16_t> by_name;
    return by_name;
}

uint16_t register_own_format(const std::u16string& name) {
    return platform::register_clipboard_format(u"ZN " + name);
}

uint16_t copy_marker_format() { return register_own_format(u"Is Copy Operation"); }

std::span<char> block_of(HDRAG drag, uint16_t format) {
    return drag && drag->taken ? drag->taken->GetGlobalData(format) : std::span<char>();
}

}  // namespace

uint32_t RegClipFormat(const char16_t* name) {
    if (!name || GetClipFormat(name)) return 0;
    return formats()[name] = register_own_format(name);
}

uint32_t GetClipFormat(const char16_t* name) {
    const auto found = name ? formats().find(name) : formats().end();
    return found == formats().end() ? 0 : found->second;
}

HDRAG CreateDrag() { return new ClipObj; }

int SetDragData(HDRAG drag, uint16_t format, const void* data, int size) {
    if (!drag || drag->taken || !format || size < 0 || (size > 0 && !data)) return 0;
    return drag->offered.CacheGlobalData(format, data, size);
}

uint32_t StartDrag(HDRAG drag, uint32_t allowed_effects) {
    return drag && !drag->taken ? drag->offered.DoDragDrop(allowed_effects) : 0;
}

void DestroyDrag(HDRAG drag) {
    const int32_t* const is_copy = GetDragData<int32_t>(drag, copy_marker_format());
    if (is_copy && !*is_copy && drag->from_clipboard) EmptyClip();
    delete drag;
}

int IsDragDataFormat(HDRAG drag, uint16_t format) {
    return drag && drag->taken && drag->taken->IsDataAvailable(format);
}

const void* GetDragData(HDRAG drag, uint16_t format, size_t least_size) {
    const std::span<char> block = block_of(drag, format);
    return block.empty() || block.size() < least_size ? nullptr : block.data();
}

size_t GetDragDataSize(HDRAG drag, uint16_t format) { return block_of(drag, format).size(); }

int SetClip(HCLIP offer, int is_copy) {
    const int32_t marker = is_copy;
    if (!SetDragData(offer, copy_marker_format(), &marker, sizeof marker)) return 0;
    offer->offered.SetClipboard();
    return 1;
}

HCLIP OpenClip(uint16_t format) {
    auto clip = std::make_unique<ClipObj>();
    clip->taken.emplace().AttachClipboard();
    clip->from_clipboard = true;
    return IsDragDataFormat(clip.get(), format) ? clip.release() : nullptr;
}

int EmptyClip() {
    platform::set_clipboard({});
    return 1;
}

}  // namespace zn
