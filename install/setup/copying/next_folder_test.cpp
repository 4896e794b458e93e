#include "install/setup/copying/next_folder.h"

#include <gtest/gtest.h>

#include <fstream>

#include "install/common/paths.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

// Puts a new file into the place of the old one, as programs save and the installer copies.
void save(const fs::path& path, const char* text) {
    std::ofstream(path.string() + ".new") << text;
    fs::rename(path.string() + ".new", path);
}

std::string text_of(const fs::path& path) {
    std::string text;
    std::getline(std::ifstream(path), text);
    return text;
}

TEST(NextFolder, TakesAlongWhatProgramsSaveMeanwhile) {
    const fs::path shop = NativePath("C:\\shop"), work = NativePath("C:\\work");
    fs::create_directories(shop);
    fs::create_directories(work);
    for (const char* name : {"program", "settings", "left"}) save(shop / name, "old");

    NextFolder next("C:\\shop", work);
    save(NativePath(next.PlaceOf("C:\\shop\\program")), "new");
    save(shop / "settings", "changed");
    fs::create_directory(shop / "sub");
    save(shop / "sub/settings", "first");

    ASSERT_TRUE(next.TakePlace());
    EXPECT_EQ(text_of(shop / "program"), "new");
    EXPECT_EQ(text_of(shop / "settings"), "changed");
    EXPECT_EQ(text_of(shop / "sub/settings"), "first");
    EXPECT_EQ(text_of(shop / "left"), "old");
}

}  // namespace
}  // namespace zn
