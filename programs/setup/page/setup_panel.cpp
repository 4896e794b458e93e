#include "programs/setup/page/setup_panel.h"

#include "app/panels/shared/panel_help.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/machine/options.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/preview/preview.h"

namespace zn {
namespace {

// Enables or disables the panel's controls, and those of the panels inside it.
void enable_controls(const SkinEngine& panel, bool on) {
    for (CWnd* const window : panel.GetWndItems()) {
        const auto* const control = dynamic_cast<SkinEngine*>(window);
        if (const auto* const inner = dynamic_cast<Panel*>(window)) {
            enable_controls(*inner, on);
        } else if (!control || control->GetWndType() != kCtrlLabel) {
            if (window->IsWindowEnabled() != on) window->EnableWindow(on);
        }
    }
}

const char16_t* question(Restart restart) {
    if (restart == Restart::kNone) return u"IDS_SET_CHANGE";
    return platform::options().power ? u"IDS_SET_CHANGE_PC" : u"IDS_SET_CHANGE_REBOOT";
}

// The camera of the camera bar, or the first that the user may see when he may not see that one; -1
// when he may see none.
int first_camera() {
    if (may_see_camera(GetAppSts()->GetCurCamId())) return GetAppSts()->GetCurCamId();
    for (int camera = 0; camera < setup_line().GetCamCount(); ++camera) {
        if (may_see_camera(camera)) return camera;
    }
    return -1;
}

}  // namespace

PageRecord::PageRecord(SetupPanel& page, int type) : type_(type) { page.records_.push_back(this); }

// Exists while the controls are filled, and makes is_showing() true: the controls then send the
// same notifications as when the user types.
class SetupPanel::Showing {
 public:
    explicit Showing(SetupPanel& page) : page_(page), lock_(&page) { ++page_.showing_; }
    ~Showing() {
        --page_.showing_;
        lock_.Unlock();
        redraw_window(page_.m_hWnd, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    }

 private:
    SetupPanel& page_;
    LockWnd lock_;
};

SetupPanel::SetupPanel(int right) : right_(right) {}

void SetupPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    prepare();
    load();
}

// Gives up the edits that nobody has saved, for example after Cancel.
void SetupPanel::OnRelease(ReleaseEvent* event) {
    drop_edits();
    preview().Stop();
    Panel::OnRelease(event);
}

void SetupPanel::enable(bool on) { enable_controls(*this, on); }

void SetupPanel::show_again() {
    const Showing showing(*this);
    show();
}

// ---- Loading

void SetupPanel::load() {
    forget();
    allowed_ = setup_line().IsUserPms(right_);
    if (!allowed_) return;
    setup_line().GetUserPms(rights_);
    for (const PageRecord* const record : records_) setup_line().Load(record->type());
    request();
    if (records_.empty()) begin();
}

void SetupPanel::forget() {
    preview().Stop();
    for (PageRecord* const record : records_) record->loaded_ = false;
    allowed_ = loaded_ = false;
    enable(false);
}

// A record that comes once more does not touch the edits.
void SetupPanel::OnLoadSetup(int type, const void* record, int size) {
    if (!allowed_ || loaded_ || !setup_line().IsUserPms(right_)) return;
    for (PageRecord* const wanted : records_) {
        if (wanted->type() == type && !wanted->loaded_)
            wanted->loaded_ = wanted->take(record, size);
    }
    if (std::ranges::all_of(records_, &PageRecord::is_loaded)) begin();
}

void SetupPanel::begin() {
    if (UseCamBar()) {
        if (!may_see_camera(curCam)) curCam = first_camera();
        if (curCam < 0) return;
        GetAppSts()->SetCurCamId(curCam);
    }
    loaded_ = true;
    show_again();
    enable(true);
    TakeFirstFocus();
}

// Called when the recorder is there, perhaps again.
void SetupPanel::OnSvrInfo() {
    if (!(setup_line().IsUserPms(right_) && has_edits())) load();
}

// Called when the user's rights have changed, or another user has come.
void SetupPanel::OnUserPms() {
    Bitmask256 rights;
    setup_line().GetUserPms(rights);
    if (!setup_line().IsUserPms(right_)) {
        drop_edits();
        forget();
    } else if (!allowed_ || rights != rights_) {
        rights_ = rights;
        has_edits() ? show_again() : load();
    }
}

void SetupPanel::OnCameraUse() {
    if (!loaded_) return;
    read();
    show_again();
}

int SetupPanel::SelCam(int cam) {
    if (cam == curCam || !may_see_camera(cam)) return 0;
    const auto alive = life();
    if ((loaded_ && !CanLeaveCam(curCam)) || !*alive) return 0;
    curCam = cam;
    GetAppSts()->SetCurCamId(cam);
    if (!loaded_) return 1;
    const Showing showing(*this);
    return OnSelCam(cam);
}

// ---- Saving

std::vector<PageRecord*> SetupPanel::changed_records() const {
    std::vector<PageRecord*> changed;
    std::ranges::copy_if(records_, std::back_inserter(changed), &PageRecord::is_changed);
    return changed;
}

bool SetupPanel::has_edits() {
    if (!loaded_) return false;
    read();
    return !changed_records().empty();
}

void SetupPanel::drop_edits() {
    if (has_edits()) on_dropped();
}

// While the question is open, messages are handled: the page may lose its recorder or its user, or
// be deleted.
int SetupPanel::SaveChanges() {
    if (asking_) return 0;
    if (!has_edits()) return 1;
    const auto alive = life();
    asking_ = true;
    const int result = check() ? ask_and_save() : 0;
    if (*alive) asking_ = false;
    return result;
}

int SetupPanel::ask_and_save() {
    if (changed_records().empty()) return 1;  // check() has given up what could not be saved
    const auto alive = life();
    const Restart restart = std::max(owed_, this->restart());
    const int answer =
        MsgBox(LoadStringW(question(restart)), LoadStringW(u"IDS_SET"), MB_YESNO | MB_ICONQUESTION);
    if (!*alive || (answer != IDYES && answer != IDNO)) return 0;
    if (answer == IDNO) {
        drop_edits();
        load();
        return 1;
    }
    if (!is_sure() || !*alive) return 0;
    if (!save(changed_records(), restart)) return warn(u"IDS_SET_NOT_SAVED"), 0;
    owed_ = Restart::kNone;
    if (restart == Restart::kAsked) setup_line().SystemRebooting();
    return 1;
}

bool SetupPanel::save(const std::vector<PageRecord*>& changed, Restart restart) {
    // Shows what others have saved meanwhile, because the controls would otherwise undo it.
    if (std::ranges::count_if(changed, &PageRecord::join)) show_again();
    for (PageRecord* const record : changed) {
        if (!setup_line().IsUserPms(right_) || !record->save(record == changed.back()))
            return false;
        on_saved(*record);
        record->keep();
        owed_ = restart;  // stays owed when the next record cannot be saved
    }
    return true;
}

}  // namespace zn
