#include "app/panels/shared/panel_help.h"

#include "app/context/consoles/logins.h"
#include "gui/engine/dialogs/files/file_browser.h"
#include "gui/engine/layout/rule.h"
#include "gui/res/elements/windows.h"
#include "services/identity/app_id.h"

namespace zn {

AppCtx* current_ctx() { return GetCtxMgr() ? GetCtxMgr()->GetCurCtx() : nullptr; }

ZnSession* current_session() { return current_ctx() ? current_ctx()->GetSession() : nullptr; }

bool has_right(int right) { return current_ctx() && current_ctx()->IsUserPms(right); }

bool may_back_up() { return has_right(IsZnApp(kAppPlayback) ? PMS_PLB_BACKUP : PMS_WATCH_BACKUP); }

uint32_t visitor_flags() {
    return is_guest(published_login().id.c_str()) ? uint32_t{kFileNoDelete} : 0;
}

CSize panel_size(const char16_t* name) {
    const ResPanel* const element = find_panel_element(name);
    ResRcRule rule;
    return element && element->GetRsz(rule) ? CRect(RcRuleToRect(rule, {})).Size() : CSize();
}

int warn(const char16_t* text_id, uint32_t flags) {
    const int before = GetAppSts()->IsShowMsgBox();
    GetAppSts()->SetShowMsgBox(1);
    const char16_t* const title =
        flags & MB_ICONINFORMATION ? nullptr : LoadStringW(u"IDS_WARNING");
    const int answer = MsgBox(LoadStringW(text_id), title, flags);
    GetAppSts()->SetShowMsgBox(before);
    return answer;
}

}  // namespace zn
