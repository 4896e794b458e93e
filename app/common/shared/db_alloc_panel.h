// Lets the operator choose the drives of this PC on which its recorder records, and format them.
// The caller passes the drives, and applies the choice:
//
//     DbAllocPanel panel;
//     for (const DB_ALLOC_ITEM& drive : drives) panel.SetLogicalDrv(drive.number, &drive);
//     if (panel.DoModal() == IDOK) record_on(panel.allocation_list());
#pragma once

#include <map>
#include <set>
#include <vector>

#include "app/common/shared/panel_basics.h"
#include "common/disks/drive_format.h"
#include "media/records/drive_allocation.h"

namespace zn {

class DbAllocCtrl;

using tagDbAllocItem = DB_ALLOC_ITEM;

class DbAllocPanel : public OkCancelPanel {
 public:
    // `caption_id` is the caption of the message box that tells that a drive has been formatted. It
    // may be null.
    explicit DbAllocPanel(const char16_t* id = u"IDP_SVR_DBALLOC",
                          const char16_t* caption_id = u"IDS_TITLE_DBA")
        : OkCancelPanel(id), caption_id_(caption_id) {}

    // Call this for each drive before DoModal. `drive` is copied.
    void SetLogicalDrv(int index, const DB_ALLOC_ITEM* drive);
    // All drives, each with its `number` and the `count` of drives. After IDOK the chosen ones are
    // `in_use`.
    std::vector<DB_ALLOC_ITEM> allocation_list() const;

    void OnInit(InitEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    void OnOK() override;
    void OnCancel() override;
    const MessageMap* GetMessageMap() const override;

 private:
    DbAllocCtrl* bars() const;
    tagDbAllocItem* find(uint32_t letter);
    std::set<uint32_t> chosen() const;  // letters
    void add_bar(DbAllocCtrl& bars, const tagDbAllocItem& drive);
    void show_chosen();
    void offer_format(tagDbAllocItem& drive, int entry);
    void set_formatting(bool on);
    void tell_format_failed();
    Param OnFormatComplete(Param letter, Param);

    const char16_t* const caption_id_;
    std::map<int, tagDbAllocItem> drives_;
    StgFormat formatter_;
    bool formatting_ = false, had_store_ = false;
};

}  // namespace zn
