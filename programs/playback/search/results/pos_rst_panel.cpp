#include "programs/playback/search/results/pos_rst_panel.h"

#include "app/panels/shared/camera_name.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"

namespace zn {
namespace {

constexpr char16_t kSales[] = u"IDC_QRY_POS_LIST", kReceipt[] = u"IDC_QRY_POS_RCT";
constexpr int kTimeColumn = 2;

// The page to which each button leads.
constexpr struct {
    const char16_t* button;
    int (*target)(int page, int count);
} kTurns[] = {{u"IDC_POS_LIST_FIRST", [](int, int) { return 1; }},
              {u"IDC_POS_LIST_PREV", [](int page, int) { return page - 1; }},
              {u"IDC_POS_LIST_NEXT", [](int page, int) { return page + 1; }},
              {u"IDC_POS_LIST_LAST", [](int, int count) { return count; }}};

bool can_turn(int from, int to, int count) {
    return GetAppSts()->is_idle() && to != from && to >= 1 && to <= count;
}

std::u16string money_text(double amount) { return format(u"%.2f", amount); }

}  // namespace

const MessageMap* QryPosRstPanel::GetMessageMap() const {
    static const MessageMap map{QryRstPanel::GetMessageMap(),
                                {on_notify(NM_CLICK, kSales, &QryPosRstPanel::OnSaleClicked),
                                 on_notify(NM_CLICK, kReceipt, &QryPosRstPanel::OnLineClicked)}};
    return &map;
}

void QryPosRstPanel::OnInit(InitEvent* event) {
    QryRstPanel::OnInit(event);
    add_columns(*this, kSales,
                {{u"IDS_POS_LIST_POS", 34},
                 {u"IDS_POS_LIST_CAM", 76},
                 {u"IDS_POS_LIST_TIME", 132},
                 {u"IDS_QRY_SELLER", 50},
                 {u"IDS_QRY_CASH", 50},
                 {u"IDS_QRY_TOTAL", 52}});
    add_columns(*this, kReceipt,
                {{u"IDS_PRODUCT", 200}, {u"IDS_UNIT_COST", 100}, {u"IDS_QUANTITY", 70}});
    show_page_number();
}

void QryPosRstPanel::clear_rows() {
    clear_list(kSales);
    clear_list(kReceipt);
    sales_.clear();
    lines_.clear();
}

void QryPosRstPanel::Clear() {
    clear_rows();
    options_.reset();
    page_ = page_count_ = 0;
    show_page_number();
}

void QryPosRstPanel::show_page_number() {
    SetChildWndText(u"IDC_POS_LIST_EDIT", format(u"%d/%d", page_, page_count_));
}

bool QryPosRstPanel::RequestPage(std::shared_ptr<const QryPosOpt> options, int page) {
    ZnSession* const session = current_session();
    if (!session ||
        !session->RequestPos(options->terminal, options->camera + 1, options->start, options->end,
                             options->first_row(page), options->last_row(page),
                             options->text.c_str(), options->field.c_str(), options->page_size)) {
        return false;
    }
    options_ = std::move(options);
    page_ = page;
    return true;
}

bool QryPosRstPanel::OnTrsRsp(const PKB_POS_TRS_RSP& answer) {
    if (!options_) return false;
    clear_rows();
    sales_ = answer.transactions;
    for (const PosTransaction& sale : sales_) {
        add_row(kSales, {sale.terminal, camera_name(sale.camera - 1),
                         GetPlbFrame()->time_format().moment_of(sale.time), sale.seller,
                         money_text(sale.cash), money_text(sale.total)});
    }
    widen_column(kSales, kTimeColumn);
    page_count_ = options_->page_count(answer.found);
    page_ = std::min(page_, page_count_);
    show_page_number();
    return true;
}

void QryPosRstPanel::OnTrsItemRsp(const PKB_POS_TRS_ITEM_RSP& answer) {
    if (sales_.empty()) return;
    clear_list(kReceipt);
    lines_ = answer.lines;
    for (const PosReceiptLine& line : lines_)
        add_row(kReceipt, {line.product, money_text(line.unit_cost), line.quantity});
}

void QryPosRstPanel::show_moment(utime time) {
    utime last = 0;
    if (GetTmlnPanel()) GetTmlnPanel()->GetLastTime(GetTmlnPanel()->GetCamSel(), last);
    show_recording(time, last);
}

void QryPosRstPanel::OnSaleClicked(NMHDR* click, Param*) {
    const PosTransaction* const sale = clicked(click, sales_);
    if (!sale || !current_session()) return;
    current_session()->RequestPosItem(sale->key, sale->terminal, options_->start, options_->end);
    show_moment(sale->time);
}

void QryPosRstPanel::OnLineClicked(NMHDR* click, Param*) {
    if (const PosReceiptLine* const line = clicked(click, lines_)) show_moment(line->time);
}

int QryPosRstPanel::OnCommand(CmdEvent* event) {
    for (const auto& [button, target] : kTurns) {
        const int page = target(page_, page_count_);
        if (event->code != BN_CLICKED || event->id != Id(button)) continue;
        if (can_turn(page_, page, page_count_) && RequestPage(options_, page))
            GetPlbFrame()->views().ReassignSelCams();
        return 1;
    }
    return QryRstPanel::OnCommand(event);
}

void QryPosRstPanel::onIdleUpdUI() {
    for (const auto& [button, target] : kTurns)
        enable_ctrl(*this, button, can_turn(page_, target(page_, page_count_), page_count_));
}

}  // namespace zn
