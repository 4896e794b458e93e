// All that the recorder's window shows: the buttons that start and stop it, and its event log.
#pragma once

#include "app/common/shared/panel_basics.h"

namespace zn {

class ListCtrl;
class WindowOperator;

class SvrWorkspacePanel : public Panel {
 public:
    static constexpr size_t kMostLines = 1000;  // older lines are in the log's files

    explicit SvrWorkspacePanel(WindowOperator& recorder) : recorder_(recorder) {}

    void EnableButtons(bool start, bool stop);
    // Adds a line, and scrolls to it unless the user has scrolled away from the end.
    void AddLine(const std::u16string& line, bool needs_a_look);

    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    ListCtrl* list() const;
    void OnStart();
    void OnStop();

    WindowOperator& recorder_;
};

// The list of that panel, in which the lines that need a look have a colour of their own.
CWnd* new_log_list();

}  // namespace zn
