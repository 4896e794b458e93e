// The base of all pages of the setup console. It loads a page's records, asks before it changes
// them in the recorder, and tells when they could not be saved. A page says which records it has,
// and how they look; docs/architecture.md tells how one is added.
//
// The recorder lets the programs that run on its PC under its own user do everything, and this
// console is one of them. So this class itself tests the right of whoever is logged in, before each
// load and each save.
#pragma once

#include "client/media/processes/notifications.h"
#include "gui/engine/panels/panel.h"
#include "programs/setup/page/records.h"

namespace zn {

class Response;

// How a change restarts the recorder: not at all; by itself, as after a new address; because the
// console asks it to.
enum class Restart { kNone, kByRecorder, kAsked };

class SetupPanel : public Panel {
 public:
    explicit SetupPanel(int right);  // the right that the page needs, such as PMS_SET_DDNS

    // For frame, workspace and camera bar. No page overrides these.
    int SaveChanges();  // 1: the page may be left
    int SelCam(int cam);
    void OnSvrInfo();
    void OnUserPms();
    bool is_allowed() const { return allowed_; }  // the user may change it
    bool has_edits();                             // which SaveChanges() would ask about
    void OnLoadSetup(int type, const void* record, int size);

    virtual int UseCamBar() const { return 0; }
    virtual void OnAnswer(const Response&) {}  // an answer that the frame itself does not need
    virtual void OnPicture(const MdLivePicture&) {}
    virtual void OnFront(int /*front*/) {}  // the console came to the front, or left it
    virtual void OnCameraUse();             // a camera was switched on or off

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    std::u16string Describe() const override { return loaded_ ? u"loaded" : u""; }

 protected:
    virtual void prepare() {}              // once: lists, limits, columns
    virtual void request() {}              // at each load: asks for what is in no record (ports)
    virtual void show() = 0;               // records -> controls, when all have arrived
    virtual void read() = 0;               // controls -> records
    virtual void enable(bool on);          // all controls but labels
    virtual bool check() { return true; }  // false: the user was told why, and stays
    // Called after Yes. Asks again about what can't be undone; false when the user stays.
    virtual bool is_sure() { return true; }
    virtual Restart restart() const { return Restart::kNone; }
    virtual void on_saved(const PageRecord&) {}  // the record's saved() is still the old one
    virtual void on_dropped() {}                 // the edits are given up, as after No or Cancel
    virtual int CanLeaveCam(int /*cam*/) { return read(), 1; }
    virtual int OnSelCam(int /*cam*/) { return show(), 1; }

    // show(), for pages that do it at other times, such as when another entry of a list is chosen.
    void show_again();
    bool is_showing() const { return showing_ > 0; }  // show() is running: ignore notifications
    bool is_loaded() const { return loaded_; }        // all is shown, and can be edited
    int curCam = -1;

 private:
    friend class PageRecord;
    class Showing;

    void load();
    void forget();
    void begin();
    std::vector<PageRecord*> changed_records() const;
    void drop_edits();
    int ask_and_save();
    bool save(const std::vector<PageRecord*>& changed, Restart restart);

    const int right_;
    std::vector<PageRecord*> records_;
    Bitmask256 rights_;  // of the user, when the page was shown
    bool allowed_ = false, loaded_ = false;
    bool asking_ = false;
    Restart owed_ = Restart::kNone;
    int showing_ = 0;
};

}  // namespace zn
