#include "programs/playback/search/options/thumb_opt_panel.h"

#include <algorithm>

#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/spin_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kCustom[] = u"IDC_QRY_CUSTOM";
constexpr char16_t kEdit[] = u"IDC_QRY_THUMB_INTV", kSpin[] = u"IDC_QRY_THUMB_INTV_SPIN";
constexpr std::pair<const char16_t*, int> kIntervals[] = {
    {u"IDC_QRY_1HOUR", 60}, {u"IDC_QRY_30MIN", 30}, {u"IDC_QRY_10MIN", 10}};
constexpr int kMostMinutes = 60;

}  // namespace

const MessageMap* QryThumbOptPanel::GetMessageMap() const {
    static const MessageMap map{QryOptPanel::GetMessageMap(),
                                {on_control(EN_UPDATE, kEdit, &QryThumbOptPanel::OnMinutesTyped)}};
    return &map;
}

void QryThumbOptPanel::OnInit(InitEvent* event) {
    QryOptPanel::OnInit(event);
    auto* const edit = GetCtrl<Edit>(kEdit);
    auto* const spin = GetCtrl<SpinCtrl>(kSpin);
    if (edit) edit->LimitText(2);
    if (edit && spin) {
        spin->SetBuddyWnd(edit->m_hWnd);
        spin->SetRange(1, kMostMinutes);
    }
    SetChildWndText(kEdit, kMostMinutes);
    check_button(*this, kIntervals[0].first, true);
}

int QryThumbOptPanel::typed_minutes() const {
    int minutes = 0;
    GetChildWndText(kEdit, minutes);
    return minutes;
}

void QryThumbOptPanel::OnMinutesTyped() {
    const int minutes = std::clamp(typed_minutes(), 1, kMostMinutes);
    if (minutes == typed_minutes()) return;
    SetChildWndText(kEdit, minutes);
    // Selects the number, which the user has not typed, so that the next digit replaces it.
    if (auto* const edit = GetCtrl<Edit>(kEdit)) edit->SetSel(0, -1);
}

void QryThumbOptPanel::onIdleUpdUI() {
    QryOptPanel::onIdleUpdUI();
    for (const auto& [button, minutes] : kIntervals) enable_when_idle({button});
    enable_when_idle({kCustom});
    enable_when_idle({kEdit, kSpin}, is_checked(*this, kCustom));
}

std::shared_ptr<QryOpt> QryThumbOptPanel::GetOptions() {
    const auto options = begin_options<QryThumbOpt>();
    options->minutes = std::clamp(typed_minutes(), 1, kMostMinutes);
    for (const auto& [button, minutes] : kIntervals) {
        if (is_checked(*this, button)) options->minutes = minutes;
    }
    return options;
}

}  // namespace zn
