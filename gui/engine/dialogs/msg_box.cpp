#include "gui/engine/dialogs/msg_box.h"

#include <algorithm>

#include "gui/engine/dialogs/news_box.h"
#include "gui/engine/drawings/caches.h"
#include "gui/engine/engine.h"
#include "gui/engine/frames/frame.h"
#include "gui/engine/layout/rsz_rule.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/res_mgr.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {
namespace {

struct Answer {
    const char16_t* text;
    int result;
};
constexpr Answer kOk{u"IDS_MSGBOX_OK", IDOK}, kCancel{u"IDS_MSGBOX_CANCEL", IDCANCEL},
    kYes{u"IDS_MSGBOX_YES", IDYES}, kNo{u"IDS_MSGBOX_NO", IDNO},
    kRetry{u"IDS_MSGBOX_RETRY", IDRETRY}, kHelp{u"IDS_MSGBOX_HELP", IDHELP};

// The low four bits of the flags are an index into kAnswers, the next four into kIcons.
const std::vector<Answer> kAnswers[] = {
    {kOk},
    {kOk, kCancel},
    {{u"IDS_MSGBOX_ABORT", IDABORT}, kRetry, {u"IDS_MSGBOX_IGNORE", IDIGNORE}},
    {kYes, kNo, kCancel},
    {kYes, kNo},
    {kRetry, kCancel},
    {kCancel, {u"IDS_MSGBOX_TRY", IDTRYAGAIN}, {u"IDS_MSGBOX_CONTINUE", IDCONTINUE}},
};
constexpr const char16_t* kIcons[] = {nullptr, u"MB_ICONERROR", u"MB_ICONQUESTION",
                                      u"MB_ICONWARNING", u"MB_ICONINFORMATION"};

constexpr uint32_t kTimeoutTimer = 0x4000;
constexpr size_t kSkinButtons = 4;  // the last is for help
constexpr SIZE kSmallest{300, 150};
constexpr int kWidestText = 560;  // a longer line is broken
constexpr int kMargin = 20;

class MsgPanel : public Panel {
 public:
    MsgPanel(HWND owner, const char16_t* text, uint32_t flags)
        : Panel(1, u"IDP_MSGBOX"), owner_(owner), text_(text ? text : u"") {
        const uint32_t type = flags & 0xF, icon = flags >> 4 & 0xF;
        answers_ = kAnswers[type < std::size(kAnswers) ? type : MB_OK];
        if (flags & MB_HELP) answers_.push_back(kHelp);
        focused_ = flags & MB_DEFBUTTON2 && answers_.size() > 1;
        default_result_ = flags & MB_HELP ? IDHELP : answers_[focused_].result;
        icon_ = icon < std::size(kIcons) ? kIcons[icon] : nullptr;
    }

    void SetTimeout(uint32_t milliseconds, int result) {
        timeout_ = milliseconds;
        default_result_ = result;
    }

    void EndUnless(const std::function<bool()>& holds) {
        constexpr uint32_t kLookEveryMs = 500;
        SetTimeout(kLookEveryMs, 0);
        holds_ = holds;
    }

    void OnInit(InitEvent* event) override {
        Panel::OnInit(event);
        SetResizing(0);
        const std::vector<uint32_t> labels = controls_of(kCtrlLabel);
        const std::vector<uint32_t> pictures = controls_of(kCtrlPicture);
        const int row_width = keep_needed_buttons();
        if (!labels.empty() && !pictures.empty()) show_icon(pictures.front(), labels.front());
        if (!labels.empty()) show_text(labels.front(), row_width + 2 * kMargin);
        if (timeout_) StartTimer(kTimeoutTimer, timeout_);
    }

    int OnCommand(CmdEvent* event) override {
        // Leaves IDCANCEL, which Escape sends, to CDialog. The code below would answer it with
        // default_result_, which may be IDYES.
        if (event->code != BN_CLICKED || event->id == IDCANCEL) return 0;
        const size_t button = std::ranges::find(buttons_, event->id) - buttons_.begin();
        const int result = button < buttons_.size() ? answers_[button].result : default_result_;
        if (result != IDHELP) return EndDialog(result), 1;
        const HELPINFO about{event->id, event->control, cursor_position()};
        zn::SendMsg(owner_, WM_HELP, 0, as_param(&about));
        return 1;
    }

    int OnTimer(TimerEvent* event) override {
        if (event->id != kTimeoutTimer) return Panel::OnTimer(event);
        if (holds_ && holds_()) return 1;
        StopTimer(kTimeoutTimer);
        EndDialog(default_result_);
        return 1;
    }

    std::u16string Describe() const override { return text_; }

 private:
    std::vector<uint32_t> controls_of(uint32_t type) const {
        std::vector<uint32_t> ids;
        if (!panel_element()) return ids;
        for (const ResControl* control : panel_element()->GetChildCtrlList()) {
            if (control->GetCtrlType() == type && IsExistWnd(control->GetId()))
                ids.push_back(Id(control->GetId()));
        }
        return ids;
    }

