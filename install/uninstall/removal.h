// Takes a product off this PC again, by the list that its installation has left.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace zn {

// The name of the product that is installed in this folder; "" when there is none.
std::string FindProductName(const std::string& folder);

class Removal {
 public:
    explicit Removal(const std::string& folder);
    // Whether the installation has left a list.
    bool has_list() const { return !lines_.empty(); }
    size_t line_count() const { return lines_.size(); }

    // Ends what is running, then removes line by line. False when there is no list, or something
    // could not be removed; folders that hold more than was installed stay, and are no failure.
    bool Run(const std::function<void(size_t done, const std::string& name)>& progress);

 private:
    bool RemoveEntry(std::string line);

    const std::string folder_;
    std::vector<std::string> lines_;
    std::string name_;  // of the file that was removed last
};

}  // namespace zn
