// The documents behind the handles of key_path.h, for the files of this folder that work on them.
#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "common/sync/cs.h"
#include "common/xml/document.h"
#include "common/xml/key_path.h"

namespace zn {

struct OpenDocument {
    bool write(const std::u16string& file) const;
    // Copies a damaged file to "<path>.bad", if that isn't done yet. False when it can't be copied.
    bool keep_damaged_file();

    std::u16string path;  // empty for a document from memory
    std::unique_ptr<XmlDocument> document;
    bool needs_copy = false;
    Cs lock;  // saving holds it while the disk is busy, so each document has its own
};

// An open document, locked for as long as this lives. Closing it meanwhile does no harm.
class HeldDocument {
 public:
    explicit HeldDocument(XmlHandle handle);
    explicit operator bool() const { return open_ != nullptr; }
    OpenDocument* operator->() const { return open_.get(); }

    // Null when there is no such element, or no document.
    XmlTreeNode* element(const char16_t* path, bool create = false) const {
        return open_ && path ? open_->document->root.follow(path, create) : nullptr;
    }

 private:
    std::shared_ptr<OpenDocument> open_;
    std::unique_lock<Cs> lock_;
};

}  // namespace zn
