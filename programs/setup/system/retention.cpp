#include "programs/setup/system/retention.h"

#include <algorithm>
#include <climits>

#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/text/format.h"

namespace zn {
namespace {

struct Unit {
    int least, most;        // that may be chosen
    int shortest, longest;  // hours in one unit: months differ
    const char16_t *one, *many;
};
constexpr Unit kUnits[] = {
    {6, 25, 1, 1, u"IDS_RETENTION_HOUR", u"IDS_RETENTION_HOUR"},
    {1, 180, 24, 24, u"IDS_RETENTION_ONE_DAY", u"IDS_RETENTION_DAY"},
    {1, 26, 7 * 24, 7 * 24, u"IDS_RETENTION_ONE_WEEK", u"IDS_RETENTION_WEEK"},
    {1, 6, 28 * 24, 31 * 24, u"IDS_RETENTION_ONE_MONTH", u"IDS_RETENTION_MONTH"},
};

const Unit& unit_of(int type) {
    return kUnits[std::clamp<int>(type, kKeepHours, kKeepMonths) - kKeepHours];
}

const char16_t* unit_text(int type, int64_t count) {
    return LoadStringW(count == 1 ? unit_of(type).one : unit_of(type).many);
}

}  // namespace

std::pair<int, int> retention_limits(int type) { return {unit_of(type).least, unit_of(type).most}; }

bool keeps_less(const cfgSET_SYSTEM& then, const cfgSET_SYSTEM& now) {
    if (!then.bUseDBAutoDel) return false;
    const bool is_same =
        then.uRetentionType == now.uRetentionType && then.uRetentionTime == now.uRetentionTime;
    return !now.bUseDBAutoDel ||
           (!is_same && then.uRetentionTime * unit_of(then.uRetentionType).shortest <
                            now.uRetentionTime * unit_of(now.uRetentionType).longest);
}

bool may_keep_for(const cfgSET_SYSTEM& then, int64_t typed) {
    const int type = then.uRetentionType, count = then.uRetentionTime;
    const std::u16string question =
        platform::format(LoadStringW(u"IDS_SET_KEEP_OTHER"), typed, unit_text(type, typed), count,
                         unit_text(type, count));
    return MsgBox(question.c_str(), LoadStringW(u"IDS_SET"), MB_YESNO | MB_ICONQUESTION) == IDYES;
}

bool may_delete_older(const cfgSET_SYSTEM& then) {
    const std::u16string question =
        platform::format(LoadStringW(u"IDS_SET_DELETE_OLDER"), then.uRetentionTime,
                         unit_text(then.uRetentionType, then.uRetentionTime));
    return MsgBox(question.c_str(), LoadStringW(u"IDS_SET"),
                  MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

}  // namespace zn
