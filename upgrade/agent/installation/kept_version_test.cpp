#include "upgrade/agent/installation/kept_version.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "common/registry/registry.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "upgrade/agent/installation/system_version.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

const fs::path& programs() {
    static const fs::path folder = platform::native_path(platform::kProgramFolder);
    return folder;
}

// As an installer does it: the old file stays what it was for whoever has it.
void write(const std::string& name, const std::string& text) {
    fs::create_directories((programs() / name).parent_path());
    std::ofstream(programs() / "new") << text;
    fs::rename(programs() / "new", programs() / name);
}

// All that lies there, with its text or where it leads.
std::map<std::string, std::string> files() {
    std::map<std::string, std::string> found;
    for (const auto& entry : fs::recursive_directory_iterator(programs())) {
        std::string& text = found[entry.path().lexically_relative(programs())];
        if (entry.is_symlink()) {
            text = "-> " + fs::read_symlink(entry).string();
        } else if (entry.is_regular_file()) {
            std::getline(std::ifstream(entry.path()), text);
        }
    }
    return found;
}

TEST(KeptVersion, ComesBackWithoutTouchingWhatProgramsWrite) {
    fs::remove_all(programs());
    write("recorder", "old");
    write("lib/a", "old");
    write("setup/log.xml", "old");
    write("list.xml", "old");
    fs::create_symlink("/nowhere/codec", programs() / "codec");
    set_reg_str(HKEY_LOCAL_MACHINE, kSystemKey, u"Version", u"1.0.0.1");
    const auto old = files();
    ASSERT_TRUE(keep_version());
    EXPECT_TRUE(has_kept_version());

    write("recorder", "new");
    fs::remove_all(programs() / "lib");
    write("lib", "a file now");
    fs::remove(programs() / "codec");
    write("codec/live.enc", "new");
    write("added/b", "new");
    write("setup/log.xml", "saved meanwhile");
    write("list.xml", "saved meanwhile");
    write("Downloaded/a.zip", "a package");
    set_reg_str(HKEY_LOCAL_MACHINE, kSystemKey, u"Version", u"2.0.0.1");
    set_reg_str(HKEY_LOCAL_MACHINE, kSystemKey, u"OEM", u"TQM");

    auto expected = old;
    expected["setup/log.xml"] = expected["list.xml"] = "saved meanwhile";
    expected["Downloaded"] = "";
    expected["Downloaded/a.zip"] = "a package";
    for (int times = 0; times < 2; ++times) {  // the first may have been interrupted
        EXPECT_TRUE(put_version_back());
        EXPECT_EQ(files(), expected);
        EXPECT_EQ(read_system_version().version, u"1.0.0.1.00000000");
        EXPECT_EQ(read_system_version().oem, u"Unknown");
    }
    forget_kept_version();
    EXPECT_FALSE(has_kept_version());
    EXPECT_EQ(files(), expected);
}

}  // namespace
}  // namespace zn
