// A small program with every native control, worked from outside. Its caption tells what happened
// last. To try it on a screen: zndesktop_test --part=gallery

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/controls/list_view/list_view.h"
#include "platform/desktop/controls/lists/combo_box.h"
#include "platform/desktop/controls/printing/print_dialog.h"
#include "platform/desktop/dialogs/push_button.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/exchange/drag_drop.h"
#include "platform/drawing/module/module.h"
#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"

namespace platform {
namespace {

enum Id : uint32_t {
    kName = 10,
    kSecret,
    kQuality,
    kUser,
    kNotes,
    kCameras,
    kEvents,
    kView,
    kPrint,
    kDrag
};
constexpr const char16_t* kNames[] = {u"name",    u"secret", u"quality", u"user",  u"notes",
                                      u"cameras", u"events", u"view",    u"print", u"drag"};
constexpr const char16_t* kPlaces[] = {u"Back door", u"Entrance", u"Loading bay", u"Fresh food",
                                       u"Yard"};
constexpr int kCaption = 28, kEventCount = 100'000;

uint16_t note_format() { return register_clipboard_format(u"ZN note"); }

struct DragSource : PushButton {
    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message != WM_LBUTTONDOWN) return PushButton::WindowProc(message, wParam, lParam);
        COleDataSource source;
        source.CacheGlobalData(note_format(), "!", 1);
        return source.DoDragDrop(DROPEFFECT_COPY);
    }
};

struct NoteTarget : COleDropTarget {
    uint32_t OnDragEnter(CWnd*, COleDataObject*, uint32_t, POINT) override {
        return DROPEFFECT_COPY;
    }
    uint32_t OnDragOver(CWnd*, COleDataObject*, uint32_t, POINT) override {
        return DROPEFFECT_COPY;
    }
    void OnDrop(CWnd* window, COleDataObject*, uint32_t, POINT) override {
        static_cast<CEdit*>(window)->ReplaceSel(u"dropped");
    }
};

struct Gallery : CDialog {
    bool OnInitDialog() override {
        constexpr uint32_t kPlain = WS_VISIBLE | WS_TABSTOP, kField = kPlain | WS_BORDER;
        name.Create(kField, {16, 44, 248, 76}, this, kName);
        secret.Create(kField | ES_PASSWORD, {16, 84, 248, 116}, this, kSecret);
        quality.Create(kField | CBS_DROPDOWNLIST, {16, 124, 248, 156}, this, kQuality);
        user.Create(kField | CBS_DROPDOWN | CBS_SORT, {16, 164, 248, 196}, this, kUser);
        notes.Create(kField | ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL, {16, 204, 248, 292}, this,
                     kNotes);
        cameras.Create(kField | LBS_NOTIFY, {16, 300, 248, 422}, this, kCameras);
        events.Create(kPlain | LVS_REPORT | LVS_SHOWSELALWAYS, {}, this, kEvents);
        int x = 264, id = kView;
        for (PushButton* button : {&view, &print, static_cast<PushButton*>(&drag)}) {
            button->Create(kPlain, CRect({x, 44}, {96, 32}), this, id);
            button->SetWindowText(kNames[id++ - kName]);
            x += 104;
        }
        target.Register(&notes);
        fill();
        SetWindowText(u"Controls");
        MoveWindow({100, 100, 860, 546});
        return true;
    }

    void fill() {
        for (const char16_t* text : {u"Best", u"High", u"Normal", u"Low", u"Lowest"})
            quality.AddString(text);
        quality.SetCurSel(1);
        for (int i = 1; i <= 32; ++i) {
            cameras.AddString(format(u"Camera %d", i));
            user.AddString(format(u"user %02d", 33 - i));
        }
        for (const auto& [images, size] : {std::pair{&small, 20}, {&large, 32}}) {
            const HICON icon = symbol_icon(u"videocam", size, look::kMuted);
            images->Create(size, size);
            images->Add(icon);
            DestroyIcon(icon);
        }
        events.SetImageList(&small, LVSIL_SMALL);
        events.SetImageList(&large, LVSIL_NORMAL);
        events.InsertColumn(0, u"Camera", LVCFMT_LEFT, 140);
        events.InsertColumn(1, u"Number", LVCFMT_RIGHT, 90);
        events.InsertColumn(2, u"Event", LVCFMT_LEFT, 260);
        for (int i = 0; i < kEventCount; ++i) {
            events.InsertItem(i, kPlaces[i % std::size(kPlaces)], 0);
            events.SetItemText(i, 1, format(u"%d", i));
            events.SetItemText(i, 2, u"Motion detected");
        }
    }

