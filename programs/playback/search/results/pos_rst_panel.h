// IDP_QRY_RST_POS: one page of the sales that the recorder has found, and the receipt of the one
// that was clicked. A click on a sale or on a line of its receipt goes to that moment.
#pragma once

#include "programs/playback/search/results/rst_panel.h"
#include "services/packets/device_bodies.h"

namespace zn {

class QryPosRstPanel : public QryRstPanel {
 public:
    void Clear() override;
    // Asks the recorder for a page of the sales; false when it can't be asked. Keeps the options
    // for the other pages and the receipts.
    bool RequestPage(std::shared_ptr<const QryPosOpt> options, int page);
    // Returns false, and ignores the answer, if Clear() was called after the last request.
    bool OnTrsRsp(const PKB_POS_TRS_RSP& answer);
    void OnTrsItemRsp(const PKB_POS_TRS_ITEM_RSP& answer);

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    void onIdleUpdUI() override;
    const MessageMap* GetMessageMap() const override;

 private:
    void clear_rows();
    void show_page_number();
    static void show_moment(utime time);
    void OnSaleClicked(NMHDR* click, Param*);
    void OnLineClicked(NMHDR* click, Param*);

    std::shared_ptr<const QryPosOpt> options_;
    int page_ = 0, page_count_ = 0;
    // The records of the two lists, indexed by row.
    std::vector<PosTransaction> sales_;
    std::vector<PosReceiptLine> lines_;
};

}  // namespace zn