    // Removes the buttons that no answer needs, and returns the width of the row that is left. The
    // skin lays the row out for four buttons.
    int keep_needed_buttons() {
        const std::vector<uint32_t> all = controls_of(kCtrlButton);
        for (size_t i = 0; i < all.size(); ++i) {
            const size_t next = buttons_.size();
            if (next < answers_.size() &&
                (answers_[next].result != IDHELP || i + 1 >= kSkinButtons)) {
                SetChildWndText(all[i], LoadStringW(answers_[next].text));
                buttons_.push_back(all[i]);
            } else {
                RemRszRule(all[i]);
                RemWnd(all[i], 1);
            }
        }
        if (buttons_.empty()) return 0;
        for (size_t i = 0; i < buttons_.size(); ++i)
            AddTabOrder(buttons_[(focused_ + i) % buttons_.size()]);
        if (focused_ && buttons_.size() > 1) swap_looks(buttons_[0], buttons_[1]);
        auto* const row = dynamic_cast<RszGroup*>(GetRszRule()->GetRszItemFromWndId(buttons_[0]));
        if (!row) return 0;
        RcRule rule = row->GetRule();
        const int each =
            (rule.right.value() - static_cast<int>(row->GetInterval())) / int{kSkinButtons};
        rule.right.SetValue(row->GetCount() * each);
        row->SetRule(rule);
        return rule.right.value();
    }

    // Called when the second button is the default one, which Enter presses. The skin gives the
    // look of a default button to the first, so this exchanges the looks of the two.
    void swap_looks(uint32_t one, uint32_t other) {
        auto* const first = GetCtrl<SkinEngine>(one);
        auto* const second = GetCtrl<SkinEngine>(other);
        if (!first || !second) return;
        const DrawingUse main = use_drawing(first->GetDrawing(kDrawOwn));
        const DrawingUse plain = use_drawing(second->GetDrawing(kDrawOwn));
        first->RemDrawing(kDrawOwn);
        second->RemDrawing(kDrawOwn);
        first->SetDrawing(plain.get());
        second->SetDrawing(main.get());
    }

    // Without an icon, the text moves to the icon's place.
    void show_icon(uint32_t picture, uint32_t label) {
        if (SkinEngine* const engine = GetCtrl<SkinEngine>(picture); engine && icon_) {
            engine->RemDrawing(kDrawOwn);
            const ResImage* const image = res_mgr().GetImage(icon_);
            if (!image) return;
            auto* const drawing = new Drawing(Id(icon_), kDrawOwn);
            drawing->AddImage(IDDRI_PIC, image->GetFilePath(), CRect(image->GetSrcRect()));
            engine->SetDrawing(drawing);
            return;
        }
        RcRule icon_rule, text_rule;
        if (GetRszRule(picture, icon_rule) && GetRszRule(label, text_rule)) {
            text_rule.left = icon_rule.left;
            SetRszRule(label, text_rule);
        }
        RemRszRule(picture);
        RemWnd(picture, 1);
    }

    // The box grows by what the text needs beyond the label that the skin gives it.
    void show_text(uint32_t label_id, int least_width) {
        RecalcLayout(1, 0);
        const HWND label = handle_of(GetWndItem(label_id));
        RECT needed{0, 0, kWidestText, 0};
        CClientDC dc(this);
        dc.SelectObject(zn::GetFontFromId(label, 0));
        DrawString(dc, text_.c_str(), text_.size(), &needed,
                   kStringBlock | DT_CALCRECT | DT_NOPREFIX);

        const RECT box = window_rect(m_hWnd), room = client_rect(label);
        const int width = width_of(box) + std::max(width_of(needed) - room.right, 0);
        const int height = height_of(box) + std::max(height_of(needed) - room.bottom, 0);
        const int highest = height_of(monitor_of(owner_).rcWork);  // the buttons stay in reach
        MoveWindow({0, 0, std::max({width, least_width, kSmallest.cx}),
                    std::min(std::max(height, kSmallest.cy), highest)});
        zn::SetWndText(label, text_);
    }

    const HWND owner_;
    const std::u16string text_;
    const char16_t* icon_;
    std::vector<Answer> answers_;
    std::vector<uint32_t> buttons_;  // one for each answer
    size_t focused_;
    int default_result_;
    uint32_t timeout_ = 0;
    std::function<bool()> holds_;
};

int run(MsgPanel& box, HWND owner, const char16_t* caption) {
    const HWND main = CWnd::handle_of(GetFrame());
    std::u16string title = caption ? caption : window_title(top_level_of(owner));
    if (!caption && title.empty()) title = window_title(main);
    box.SetTitle(title.c_str());
    return box.DoModalOver(is_window(owner) ? CWnd::FromHandle(owner) : nullptr);
}

}  // namespace

int MsgBox(HWND owner, const char16_t* text, const char16_t* caption, uint32_t flags) {
    MsgPanel box(owner, text, flags);
    return run(box, owner, caption);
}

int MsgBox(const char16_t* text, const char16_t* caption, uint32_t flags) {
    return MsgBox(nullptr, text, caption, flags);
}

int MsgBoxTimer(HWND owner, const char16_t* text, uint32_t milliseconds, int result,
                const char16_t* caption, uint32_t flags) {
    MsgPanel box(owner, text, flags);
    box.SetTimeout(milliseconds, result);
    return run(box, owner, caption);
}

int NewsBox(const std::function<bool()>& holds, const char16_t* text, const char16_t* caption,
            uint32_t flags) {
    MsgPanel box(nullptr, text, flags);
    box.EndUnless(holds);
    return run(box, nullptr, caption);
}

int SkinEngine::MsgBox(const char16_t* text, const char16_t* caption, uint32_t flags) {
    return zn::MsgBox(hwnd(), text, caption, flags);
}

}  // namespace zn
