// The table of all programs, by family, project and application.
#include "platform/files/path_parts.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

struct Program {
    ZnBem family;
    ZnPrj project;
    ZnApp application;
    const char16_t* file;
    const char16_t* instance_name;
};

constexpr Program kPrograms[] = {
    {kFamilyOwn, kProjectStandard, kAppWatch, u"zntqmstdwch",
     u"zn tqm standard watch console single-instance"},
    {kFamilyOwn, kProjectStandard, kAppPlayback, u"zntqmstdplb",
     u"zn tqm standard playback console single-instance"},
    {kFamilyOwn, kProjectStandard, kAppSetup, u"zntqmstdset",
     u"zn tqm standard setup console single-instance"},
    {kFamilyOwn, kProjectStandard, kAppBackup, u"zntqmstdbak",
     u"zn tqm standard backup console single-instance"},
    {kFamilyOwn, kProjectStandard, kAppServer, u"zntqmstdsvr",
     u"zn tqm standard server single-instance"},
    {kFamilyOwn, kProjectStandard, kAppShell, u"zntqmstdshl",
     u"zn tqm standard shell single-instance"},
    {kFamilyOwn, kProjectStandard, kAppWebWatch, u"zntqmstdwebwch",
     u"zn tqm standard web watch console single-instance"},
    {kFamilyKro, kProjectStandard, kAppWatch, u"zncswch",
     u"zn kro standard watch console single-instance"},
    {kFamilyKro, kProjectStandard, kAppPlayback, u"zncsplb",
     u"zn kro standard playback console single-instance"},
    {kFamilyKro, kProjectStandard, kAppSetup, u"zncsset",
     u"zn kro standard setup console single-instance"},
    {kFamilyKro, kProjectStandard, kAppBackup, u"zncsbak",
     u"zn kro standard backup console single-instance"},
    {kFamilyKro, kProjectStandard, kAppServer, u"znkrostdsvr",
     u"zn kro standard server single-instance"},
    {kFamilyKro, kProjectStandard, kAppShell, u"znkrostdshl",
     u"zn kro standard shell single-instance"},
    {kFamilyKro, kProjectStandard, kAppBlockInput, u"znkrostdblk",
     u"zn kro standard block input single-instance"},
    {kFamilyKro, kProjectStandard, kAppRunOnce, u"znkrostdrunonce",
     u"zn kro standard run once single-instance"},
    {kFamilyKro, kProjectStandard, kAppWebWatch, u"znkrostdwebwch",
     u"zn kro standard web watch console single-instance"},
    {kFamilyKro, kProjectStandard, kAppUpgradeAgent, u"DoduzidEdedo\\DoduzidEdedo",
     u"zn kro standard upgrade agent single-instance"},
    {kFamilyKro, kProjectStandard, kAppAudioServer, u"p2p\\p2p",
     u"zn kro standard 2way audio server single-instance"},
    {kFamilyVyr, kProjectStandard, kAppWatch, u"znvyrstdwch",
     u"zn vyr standard watch console single-instance"},
    {kFamilyVyr, kProjectStandard, kAppPlayback, u"znvyrstdsch",
     u"zn vyr standard search console single-instance"},
    {kFamilyVyr, kProjectStandard, kAppSetup, u"znvyrstdset",
     u"zn vyr standard setup console single-instance"},
    {kFamilyVyr, kProjectStandard, kAppBackup, u"znvyrstdbak",
     u"zn vyr standard backup console single-instance"},
    {kFamilyVyr, kProjectStandard, kAppServer, u"znvyrstdsvr",
     u"zn vyr standard server single-instance"},
    {kFamilyVyr, kProjectStandard, kAppShell, u"znvyrstdshl",
     u"zn vyr standard shell single-instance"},
    {kFamilyVyr, kProjectStandard, kAppWebWatch, u"znvyrstdwebwch",
     u"zn vyr standard web watch console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppWatch, u"zncpwch",
     u"zn tqm premium watch console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppPlayback, u"zncpplb",
     u"zn tqm premium playback console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppQuery, u"zncpqry",
     u"zn tqm premium query console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppSetup, u"zncpset",
     u"zn tqm premium setup console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppBackup, u"zncpbak",
     u"zn tqm premium backup console single-instance"},
    {kFamilyOwn, kProjectPremium, kAppServer, u"znpserver",
     u"zn tqm premium server single-instance"},
    {kFamilyOwn, kProjectPremium, kAppShell, u"znpshell", u"zn tqm premium shell single-instance"},
    {kFamilyOwn, kProjectPremium, kAppWebWatch, u"zncwebwch",
     u"zn tqm premium web watch console single-instance"},
    {kFamilyOwn, kProjectCms, kAppWatch, u"zntqmcmswch",
     u"zn tqm cms watch console single-instance"},
    {kFamilyOwn, kProjectCms, kAppPlayback, u"zntqmcmsplb",
     u"zn tqm cms playback console single-instance"},
    {kFamilyOwn, kProjectCms, kAppSetup, u"zntqmcmsset",
     u"zn tqm cms setup console single-instance"},
    {kFamilyOwn, kProjectCms, kAppEmap, u"zntqmcmsemp", u"zn tqm cms emap console single-instance"},
    {kFamilyOwn, kProjectCms, kAppBackup, u"zntqmcmsbak",
     u"zn tqm cms backup console single-instance"},
    {kFamilyOwn, kProjectCms, kAppEmergency, u"zntqmcmsemg",
     u"zn tqm cms emergency console single-instance"},
    {kFamilyOwn, kProjectCms, kAppHealth, u"zntqmcmshth",
     u"zn tqm cms health console single-instance"},
    {kFamilyOwn, kProjectCms, kAppBackupServer, u"zntqmcmsbvr",
     u"zn tqm cms backup server single-instance"},
    {kFamilyOwn, kProjectCms, kAppRemoteUpgrader, u"RemoteUpgrader",
     u"zn tqm cms remote upgrader single-instance"},
    {kFamilyKro, kProjectCms, kAppWatch, u"znccmswch", u"zn kro cms watch console single-instance"},
    {kFamilyKro, kProjectCms, kAppPlayback, u"znccmsplb",
     u"zn kro cms playback console single-instance"},
    {kFamilyKro, kProjectCms, kAppSetup, u"znccmsset", u"zn kro cms setup console single-instance"},
    {kFamilyKro, kProjectCms, kAppEmap, u"znccmsemp", u"zn kro cms emap console single-instance"},
    {kFamilyKro, kProjectCms, kAppBackup, u"znccmsbak",
     u"zn kro cms backup console single-instance"},
    {kFamilyKro, kProjectCms, kAppEmergency, u"znccmsemg",
     u"zn kro cms emergency console single-instance"},
    {kFamilyKro, kProjectCms, kAppHealth, u"znccmshth",
     u"zn kro cms health console single-instance"},
    {kFamilyKro, kProjectCms, kAppBackupServer, u"zncmsbaksvr",
     u"zn kro cms backup server single-instance"},
    {kFamilyKro, kProjectCms, kAppRemoteUpgrader, u"RemoteUpgrader",
     u"zn kro cms remote upgrader single-instance"},
    {kFamilyKro, kProjectCms, kAppAudioConsole, u"p2p\\p2p",
     u"zn kro cms 2way audio console single-instance"},
    {kFamilyKro, kProjectCms, kAppLogSearch, u"znkrologsch",
     u"zn kro cms log database search single-instance"},
    {kFamilyKro, kProjectCms, kAppLogServer, u"znkrologsvr",
     u"zn kro cms log database server single-instance"},
    {kFamilyKro, kProjectCms, kAppDatabaseViewer, u"znkroznbvwr",
     u"zn kro cms znb viewer single-instance"},
    {kFamilyViewer, kProjectViewer, kAppViewer, u"zncviwer", u"zn viewer console single-instance"},
};

const Program* find_program(uint32_t id) {
    for (const Program& program : kPrograms) {
        if (IsZnBem(id, program.family) && IsZnPrj(id, program.project) &&
            IsZnApp(id, program.application)) {
            return &program;
        }
    }
    return nullptr;
}

}  // namespace

const char16_t* GetZnAppId(uint32_t id) {
    const Program* program = find_program(id);
    return program ? program->instance_name : nullptr;
}

const char16_t* GetZnAppFileName(uint32_t id, int name_only) {
    const Program* program = find_program(id);
    if (!program) return nullptr;
    return program->file + (name_only ? platform::name_start(program->file) : 0);
}

}  // namespace zn
