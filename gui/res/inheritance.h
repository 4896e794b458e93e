// An element with base="NAME" takes from the element NAME of a base file every attribute, and every
// child with an id, that it does not have itself. The profile lists the base files (res_base). A
// child with unused="true" takes the inherited one away. The own children of an element with a base
// cannot have bases themselves.
#pragma once

#include <map>

#include "gui/res/node.h"

namespace zn::res {

class Bases {
 public:
    // Files are searched in the order of their paths.
    void add(const std::u16string& path, Node root) { files_[path] = std::move(root); }
    // Adds to `table` what its elements inherit. `root_name` is the name of its file's root
    // element.
    void resolve(const std::u16string& root_name, Node& table);
    // The values of `base` that named no element of a base file, collected since the last call.
    std::vector<std::u16string> take_unknown();

 private:
    // Where an element lies: the names of the elements from the root down to it. Its base is sought
    // at the same place in the base files.
    using Place = std::vector<std::u16string>;

    void resolve(Place place, Node& element);
    void merge(const Place& place, Node& base, Node& element);
    Node* find(const Place& place, const char16_t* id);

    std::map<std::u16string, Node> files_;
    std::vector<std::u16string> unknown_;
};

}  // namespace zn::res
