// The line between a page and the recorder whose settings it shows. The console's frame joins it to
// the current recorder. Without a recorder, and in a program without that frame, nobody has any
// right, all counts are 0, and nothing is loaded or saved.
#pragma once

#include "common/accounts/rights.h"
#include "config/setup_types.h"

namespace zn {

// Two lists that travel like records. Both are maps from a name to what belongs to it: User::Map
// and Group::Map.
constexpr int32_t kSetupUsers = 100, kSetupGroups = 101;

// Results are 1 and 0, except for the counts.
class SetupLine {
 public:
    virtual ~SetupLine() = default;

    // The rights of the user who is logged in.
    virtual int IsUserPms(int right) const = 0;
    virtual int GetUserPms(Bitmask256& rights) const = 0;

    virtual int GetCamCount() const = 0;
    virtual int GetArmInCount() const = 0;
    virtual int GetArmOutCount() const = 0;
    virtual int GetAudCount() const = 0;

    // Asks for a record, which comes to the page's OnLoadSetup.
    virtual int Load(int type) = 0;
    // These two wait, 8 seconds at most. 1 when the recorder has done it.
    virtual int LoadSync(int type, void* record) = 0;
    // `last` ends a change of users and groups: the recorder then tells the PC's other programs.
    virtual int SaveSync(int type, const void* record, int last) = 0;
    // Has the recorder restart, so that it takes what was saved.
    virtual void SystemRebooting() = 0;
};

SetupLine& setup_line();
// Sets the line that setup_line() returns. The caller keeps owning it; null takes it away.
void set_setup_line(SetupLine* line);

}  // namespace zn
