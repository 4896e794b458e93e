// Which program this is. All programs are built from one source for several families, customers,
// projects and editions, and each says once, at its start, which of them it is:
//
//     31     26 25      18 17     12 11     6 5           0
//     | family |   OEM    | project | edition | application |
#pragma once

#include <cstdint>

#include "common/ids/version.h"

namespace zn {

enum ZnBem : uint32_t { kFamilyViewer = 0, kFamilyOwn = 1, kFamilyKro = 3, kFamilyVyr = 4 };

// The customers. 3, 5, 6 and 8 are customers, too, but have no constant here.
enum ZnOem : uint32_t { kOemNone = 0, kOemTqm = 1, kOemKro = 2, kOemPim = 4, kOemVyr = 7 };

enum ZnPrj : uint32_t {
    kProjectNone = 0,
    kProjectViewer,
    kProjectStandard,
    kProjectPremium,
    kProjectCms,  // central management
};

enum ZnEdt : uint32_t { kEditionNone = 0 };

enum ZnApp : uint32_t {
    kAppNone = 0,
    kAppWatch,
    kAppPlayback,
    kAppQuery,
    kAppSetup,
    kAppBackup,
    kAppEmap,
    kAppEmergency,
    kAppHealth,
    kAppViewer,
    kAppDatabaseViewer,
    kAppServer,
    kAppBackupServer,
    kAppShell,
    kAppBlockInput,
    kAppRunOnce,
    kAppWebWatch,
    kAppUpgradeAgent,
    kAppRemoteUpgrader,
    kAppAudioServer,
    kAppAudioConsole,
    kAppLogSearch,
    kAppLogServer,
};

// Called at the program's start, before any other thread runs. Each value must fit its field.
void SetZnAppId(ZnBem family, ZnOem oem, ZnPrj project, ZnEdt edition, ZnApp application);
uint32_t GetZnAppId();  // 0 until then
int IsZnAppId(uint32_t id);
constexpr uint32_t GetZnAppIdNone() { return 0; }
constexpr int IsZnAppIdNone(uint32_t id) { return id == GetZnAppIdNone(); }

ZnBem GetZnBem(uint32_t id = GetZnAppId());
ZnOem GetZnOem(uint32_t id = GetZnAppId());
ZnPrj GetZnPrj(uint32_t id = GetZnAppId());
ZnEdt GetZnEdt(uint32_t id = GetZnAppId());
ZnApp GetZnApp(uint32_t id = GetZnAppId());

inline int IsZnBem(uint32_t id, ZnBem value) { return GetZnBem(id) == value; }
inline int IsZnOem(uint32_t id, ZnOem value) { return GetZnOem(id) == value; }
inline int IsZnPrj(uint32_t id, ZnPrj value) { return GetZnPrj(id) == value; }
inline int IsZnEdt(uint32_t id, ZnEdt value) { return GetZnEdt(id) == value; }
inline int IsZnApp(uint32_t id, ZnApp value) { return GetZnApp(id) == value; }
inline int IsZnBem(ZnBem value) { return GetZnBem() == value; }
inline int IsZnOem(ZnOem value) { return GetZnOem() == value; }
inline int IsZnPrj(ZnPrj value) { return GetZnPrj() == value; }
inline int IsZnEdt(ZnEdt value) { return GetZnEdt() == value; }
inline int IsZnApp(ZnApp value) { return GetZnApp() == value; }

// This program's id with one field replaced: GetZnAppId(kAppBackup) is its backup console.
uint32_t GetZnAppId(ZnBem family);
uint32_t GetZnAppId(ZnOem oem);
uint32_t GetZnAppId(ZnPrj project);
uint32_t GetZnAppId(ZnEdt edition);
uint32_t GetZnAppId(ZnApp application);

// GetZnAppId returns the name under which a program marks itself as running. GetZnAppFileName
// returns its file without an extension: the path below the programs' folder, or only the name when
// `name_only` is set. Both ignore OEM and edition, and return null when there is no such program.
const char16_t* GetZnAppId(uint32_t id);
const char16_t* GetZnAppFileName(uint32_t id, int name_only = 0);

// The version of the recorder, and that of the central management, for the customer in `id`. All
// zeros when this customer has none.
ZNVER GetZnsVersion(uint32_t id);
ZNVER GetCmsVersion(uint32_t id);

// The division of the screen that shows all cameras of a board with this many channels; -1 when no
// board has that many.
int ChToDiv(int channels);

}  // namespace zn
