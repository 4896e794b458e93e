// Keeps the desktop from darkening and locking the screen while moving pictures are shown. On the
// main thread.
#pragma once

#include <QTimer>

namespace platform {

class LitScreen {
 public:
    LitScreen();
    ~LitScreen() { let_go(); }
    LitScreen(const LitScreen&) = delete;
    LitScreen& operator=(const LitScreen&) = delete;

    void keep();  // for some seconds from now

 private:
    static void let_go();

    QTimer end_;
};

}  // namespace platform
