// uninstall: takes the product in its own folder off this PC.
#include <stdio.h>

#include <iostream>

#include "install/common/paths.h"
#include "install/uninstall/removal.h"
#include "platform/programs/program.h"

namespace zn {
namespace {

int remove_product(const std::string& product) {
    printf("This will remove the %s from your system.  Do you wish continue? (y/n) ",
           product.c_str());
    fflush(stdout);
    std::string answer;
    std::getline(std::cin, answer);
    if (answer != "y" && answer != "Y") return 1;
    Removal removal(OwnFolder());
    if (!removal.has_list()) fputs("File list not found.\n", stderr);
    if (!removal.has_list() || !removal.Run([](size_t, const std::string&) {})) {
        fprintf(stderr, "The %s remove fail.\n", product.c_str());
        return 1;
    }
    printf("%s has been removed.\n", product.c_str());
    return 0;
}

int run(int argc, char** argv) {
    std::string product;
    for (int i = 1; i < argc; ++i) product += (i > 1 ? " " : "") + std::string(argv[i]);
    if (product.empty()) product = FindProductName(OwnFolder());
    return product.empty() ? 1 : remove_product(product);
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
