// Turns a table of a skin file into its elements. Inside the library only.
#pragma once

#include "gui/res/elements/res_wrap.h"

namespace zn {

class ResBuilder {
 public:
    // Adds the names of the tables, such as "string_table", to the words in vocabulary.h.
    static void add_table_names();
    // Builds the elements of a table, and registers each under its name with the function Id() of
    // ids.h, children before their parent.
    std::unique_ptr<ResWrap> build_table(res::Node node) const;

    std::u16string image_folder, language_folder;  // with a backslash at the end

 private:
    std::unique_ptr<ResWrap> build(ResType parent, res::Node& node) const;
    void complete(ResWrap& element, const std::u16string& name) const;
};

}  // namespace zn