    void tell(const std::u16string& news) {
        SetWindowText(news);
        Invalidate();
    }
    void OnQuality() { tell(u"quality " + quality.GetWindowText()); }
    void OnCamera() { tell(cameras.GetText(cameras.GetCurSel())); }
    void OnView() { events.ModifyStyle(LVS_TYPEMASK, (events.GetStyle() + 1) & LVS_TYPEMASK); }
    void OnEvent(NMHDR* notice, Param*) {
        tell(format(u"event %d", reinterpret_cast<NMLISTVIEW*>(notice)->iItem));
    }
    void OnPrint() {
        CPrintDialog dialog;
        if (dialog.DoModal() != IDOK) return tell(u"not printed");
        const HDC dc = dialog.GetPrinterDC();
        const bool begun = StartDoc(dc, u"Notes") && StartPage(dc);
        TextOut(dc, 0, 0, notes.GetWindowText());
        tell(begun && EndPage(dc) && EndDoc(dc) ? u"printed" : u"failed");
    }
    void OnOK() override {}
    void OnCancel() override { DestroyWindow(); }

    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{
            CDialog::GetMessageMap(),
            {on_control(CBN_SELCHANGE, kQuality, &Gallery::OnQuality),
             on_control(LBN_SELCHANGE, kCameras, &Gallery::OnCamera),
             on_notify(NM_CLICK, kEvents, &Gallery::OnEvent), on_command(kView, &Gallery::OnView),
             on_command(kPrint, &Gallery::OnPrint)}};
        return &map;
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        const RECT all = client_rect(m_hWnd), caption{0, 0, all.right, kCaption};
        if (message == WM_SIZE) events.MoveWindow({264, 84, all.right - 16, all.bottom - 16});
        if (message == WM_NCHITTEST &&
            contains(caption, screen_to_client(m_hWnd, point_of(lParam))))
            return HTCAPTION;
        if (message == WM_PAINT) {
            CPaintDC dc(this);
            dc.FillSolidRect(&caption, look::kWindow);
            dc.SetTextColor(look::kMuted);
            DrawText(dc, GetWindowText(), inflated(caption, -16, 0), DT_SINGLELINE | DT_VCENTER);
        }
        return CDialog::WindowProc(message, wParam, lParam);
    }

    CImageList small, large;
    CEdit name, secret, notes;
    CComboBox quality, user;
    CListBox cameras;
    CListCtrl events;
    PushButton view, print;
    DragSource drag;
    NoteTarget target;
};

struct Program : CWinApp {
    bool InitInstance() override {
        set_control_names({nullptr, [](uint32_t id) {
                               return id >= kName && id <= kDrag ? kNames[id - kName] : nullptr;
                           }});
        m_pMainWnd = &gallery;
        return gallery.CreateIndirect({WS_POPUP | WS_THICKFRAME | WS_VISIBLE | WS_CLIPCHILDREN},
                                      nullptr);
    }
    Gallery gallery;
};

const zntest::Part gallery("gallery", [](zntest::Channel&) {
    return run_beside_pictures([] { return Program().Main(1, &program_invocation_name); });
});

TEST(Gallery, EveryControlWorksFromOutside) {
    zntest::Driver user("/proc/self/exe", {"--part=gallery"}, {"HOME=" + native_path(u"C:\\home")});
    user.click("name");
    user.type("Café Ωμέγα");
    for (const char* key : {"Ctrl+Shift+Left", "Ctrl+X", "Tab", "Ctrl+V"}) user.key(key);
    EXPECT_EQ(user.text("name"), "Café ");
    EXPECT_EQ(user.text("secret"), "Ωμέγα");

    user.click("quality");
    EXPECT_EQ(user.rect("class:ComboLBox").top, user.rect("quality").bottom);
    user.click("class:ComboLBox");
    EXPECT_EQ(user.text("main"), "quality Normal");

    user.wheel("cameras", -1);
    user.click("cameras", POINT{10, 10});
    EXPECT_EQ(user.text("main"), "Camera 4");

    // The thumb, dragged to the far end, leads to the last of all rows.
    const CRect list = user.rect("events");
    user.press("events", POINT{list.Width() - 8, 24});
    user.move("events", POINT{list.Width() - 8, 2 * list.Height()});
    user.release();
    user.click("events", POINT{10, list.Height() - 20});
    EXPECT_EQ(user.text("main"), "event 99999");

    user.drag("drag", {}, "notes");
    user.wait_text("notes", "dropped");

    ASSERT_EQ(mkdir(native_path(u"C:\\home").c_str(), 0700), 0);
    user.click("print");
    user.wait_for("text:Print");
    user.click("active/#100");
    user.key("End");
    user.key("Enter");
    user.click("active/#103");
    user.key("Ctrl+A");
    user.type("notes.pdf");
    user.key("Enter");
    user.wait_text("main", "printed");
    EXPECT_EQ(access(native_path(u"C:\\home\\notes.pdf").c_str(), R_OK), 0);
    user.close();
    EXPECT_EQ(user.wait_for_end(), 0);
}

}  // namespace
}  // namespace platform
