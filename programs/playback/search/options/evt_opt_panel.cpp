#include "programs/playback/search/options/evt_opt_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/timeline/span_kinds.h"
#include "gui/controls/fields/combo_box.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/playing/days.h"

namespace zn {
namespace {

constexpr char16_t kAll[] = u"IDC_QRY_EVT_ALL", kForm[] = u"IDC_QRY_EVT_RST";
constexpr std::pair<const char16_t*, uint32_t> kKinds[] = {{u"IDC_QRY_EVT_ARM", kRecAlarm},
                                                           {u"IDC_QRY_EVT_MOT", kRecMotion},
                                                           {u"IDC_QRY_EVT_OBJWCH", kRecObjectWatch},
                                                           {u"IDC_QRY_EVT_VIDLOSS", kRecVideoLoss}};
constexpr Choice kForms[] = {{u"IDS_QRY_AS_LIST", kResultsEventList},
                             {u"IDS_QRY_AS_THUMB", kResultsThumbnails}};

}  // namespace

const MessageMap* QryEvtOptPanel::GetMessageMap() const {
    static const MessageMap map{QryOptPanel::GetMessageMap(),
                                {on_control(CBN_SELCHANGE, kForm, &QryEvtOptPanel::OnModeChanged)}};
    return &map;
}

void QryEvtOptPanel::OnInit(InitEvent* event) {
    QryOptPanel::OnInit(event);
    check_button(*this, kAll, true);
    fill_choices(*this, kForm, kForms);
}

void QryEvtOptPanel::OnModeChanged() {
    if (GetWorkspacePanel())
        GetWorkspacePanel()->SetRstMode(chosen(*this, kForm, kResultsEventList));
}

bool QryEvtOptPanel::heeds_range() const {
    return chosen(*this, kForm, kResultsEventList) == kResultsEventList;
}

void QryEvtOptPanel::onIdleUpdUI() {
    QryOptPanel::onIdleUpdUI();
    enable_when_idle({kAll, kForm});
    for (const auto& [box, kind] : kKinds) enable_when_idle({box}, !is_checked(*this, kAll));
}

std::shared_ptr<QryOpt> QryEvtOptPanel::GetOptions() {
    const auto options = begin_options<QryEvtOpt>();
    options->timeline = GetPlbFrame()->days().timeline();
    if (!options->timeline) return nullptr;
    options->kinds = is_checked(*this, kAll) ? QryEvtOpt::kEveryKind : 0;
    for (const auto& [box, kind] : kKinds) {
        if (is_checked(*this, box)) options->kinds |= kind;
    }
    options->as_pictures = !heeds_range();
    return options;
}

}  // namespace zn
