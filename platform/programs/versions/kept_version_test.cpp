#include "platform/programs/versions/kept_version.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/registry/registry.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

void note(const char16_t* name, const std::u16string& text) {
    const std::u16string data = text + u'\0';
    write_registry(HKEY_LOCAL_MACHINE, kVersionKey, name,
                   {RegistryType::kText,
                    {reinterpret_cast<const char*>(data.data()), data.size() * sizeof data[0]}});
}
std::u16string noted(const char16_t* name) {
    const auto value = read_registry(HKEY_LOCAL_MACHINE, kVersionKey, name);
    return value ? value->text() : u"";
}

// An owner may choose another folder than the usual one.
const fs::path& programs() {
    static const fs::path folder = native_path(u"C:\\cams");
    return folder;
}

// Replaces a file as an installer does: programs that have the old one open keep it.
void write(const std::string& name, const std::string& text) {
    fs::create_directories((programs() / name).parent_path());
    std::ofstream(programs() / "new") << text;
    fs::rename(programs() / "new", programs() / name);
}

// All files of the programs, each with its text or where it leads.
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
    write("recorder", "old");
    write("lib/a", "old");
    write("setup/log.xml", "old");
    write("list.xml", "old");
    write("as/AsDiary.xml", "old");
    write("running.dat", "a time");
    fs::create_symlink("/nowhere/codec", programs() / "codec");
    note(u"Path", u"C:\\cams");
    note(u"Version", u"1.0.0.1");
    const auto old = files();
    ASSERT_TRUE(keep_version());
    EXPECT_TRUE(has_kept_version());

    write("recorder", "new");
    fs::remove_all(programs() / "lib");
    fs::remove(programs() / "running.dat");
    write("lib", "a file now");
    fs::remove(programs() / "codec");
    write("codec/live.enc", "new");
    write("added/b", "new");
    write("setup/log.xml", "saved meanwhile");
    write("list.xml", "saved meanwhile");
    write("as/AsDiary.xml", "saved meanwhile");
    write("recorded/D01.dat", "a new camera");
    write("Downloaded/a.zip", "a package");
    write("errorlog.log", "why the new one crashed");
    note(u"Path", u"C:\\elsewhere");
    note(u"Version", u"2.0.0.1");
    note(u"OEM", u"TQM");

    auto expected = old;
    expected.erase("running.dat");
    expected["setup/log.xml"] = expected["list.xml"] = "saved meanwhile";
    expected["as/AsDiary.xml"] = "saved meanwhile";
    expected["recorded"] = "";
    expected["recorded/D01.dat"] = "a new camera";
    expected["Downloaded"] = "";
    expected["Downloaded/a.zip"] = "a package";
    expected["errorlog.log"] = "why the new one crashed";
    for (int times = 0; times < 2; ++times) {  // twice, as after an interrupted try
        EXPECT_TRUE(put_version_back());
        EXPECT_EQ(files(), expected);
        EXPECT_EQ(noted(u"Path") + u' ' + noted(u"Version") + noted(u"OEM"), u"C:\\cams 1.0.0.1");
    }
    EXPECT_FALSE(keep_version()) << "the one that works is not there yet";
    forget_kept_version();
    EXPECT_FALSE(put_version_back());
    EXPECT_EQ(files(), expected);
}

}  // namespace
}  // namespace platform
