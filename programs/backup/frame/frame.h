// The backup console's window. It lives hidden between backups: closing the window hides it.
//
// It makes the backups of this PC: exports that other programs have put into "baklist.xml", and the
// schedule of this PC's recorder.
#pragma once

#include "app/console/console_frame.h"
#include "programs/backup/frame/orders.h"
#include "programs/backup/running/runner.h"

namespace zn {

class BakWorkspacePanel;
struct LoginFailure;

class BakFrame : public ConsoleFrame {
 public:
    BakFrame();
    ~BakFrame() override;

    BakJobList& jobs() { return jobs_; }
    BakRunner& runner() { return runner_; }
    BakOrders& orders() { return orders_; }
    const BakOutcomes& outcomes() const { return outcomes_; }
    Background& background() { return background_; }
    const BakTimeFormat& format() const { return format_; }
    void set_format(const BakTimeFormat& format);

    // Null while there is none, as at the program's end.
    static BakFrame* Get();

    void OnInit(InitEvent* event) override;
    void OnCapClose() override;
    int OnTimer(TimerEvent* event) override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void use_tables();
    void on_logged_in(const ipkey& key);
    void on_login_failed(const ipkey& key, const LoginFailure& why);
    void on_removed(const AppCtx& recorder);

    BakTimeFormat format_;
    BakJobList jobs_;
    Background background_;
    Notices notices_;
    BakOutcomes outcomes_{background_};
    BakRunner runner_;
    BakOrders orders_;
    // Recorders whose failed login the user was told of. He is told again only after a login there
    // has succeeded in between.
    std::set<ipkey> unreached_;
    // This console is ending because it was started where nobody can see its window. Another one
    // starts in its place, with a visible window.
    bool makes_room_ = false;
};

}  // namespace zn
