#include "programs/setup/system/service_diary.h"

#include "app/context/lists/list_file.h"
#include "common/files/fs.h"

namespace zn {
namespace {

constexpr char16_t kFolder[] = u"as", kFile[] = u"as\\AsDiary.xml";
constexpr char16_t kList[] = u"asdiary\\item", kItem[] = u"item";

bool begin(ListFile& file) { return fs_mak_dir(kFolder) && file.create(); }

}  // namespace

bool ServiceDiary::Load() {
    items_.clear();
    ListFile file(kFile, kList);
    if (!begin(file)) return false;
    for (const ListFile::Path& item : file.children(file.root(), kItem))
        Add({file.number(item, u"date"), file.text(item, u"name"), file.text(item, u"desc")});
    return true;
}

bool ServiceDiary::Save() const {
    ListFile file(kFile, kList);
    if (!begin(file)) return false;
    file.clear();
    for (const DiaryItem& note : items_) {
        const ListFile::Path item = file.new_child(file.root(), kItem);
        file.set(item, u"date", note.date);
        file.set(item, u"name", note.name);
        file.set(item, u"desc", note.desc);
    }
    return file.save();
}

void ServiceDiary::Replace(int index, DiaryItem item) {
    if (index >= 0 && index < std::ssize(items_)) items_[index] = std::move(item);
}

void ServiceDiary::Delete(int index) {
    if (index >= 0 && index < std::ssize(items_)) items_.erase(items_.begin() + index);
}

}  // namespace zn
