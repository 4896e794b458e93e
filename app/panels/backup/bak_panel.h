// IDP_BAK: what is to be backed up, in which format, and where to. It collects the choices and
// writes nothing:
//
//     BakPanel panel;
//     if (panel.InitBakup(job, date_format) && panel.DoModal() == IDOK) use(panel.GetBackupItem());
#pragma once

#include "app/panels/backup/backup_choices.h"
#include "app/panels/shared/panel_help.h"

namespace zn {

class BakPanel : public OkCancelPanel {
 public:
    // The console sends this for every answer to kPkGetBackupSize. `wParam` is 1 after the job has
    // got its size, and 0 when the recorder refused to tell it.
    static constexpr uint32_t kMsgSizeAnswered = 11026;

    explicit BakPanel(int /*popup*/ = 1, ControlId id = u"IDP_BAK") : OkCancelPanel(id) {}

    // The job must outlive the panel. 0 when its recorder is gone or has not told its drives yet. A
    // second call keeps the choices; InitMedia then shows the drives that there are now.
    int InitBakup(const Bak* job, const char16_t* date_format);
    void InitMedia();
    // Drives of this PC that are not offered, bit 0 for A.
    void SetActiveDbMask(uint32_t drives) { hidden_drives_ = drives; }

    // After IDOK: what is to be written, and by which recorder's PC.
    tagInstBakupItem GetBackupItem() const { return choices_.item(); }
    ipkey GetServerKey() const { return server_; }
    int IsLocalServer() const;

    void OnInit(InitEvent* event) override;
    void OnOK() override;
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    // bak_panel.cpp: what is copied
    void init_cameras();
    void init_options();
    void show_times();
    void show_format();
    void show_size();
    void read_cameras();
    void read_times();
    void read_options();
    void read_choices();
    void forget_size();
    void OnFormat();
    Param OnSizeAnswered(Param known, Param);

    // bak_panel_target.cpp: where it goes
    std::vector<BackupDevice> devices() const;
    void show_servers();
    void show_media();
    void show_devices();
    void OnServer();
    void OnMedia();
    void OnDevice();
    void OnBrowse();

    const Bak* job_ = nullptr;
    std::u16string date_format_;
    uint32_t hidden_drives_ = 0;
    BackupChoices choices_;
    // The cameras that a format for one camera has left out. They come back with the next format,
    // because the arrow keys and the wheel lead past such formats.
    uint64_t left_out_ = 0;
    ipkey server_;
    std::optional<BackupDevice> wanted_;  // chosen last; gone while a stick is changed
    bool size_is_due_ = false;            // the size of the present choices has not been asked for
    int sizes_awaited_ = 0;               // only the last answer is about the present choices
};

}  // namespace zn
