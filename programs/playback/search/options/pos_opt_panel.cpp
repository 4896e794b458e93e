#include "programs/playback/search/options/pos_opt_panel.h"

#include "app/panels/shared/choices.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/fields/combo_box.h"

namespace zn {
namespace {

constexpr char16_t kField[] = u"IDC_QRY_POS_QRYTYPE", kText[] = u"IDC_QRY_POS_QRY";
constexpr char16_t kTerminal[] = u"IDC_QRY_POS_POS", kPageSize[] = u"IDC_POS_LIST_COMBO";
constexpr int kTerminals = 32;  // the numbers that a till can have
constexpr int kPageSizes[] = {10, 20, 30, 50, 100};

constexpr struct {
    const char16_t *text_id, *key;
} kFields[] = {{u"IDS_ALL", u""},
               {u"IDS_PRODUCT", u"ItemName"},
               {u"IDS_UNIT_COST", u"ItemUnitCost"},
               {u"IDS_QRY_SELLER", u"Seller"},
               {u"IDS_QRY_TOTAL", u"TOTAL"},
               {u"IDS_QRY_CASH", u"CASH"}};

// Limits the range to the time with recordings: a sale without pictures could not be looked at.
void cut_to_recordings(QryOpt& options) {
    const TmlnPanel* const timeline = GetTmlnPanel();
    utime first = 0, last = 0;
    if (timeline) {
        timeline->GetFirstTime(options.camera_bit(), first);
        timeline->GetLastTime(options.camera_bit(), last);
    }
    options.start = std::max(options.start, first);
    options.end = std::min(options.end, last);
}

}  // namespace

const MessageMap* QryPosOptPanel::GetMessageMap() const {
    static const MessageMap map{
        QryOptPanel::GetMessageMap(),
        {on_control(CBN_SELCHANGE, kField, &QryPosOptPanel::OnFieldChosen)}};
    return &map;
}

void QryPosOptPanel::OnInit(InitEvent* event) {
    QryOptPanel::OnInit(event);
    std::vector<Choice> fields;
    for (const auto& field : kFields) fields.push_back({field.text_id, int32_t(fields.size())});
    fill_choices(*this, kField, fields);
    if (auto* const box = GetCtrl<ComboBox>(kTerminal)) {
        for (int terminal = 1; terminal <= kTerminals; ++terminal)
            box->AddItem(format(u"%s %d", LoadStringW(u"IDS_POS_LIST_POS"), terminal), terminal);
        box->SetCurSel(0);
    }
    if (auto* const box = GetCtrl<ComboBox>(kPageSize)) {
        for (const int size : kPageSizes) box->AddItem(format(u"%d", size), size);
        box->SetCurSel(0);
    }
}

void QryPosOptPanel::OnFieldChosen() {
    if (chosen(*this, kField, 0) == 0) SetChildWndText(kText, u"");
}

void QryPosOptPanel::onIdleUpdUI() {
    QryOptPanel::onIdleUpdUI();
    enable_when_idle({kTerminal, kPageSize});
}

std::shared_ptr<QryOpt> QryPosOptPanel::GetOptions() {
    const auto options = begin_options<QryPosOpt>();
    cut_to_recordings(*options);
    options->terminal = chosen(*this, kTerminal, 1);
    GetChildWndText(kText, options->text);
    options->text = options->text.substr(0, QryPosOpt::kLongestText);
    options->field = kFields[chosen(*this, kField, 0)].key;
    options->page_size = chosen(*this, kPageSize, kPageSizes[0]);
    return options;
}

}  // namespace zn
