// A skin profile: the files that one program loads, and its languages. Below, the profile is on the
// left, and beside each <desc> is the content of the file that it names.
//
//     <znres><profile>
//       <oem><desc file="..."/></oem>             <znres><oem name= edition=><param a= b=/>
//       <res_path><img path="..."/><lng path="..."/></res_path>
//       <language><desc file="..."/></language>   <znres><language primary=><item name= file=/>
//       <res_base><item file="..."/></res_base>
//       <res_file><item file="..."/></res_file>
//     </profile></znres>
//
// Files and folders are relative to the profile's own folder. Only the file of a language is
// relative to the folder that <lng> names.
#pragma once

#include <map>

#include "gui/res/node.h"

namespace zn::res {

// All paths are absolute.
struct ResProfile {
    std::u16string oem, edition;
    Attributes parameters;
    std::u16string image_folder, language_folder;
    std::u16string primary_language;
    std::map<std::u16string, std::u16string> language_files;  // by name
    std::vector<std::u16string> base_files, resource_files;
};

// Nothing when the file is no profile. Descriptors that cannot be read are added to `unread`.
std::optional<ResProfile> read_profile(const std::u16string& path,
                                       std::vector<std::u16string>& unread);

}  // namespace zn::res
