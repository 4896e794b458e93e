#include "programs/setup/addons/add_pos_tlk_panel.h"

#include <algorithm>

#include "gui/controls/fields/combo_box.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

using Receipt = cfgSET_POS_FORMAT_ITEM;

constexpr int kMostFormats = 16, kLongest = 258;
constexpr char16_t kDelimiter[] = u"IDC_POSDATE_DELIMIT_CMB", kDate[] = u"IDC_POSTLK_DATE_COMBO",
                   kTime[] = u"IDC_POSTLK_TIME_COMBO";

constexpr Field<Receipt> kWords[] = {
    {u"IDC_POSTLK_DEVICE_EDT", &Receipt::szPosFormatModel, kLongest},
    {u"IDC_POSTLK_TRANSST_EDT", &Receipt::szKey_STrans, kLongest},
    {u"IDC_POSTLK_TRANSED_EDT", &Receipt::szKey_ETrans, kLongest},
    {u"IDC_POSTLK_EXCEPTTRANS_EDT", &Receipt::szExceptionCode, kLongest},
    {u"IDC_POSTLK_TRANSNO_EDT", &Receipt::szMachineTrans, kLongest},
    {u"IDC_POSTLK_SELLER_EDT", &Receipt::szSeller, kLongest},
    {u"IDC_POSTLK_QUANT_EDT", &Receipt::szQuant, kLongest},
    {u"IDC_POSTLK_MONEY_EDT", &Receipt::szMoney, kLongest},
    {u"IDC_POSTLK_TOTAL_EDT", &Receipt::szTotal, kLongest},
    {u"IDC_POSTLK_CASH_EDT", &Receipt::szCash, kLongest},
    {u"IDC_POSTLK_CARD_EDT", &Receipt::szCard, kLongest},
    {u"IDC_POSTLK_CANCEL_EDT", &Receipt::szCancel, kLongest},
    {kDate, &Receipt::szDate},
    {kTime, &Receipt::szTime},
    {u"IDC_POSTLK_EXCEPTITEM0_EDT", &Receipt::szUserCutoff0, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM1_EDT", &Receipt::szUserCutoff1, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM2_EDT", &Receipt::szUserCutoff2, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM3_EDT", &Receipt::szUserCutoff3, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM4_EDT", &Receipt::szUserCutoff4, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM5_EDT", &Receipt::szUserCutoff5, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM6_EDT", &Receipt::szUserCutoff6, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM7_EDT", &Receipt::szUserCutoff7, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM8_EDT", &Receipt::szUserCutoff8, kLongest},
    {u"IDC_POSTLK_EXCEPTITEM9_EDT", &Receipt::szUserCutoff9, kLongest},
};

constexpr const char16_t* kDelimiters[] = {u"/", u".", u"-"};
constexpr const char16_t* kDates[] = {u"YYYY%sMM%sDD", u"MM%sDD%sYYYY", u"DD%sMM%sYYYY"};
constexpr const char16_t* kTimes[] = {u"HH:mm:ss", u"hh:mm:ss", u"tt hh:mm:ss", u"hh:mm:ss tt"};

}  // namespace

AddPosTlkPanel::AddPosTlkPanel()
    : EntryPage(PMS_SET_POS, {u"IDC_POSTLK_FORMAT_LIST",
                              u"IDC_POSTLK_ADD_BTN",
                              u"IDC_POSTLK_APPLY_BTN",
                              u"IDC_POSTLK_DEL_BTN",
                              {{u"IDS_NO", 44}, {u"IDS_NAME", 240}},
                              kMostFormats}) {}

const MessageMap* AddPosTlkPanel::GetMessageMap() const {
    static const MessageMap map{
        EntryPage::GetMessageMap(),
        {on_control(CBN_SELCHANGE, kDelimiter, &AddPosTlkPanel::OnDelimiter)}};
    return &map;
}

void AddPosTlkPanel::prepare() {
    EntryPage::prepare();
    if (auto* const box = GetCtrl<ComboBox>(kDelimiter)) {
        for (const char16_t* const delimiter : kDelimiters) box->AddItem(delimiter);
    }
    if (auto* const box = GetCtrl<ComboBox>(kTime)) {
        for (const char16_t* const time : kTimes) box->AddItem(time);
    }
}

void AddPosTlkPanel::fill_dates(const std::u16string& delimiter) {
    auto* const box = GetCtrl<ComboBox>(kDate);
    if (!box) return;
    const int order = box->GetCurSel();
    box->DeleteAllItems();
    for (const char16_t* const date : kDates) box->AddItem(format(date, delimiter, delimiter));
    box->SetCurSel(order);
}

void AddPosTlkPanel::OnDelimiter() {
    std::u16string delimiter;
    GetChildWndText(kDelimiter, delimiter);
    if (!is_showing()) fill_dates(delimiter);
}

EntryRow AddPosTlkPanel::row_of(int number, const Item& receipt) const {
    return {format(u"%d", number), receipt.szPosFormatModel.c_str()};
}

void AddPosTlkPanel::begin_entry(Item& receipt) const {
    receipt.szDate = format(kDates[0], kDelimiters[0], kDelimiters[0]);
    receipt.szTime = kTimes[0];
}

void AddPosTlkPanel::show_entry(const Item& receipt) {
    std::u16string delimiter = kDelimiters[0];
    for (const char16_t* const known : kDelimiters) {
        if (std::u16string_view(receipt.szDate.c_str()).find(known) != std::u16string::npos)
            delimiter = known;
    }
    show_text(*this, kDelimiter, delimiter.c_str());
    fill_dates(delimiter);
    show_fields(*this, kWords, receipt);
}

void AddPosTlkPanel::read_entry(Item& receipt) const { read_fields(*this, kWords, receipt); }

std::u16string AddPosTlkPanel::refusal(const Item& receipt, int) const {
    if (!*receipt.szKey_STrans) return u"IDS_INPUT_POSTLK_TRANSST";
    return *receipt.szKey_ETrans ? u"" : u"IDS_INPUT_POSTLK_TRANSED";
}

bool AddPosTlkPanel::may_delete(int index) {
    const ZnStringW name = items()[index].szPosFormatModel.c_str();
    const bool is_used = std::ranges::any_of(tills_->items, [&](const auto& till) {
        return name.compare_nocase(till.szPosFormat.c_str()) == 0;
    });
    if (index > 0 && !is_used) return EntryPage::may_delete(index);
    tell(index > 0 ? u"IDS_POSTLK_IN_USE" : u"IDS_CANNOT_POSTLK_DELETE");
    return false;
}

}  // namespace zn
