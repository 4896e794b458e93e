// znpack: makes the installation set of the suite.
//
//     znpack FOLDER SET BUILD    packs the files of FOLDER, which will be installed in C:\zorvane,
//                                and writes the set to the folder SET
//     znpack --version           prints the suite's version, such as 1.0.3.0
#include <stdio.h>

#include <algorithm>
#include <filesystem>

#include "common/ids/version.h"
#include "install/packing/set_writer.h"
#include "platform/programs/program.h"
#include "platform/text/format.h"

namespace zn {
namespace {

namespace fs = std::filesystem;

// The suite's entries in the desktop's menu and among the programs that start with the desktop.
// make_script() leaves out those whose program is not in the packed folder.
constexpr struct {
    const char *program, *name, *picture, *folder;
} kShortcuts[] = {
    {"zncswch", "Zorvane", "app_watch", "<STARTMENUPROGRAM_DIR>"},
    {"zncsplb", "Zorvane Playback", "app_playback", "<STARTMENUPROGRAM_DIR>"},
    {"zncsset", "Zorvane Settings", "app_setup", "<STARTMENUPROGRAM_DIR>"},
    {"zncsbak", "Zorvane Backup", "app_backup", "<STARTMENUPROGRAM_DIR>"},
    {"uninstall", "Remove Zorvane", "app_remove", "<STARTMENUPROGRAM_DIR>"},
    {"znupagent", "Zorvane Upgrade Agent", "app_upgrade", "<STARTMENUSTARTUP_DIR>"},
};

// The registry values by which the upgrade agent knows what is installed.
constexpr struct {
    const char *value, *text;
} kRegistry[] = {
    {"Path", "<TARGET_DIR>"},
    {"Version", "<MODEL_VERSION>"},
    {"BuildNumber", "<MODEL_BUILDNUMBER>"},
    {"OEM", "<COMPANY_NAME>"},
    {"Model", "<MODEL_NAME>"},
};

std::string version() {
    ZNVER made;
    ver_get_kro_zns(&made);
    return platform::format("%u.%u.%u.%u", made.major, made.minor, made.release, made.build);
}

ScriptPart make_script(const fs::path& folder, const char* build) {
    ScriptPart script;
    ScriptHeader& header = script.header;
    header.install_kind = kFullInstallation;
    put_text(header.company_name, "Zorvane");
    put_text(header.model_name, "Zorvane");
    put_text(header.model_version, version());
    put_text(header.build_number, build);
    put_text(header.target_folder, "<ROOT_DRIVE>\\zorvane");
    put_text(header.main_module, "<TARGET_DIR>\\znkrostdsvr");
    put_text(header.window_title, "Zorvane Setup");
    put_text(header.display_name, "<MODEL_NAME>");
    put_text(header.uninstall_key, "Zorvane");
    for (const auto& row : kRegistry) {
        RegistryEntry& entry = script.registry.emplace_back();
        put_text(entry.key, "HKEY_LOCAL_MACHINE\\SOFTWARE\\Zorvane");
        put_text(entry.value, row.value);
        entry.type = kTextValue;
        put_text(entry.text, row.text);
    }
    for (const auto& row : kShortcuts) {
        if (!fs::exists(folder / row.program)) continue;
        ShortcutEntry& entry = script.shortcuts.emplace_back();
        put_text(entry.name, row.name);
        put_text(entry.target, std::string("<TARGET_DIR>\\") + row.program);
        put_text(entry.folder, row.folder);
        put_text(entry.icon_file, std::string("<TARGET_DIR>\\res\\img\\") + row.picture + ".png");
    }
    ProgramEntry& recorder = script.programs.emplace_back();
    recorder.action = kStartProgram;
    recorder.wait = 1;
    put_text(recorder.command, "<TARGET_DIR>\\znkrostdsvr --at-boot");
    return script;
}

DataSet all_files(const fs::path& folder) {
    DataSet set;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        std::string target = "<TARGET_DIR>\\" + entry.path().lexically_relative(folder).string();
        std::ranges::replace(target, '/', '\\');
        set.files.push_back({entry.path(), target});
    }
    std::ranges::sort(set.files, {}, &SourceFile::target);
    return set;
}

int run(int argc, char** argv) {
    if (argc == 2 && std::string_view(argv[1]) == "--version") {
        puts(version().c_str());
        return 0;
    }
    if (argc != 4) {
        fputs("Usage: znpack FOLDER SET BUILD | znpack --version\n", stderr);
        return 2;
    }
    const std::string set = argv[2];
    return WriteScript(set + "/setup.inf", make_script(argv[1], argv[3])) &&
                   WriteDataSet(set, all_files(argv[1]))
               ? 0
               : 1;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
