#include "app/context/lists/bookmarks.h"

#include <memory>

#include "app/context/lists/list_file.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"znbmk", kRecorder[] = u"server", kItem[] = u"item";

std::unique_ptr<Bmk> the_store;

}  // namespace

int CreateBmk() {
    if (the_store) return 0;
    the_store = std::make_unique<Bmk>();
    return 1;
}

Bmk* GetBmk() { return the_store.get(); }
void DestroyBmk() { the_store.reset(); }

void Bmk::add(const ipkey& key, Bookmark bookmark) {
    std::vector<Bookmark>& list = bookmarks_[key];
    const auto place = std::ranges::upper_bound(list, bookmark.time, {}, &Bookmark::time);
    list.insert(place, std::move(bookmark));
}

void Bmk::SetCurKey(uint32_t ipv4, uint32_t port) { current_ = list_key({ipv4, port}); }

void Bmk::SetPort(ipkey key, uint32_t port) {
    const ipkey before = list_key(key), moved = list_key({key.address(), port});
    if (current_ == before) current_ = moved;
    if (const auto old = bookmarks_.extract(before)) {
        for (const Bookmark& bookmark : old.mapped()) add(moved, bookmark);
    }
}

const std::vector<Bookmark>& Bmk::GetBmks() const {
    static const std::vector<Bookmark> none;
    return bookmarks_.contains(current_) ? bookmarks_.at(current_) : none;
}

int Bmk::AddBmk(const char16_t* name, utime time) {
    if (current_ == ipkey()) return 0;
    add(current_, {name ? name : u"", time});
    return 1;
}

int Bmk::RemBmk(int index) {
    if (index < 0 || index >= std::ssize(GetBmks())) return 0;
    std::vector<Bookmark>& list = bookmarks_[current_];
    list.erase(list.begin() + index);
    if (list.empty()) bookmarks_.erase(current_);
    return 1;
}

int Bmk::LoadFromFile(const char16_t* name, int remove_all) {
    if (remove_all) bookmarks_.clear();
    ListFile file(name, kList);
    if (!file.open()) return 0;
    for (const ListFile::Path& recorder : file.children(file.root(), kRecorder)) {
        for (const ListFile::Path& item : file.children(recorder, kItem)) {
            add(file.key(recorder), {file.text(item, u"name"), file.number(item, u"time")});
        }
    }
    return 1;
}

int Bmk::SaveToFile(const char16_t* name) const {
    ListFile file(name, kList);
    if (!file.create()) return 0;
    file.clear();
    for (const auto& [key, list] : bookmarks_) {
        const ListFile::Path recorder = file.new_child(file.root(), kRecorder);
        file.set_key(recorder, key);
        for (const Bookmark& bookmark : list) {
            const ListFile::Path item = file.new_child(recorder, kItem);
            file.set(item, u"name", bookmark.name);
            file.set(item, u"time", bookmark.time);
        }
    }
    return file.save();
}

}  // namespace zn
