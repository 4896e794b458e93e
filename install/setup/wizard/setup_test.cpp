// Installs a small product with the real setup.exe, upgrades it, and removes it with the real
// uninstaller.
#include <gmock/gmock.h>
#include <stdlib.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "install/packing/set_writer.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

namespace fs = std::filesystem;
using testing::ContainsRegex;
using testing::HasSubstr;

std::string read_file(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// A PC of its own whose user has a desktop, and a folder with the installer and its data set.
class Setup : public testing::Test {
 protected:
    Setup() {
        fs::create_directories(path("tools"));
        fs::create_directories(path("set"));
        // The home is a link, as after a move to a larger disk.
        fs::create_directories(path("disk/home"));
        fs::create_directory_symlink(path("disk/home"), path("home"));
        fs::copy_file(platform::built_folder() + "/../install/setup.exe", path("set/setup.exe"));
        for (const char* tool : {"systemctl", "loginctl"}) {
            write(std::string("tools/") + tool, "#!/bin/sh\n");
        }
        settings_ = {"LD_LIBRARY_PATH=" + platform::built_folder(),
                     "HOME=" + path("home"),
                     "XDG_DATA_HOME=" + path("home/data"),
                     "XDG_CONFIG_HOME=" + path("home/config"),
                     "ZORVANE_ROOT=" + path("home/pc"),
                     "SUDO_USER=",
                     "PATH=" + path("tools:") + getenv("PATH")};
    }

    std::string path(const std::string& name) const { return folder_.path() + "/" + name; }
    std::string installed(const std::string& name) const {
        return path("home/pc/c/zorvane/" + name);
    }
    void write(const std::string& name, const std::string& content) {
        fs::create_directories(fs::path(path(name)).parent_path());
        std::ofstream(path(name)) << content;
        fs::permissions(path(name), fs::perms::owner_all);
    }

    // Writes a main set of this version. Each file in `names` contains the version.
    void make_set(const std::string& version, const std::vector<std::string>& names,
                  const std::string& added_set = "") {
        ScriptPart script;
        ScriptHeader& header = script.header;
        header.install_kind = kFullInstallation;
        put_text(header.model_name, "Shop");
        put_text(header.model_version, version);
        put_text(header.target_folder, "<ROOT_DRIVE>\\zorvane");
        put_text(header.display_name, "<MODEL_NAME> <MODEL_VERSION>");
        put_text(header.uninstall_key, "Shop");
        script.registry.resize(1);
        put_text(script.registry[0].key, "HKEY_LOCAL_MACHINE\\SOFTWARE\\Shop");
        put_text(script.registry[0].value, "Version");
        script.registry[0].type = kTextValue;
        put_text(script.registry[0].text, "<MODEL_VERSION>");
        script.shortcuts.resize(1);
        put_text(script.shortcuts[0].name, "The shop");
        put_text(script.shortcuts[0].target, "<TARGET_DIR>\\sell");
        put_text(script.shortcuts[0].folder, "<STARTMENUPROGRAM_DIR>");
        put_text(script.shortcuts[0].icon_file, "<TARGET_DIR>\\res\\shop.png");
        script.programs.resize(1);
        script.programs[0].action = kStartProgram;
        script.programs[0].wait = 1;
        put_text(script.programs[0].command, "<TARGET_DIR>\\sell \"a b\"");
        ASSERT_TRUE(WriteScript(path("set/setup.inf"), script));

        DataSet set;
        set.name = added_set;
        set.volume_size = added_set.empty() ? 0 : 20'000;
        write("new/sell", "#!/bin/sh\necho \"" + version + " $1\" >>sold\n");
        set.files = {{path("new/sell"), "<TARGET_DIR>\\sell"},
                     {platform::built_folder() + "/uninstall", "<TARGET_DIR>\\uninstall"}};
        for (const std::string& name : names) {
            write("new/" + name, version);
            std::string target = "<TARGET_DIR>\\" + name;
            std::ranges::replace(target, '/', '\\');
            set.files.push_back({path("new/" + name), target});
        }
        write("new/empty", "");
        set.files.push_back({path("new/empty"), "<TARGET_DIR>\\empty"});
        ASSERT_TRUE(WriteDataSet(path("set"), set));
    }

    // Writes the added set "More" and its script. They are installed when the main set names
    // "More".
    void add_set() {
        write("new/more", "more");
        const DataSet more = {kAddedSet, "More", "2.1", {{path("new/more"), "<TARGET_DIR>\\more"}}};
        ASSERT_TRUE(WriteDataSet(path("set"), more));
        ScriptPart script;
        script.programs.resize(1);
        script.programs[0].action = kStartProgram;
        script.programs[0].wait = 1;
        put_text(script.programs[0].command, "<TARGET_DIR>\\sell more");
        ASSERT_TRUE(WriteScript(path("set/Data.inf"), script));
    }

    // Returns the exit code; what the command printed goes to `printed_`.
    int run(const std::string& command) {
        std::string line = "export";
        for (const std::string& setting : settings_) line += ' ' + setting;
        FILE* program = popen((line + "; (" + command + ") 2>&1").c_str(), "r");
        printed_.clear();
        for (int c; (c = fgetc(program)) != EOF;) printed_ += c;
        return WEXITSTATUS(pclose(program));
    }
    int install() { return run(path("set/setup.exe") + " /a /l /s"); }

    std::set<std::string> files() const {
        std::set<std::string> names;
        for (const auto& entry : fs::recursive_directory_iterator(path("home"))) {
            names.insert(entry.path().lexically_relative(path("home")));
        }
        return names;
    }

    zntest::TempFolder folder_;
    std::vector<std::string> settings_;
    std::string printed_;
};

TEST_F(Setup, InstallsUpgradesAndRemoves) {
    // Until now, this PC has run the programs of a build: the program folder has links to the
    // build's folders.
    write("build/res/old.png", "of the build");
    fs::create_directories(installed("setup"));
    fs::create_symlink(path("build/res"), installed("res"));
    write("home/pc/c/zorvane/setup/mine.xml", "settings");

    make_set("1.0", {"res/shop.png", "only-in-1.0"});
    ASSERT_EQ(install(), 0) << printed_;
    EXPECT_EQ(read_file(installed("installerror.txt")), "Success");
    EXPECT_EQ(read_file(installed("res/shop.png")), "1.0");
    EXPECT_FALSE(fs::exists(path("build/res/shop.png")));
    EXPECT_EQ(read_file(installed("sold")), "1.0 a b\n");
    EXPECT_EQ(read_file(installed("empty")), "");
    const std::string entry = path("home/data/applications/The shop.desktop");
    EXPECT_THAT(read_file(entry),
                HasSubstr("Name=The shop\nExec=env \"ZORVANE_ROOT=" + path("home/pc") + "\" \"" +
                          installed("sell") + "\"\n"));
    EXPECT_EQ(run("desktop-file-validate '" + entry + "'"), 0) << printed_;

    make_set("2.0", {"res/shop.png"}, "More");
    EXPECT_NE(install(), 0) << "the added set is missing";
    add_set();
    // The upgrade agent keeps the old version in this folder. The installation must delete the
    // folder: otherwise the agent would replace the new version by the old one.
    fs::create_directory(path("home/pc/c/zorvane.before"));
    ASSERT_EQ(install(), 0) << printed_;
    EXPECT_FALSE(fs::exists(path("home/pc/c/zorvane.before")));
    EXPECT_EQ(read_file(installed("sold")), "1.0 a b\n2.0 a b\n2.0 more\n");
    EXPECT_EQ(read_file(installed("more")), "more");
    EXPECT_EQ(read_file(installed("res/shop.png")), "2.0");

    write("home/pc/c/zorvane/res/mine.png", "not installed");
    EXPECT_EQ(run("echo n | " + installed("uninstall")), 1);
    EXPECT_THAT(printed_, HasSubstr("Your settings stay in " + path("home/pc")));
    EXPECT_EQ(run("printf 'I agree\\nC:\\\\new\\n' | " + path("set/setup.exe")), 1);
    EXPECT_THAT(printed_, HasSubstr("Shop is installed in C:\\zorvane."));
    ASSERT_EQ(run("echo yes | " + installed("uninstall")), 0) << printed_;
    EXPECT_THAT(printed_, HasSubstr("Shop 2.0 has been removed."));
    const std::string left = testing::PrintToString(files());
    for (const char* gone : {"only-in-1.0", "more", "shop", "Shop", "SHOP", "sell", "uninstall",
                             "flist", "installerror"}) {
        EXPECT_THAT(left, Not(HasSubstr(gone)));
    }
    EXPECT_EQ(read_file(installed("setup/mine.xml")), "settings");
    EXPECT_TRUE(fs::exists(installed("res/mine.png")));
}

TEST_F(Setup, AFailureLeavesTheOldVersionWhole) {
    make_set("1.0", {"res/a", "b"});
    ASSERT_EQ(install(), 0) << printed_;
    const std::set<std::string> before = files();

    make_set("2.0", {"res/a", "b", "c"});
    const auto is_old = [&] {
        return read_file(installed("res/a")) == "1.0" && read_file(installed("b")) == "1.0" &&
               read_file(installed("installerror.txt")) == "Error" && files() == before;
    };
    const std::string data = read_file(path("set/Data.dat"));
    std::string damaged = data;
    damaged[damaged.size() / 2] ^= 1;
    std::ofstream(path("set/Data.dat")) << damaged;
    EXPECT_NE(install(), 0);
    EXPECT_TRUE(is_old()) << printed_;

    // A folder stands where the last file belongs. The installer meets it when the other files are
    // already in their places.
    std::ofstream(path("set/Data.dat")) << data;
    fs::remove(installed("empty"));
    fs::create_directory(installed("empty"));
    EXPECT_NE(install(), 0);
    EXPECT_THAT(printed_, HasSubstr("empty cannot be written."));
    EXPECT_TRUE(is_old());

    EXPECT_EQ(run(path("set/setup.exe") + " /p /a"), 0) << printed_;
    EXPECT_TRUE(is_old()) << "a probe changes nothing";

    if (geteuid() != 0 || chown(path("home/pc").c_str(), 1, 1) != 0) return;
    fs::remove(installed("empty"));
    EXPECT_NE(run("SUDO_USER=anna " + path("set/setup.exe") + " /a"), 0);
    EXPECT_THAT(printed_, HasSubstr("without sudo"));
    EXPECT_EQ(read_file(installed("b")), "1.0");
}

TEST_F(Setup, StartsItsProgramsAlsoWithoutAPlaceInTheMenu) {
    make_set("1.0", {});
    write("home/data/applications", "no folder");
    EXPECT_NE(install(), 0);
    EXPECT_THAT(printed_, HasSubstr("applications cannot be made."));
    EXPECT_EQ(read_file(installed("sold")), "1.0 a b\n");
    EXPECT_EQ(install(), 0) << "whoever has it already can have the next version";
}

TEST_F(Setup, LeavesOneWholeVersionWhenItIsKilled) {
    std::vector<std::string> names;
    for (int i = 0; i < 20; ++i) names.push_back("res/" + std::to_string(i));
    make_set("1.0", names);
    ASSERT_EQ(install(), 0) << printed_;
    make_set("2.0", names);
    run(path("set/setup.exe") + " /a /l /s & while kill -0 $! && [ \"$(cat " + installed("res/0") +
        ")\" = 1.0 ]; do :; done; kill -9 $!");
    std::set<std::string> versions;
    for (const std::string& name : names) versions.insert(read_file(installed(name)));
    EXPECT_EQ(versions.size(), 1) << testing::PrintToString(versions);
}

TEST_F(Setup, AsksAtATerminalWhatTheWizardAsks) {
    make_set("1.0", {});
    write("set/license.txt", "Be kind.");
    write("home/pc/c/films/first.avi", "");
    EXPECT_EQ(run("echo no | " + path("set/setup.exe")), 1);
    EXPECT_THAT(printed_, ContainsRegex("Be kind.(.|\n)*Not installed.\n$"));
    ASSERT_EQ(run("printf 'i agree\\nC:\\\\\\nC:\\\\films\\\\\\n' | " + path("set/setup.exe")), 0)
        << printed_;
    EXPECT_THAT(printed_, HasSubstr("needs a folder"));
    EXPECT_THAT(printed_, testing::EndsWith("To begin, open \"The shop\" in your menu.\n"));
    ASSERT_EQ(run("printf 'i agree\\n\\n' | " + path("set/setup.exe")), 0) << printed_;
    EXPECT_TRUE(fs::exists(path("home/pc/c/films/zorvane/flist.lst")));
    EXPECT_FALSE(fs::exists(installed("flist.lst"))) << "a second copy";
    ASSERT_EQ(run("echo y | " + path("home/pc/c/films/zorvane/uninstall")), 0) << printed_;
    EXPECT_FALSE(fs::exists(path("home/pc/c/films/zorvane")));
}

TEST_F(Setup, HasAWizard) {
    make_set("1.0", {"res/shop.png"});
    write("set/license.txt", "Be kind.");
    fs::copy(platform::built_folder() + "/res", path("set/res"), fs::copy_options::recursive);
    zntest::Driver user(path("set/setup.exe"), {}, settings_);
    user.click("IDC_INS_NEXT");
    EXPECT_EQ(user.text("IDC_INS_LICENCE"), "Be kind.");
    EXPECT_FALSE(user.enabled("IDC_INS_NEXT"));
    user.click("IDC_INS_AGREE");
    user.key("Enter");
    EXPECT_EQ(user.text("IDC_INS_FOLDER"), "C:\\zorvane");
    user.click("IDC_INS_CANCEL");
    user.click("IDP_MSGBOX/text:No");
    user.click("IDC_INS_NEXT");
    user.wait_text("IDC_INS_TITLE", "completed");
    user.click("IDC_INS_NEXT");
    EXPECT_EQ(user.wait_for_end(), 0);
    EXPECT_EQ(read_file(installed("res/shop.png")), "1.0");
}

}  // namespace
}  // namespace zn
