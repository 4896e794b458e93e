#include "tests/setup/page_host.h"

#include "app/panels/status/app_sts.h"
#include "gui/engine/frames/frame.h"
#include "gui/res/ids.h"
#include "platform/text/utf.h"
#include "programs/setup/bars/camera_bar.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/frame/pages.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr char kBox[] = "IDP_MSGBOX";

std::vector<uint8_t> image_of(int type, const void* record) {
    uint8_t* image = nullptr;
    uint32_t length = 0;
    if (SetupManager().SaveToMemory(record, type, image, length) != kSetupDone) return {};
    const std::unique_ptr<uint8_t[]> owned(image);
    return {image, image + length};
}

class HostFrame : public Frame {
 public:
    HostFrame(const char16_t* name, Panel* (*make)())
        : Frame(u"res\\znresprofile_std_set.xml", u"IDFRM_SETUP"), name_(name), make_(make) {}

    Panel* OnNewPanel(const char16_t* name) override {
        if (make_ && Id(name) == Id(name_)) return make_();
        if (Id(name) == Id(u"IDP_WORKSPACE")) return new WorkspacePanel;
        if (Id(name) == Id(u"IDP_CAM_BTN")) return new CamBtnPanel;
        Panel* const page = new_page(name);
        return page ? page : new EmptyPanel;
    }

 private:
    const char16_t* const name_;
    Panel* (*const make_)();
};

}  // namespace

PageHost::PageHost(const char16_t* page, HostedRecorder recorder)
    : PageHost(page, nullptr, std::move(recorder)) {}

PageHost::PageHost(const char16_t* name, Panel* (*make)(), HostedRecorder recorder)
    : recorder_(std::move(recorder)) {
    SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppSetup);
    for (const int right : recorder_.denied) rights_.SetBit(right, 0);
    GetAppSts()->SetCurCamId(-1);
    set_setup_line(this);
    auto* const frame = new HostFrame(name, make);
    if (!frame->Create()) throw std::runtime_error("the skin cannot be loaded");
    program_.m_pMainWnd = frame;
    frame->ShowWnd(kShowMaximized);
    if (!GetWorkspacePanel()->ShowPage(name)) throw std::runtime_error("there is no such page");
}

PageHost::~PageHost() {
    if (GetFrame()) GetFrame()->DestroyWindow();
    set_setup_line(nullptr);
}

SetupPanel& PageHost::page() const { return *GetCurPage(); }

void PageHost::give(int type, const void* record, int size) {
    std::erase(awaited_, type);
    if (SetupManager().IsValidType(type)) given_[type] = image_of(type, record);
    page().OnLoadSetup(type, record, size);
}

void PageHost::give_the_rest(void (*edit)(int type, void* record)) {
    SetupManager defaults;
    defaults.SetRepositoryInstanceName(u"C:\\setup_defaults");
    for (const int type : std::vector(awaited_)) {
        if (!defaults.IsValidType(type)) continue;
        char* const record = new char[defaults.GetTypeSize(type)]();
        defaults.Load(record, type, 1);
        if (edit) edit(type, record);
        give(type, record);
        defaults.RemSetupData(record, type);  // frees the record's block, too
    }
}

void PageHost::allow(int right, bool on) {
    rights_.SetBit(right, on);
    page().OnUserPms();
}

int PageHost::Load(int type) {
    std::erase(awaited_, type);
    awaited_.push_back(type);
    return 1;
}

int PageHost::LoadSync(int type, void* record) {
    if (on_load_sync) return on_load_sync(type, record);
    if (const auto given = given_.find(type); given != given_.end()) {
        const std::vector<uint8_t>& image = given->second;
        return SetupManager().LoadFromMemory(record, type, image.data(), image.size()) > 0;
    }
    SetupManager defaults;
    defaults.SetRepositoryInstanceName(u"C:\\setup_defaults");
    return defaults.Load(record, type, 1) == kSetupDone;
}

int PageHost::SaveSync(int type, const void* record, int last) {
    if (refuses) return 0;
    saves.push_back(last ? -type : type);
    if (on_save) return on_save(type, record, last);
    given_[type] = images_[type] = image_of(type, record);
    return !images_[type].empty();
}

int PageHost::leave(int answer) {
    int result = 0;
    answering(answer, [&] { result = page().SaveChanges(); });
    EXPECT_EQ(asked_, answer != 0) << "the question: " << told_;
    return result;
}

void PageHost::press(const char* button, int answer) {
    const HWND window = page().m_hWnd;
    const uint32_t id = Id(platform::to_utf16(button).c_str());
    answering(answer, [&] { send_message(window, WM_COMMAND, make_param(id, BN_CLICKED), 0); });
}

void PageHost::answering(int answer, const std::function<void()>& act) {
    asked_ = false;
    zntest::Meanwhile* boxes = nullptr;
    zntest::Meanwhile meanwhile([&] {
        if (!user.visible(kBox)) return;
        answer_box(answer);
        boxes->again();
    });
    boxes = &meanwhile;
    act();
}

// A question has two buttons, and a message has one.
void PageHost::answer_box(int answer) {
    told_ += user.describe(kBox) + "\n";
    const bool is_question = user.visible("IDC_MSGBOX_2");
    asked_ |= is_question;
    if (is_question && answer != IDYES && answer != IDNO) return user.key("Escape");
    user.click(is_question && answer == IDNO ? "IDC_MSGBOX_2" : "IDC_MSGBOX_1");
}

}  // namespace zn
