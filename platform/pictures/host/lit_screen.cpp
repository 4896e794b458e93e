#include "platform/pictures/host/lit_screen.h"

#include <QDBusConnection>
#include <QDBusMessage>

namespace platform {
namespace {

// The request to keep the screen lit has a connection of its own, because the desktop forgets it
// when that connection ends.
constexpr char kConnection[] = "lit screen";

}  // namespace

LitScreen::LitScreen() {
    constexpr int kPictureHolds = 10'000;  // ms
    end_.setSingleShot(true);
    end_.setInterval(kPictureHolds);
    end_.callOnTimeout(&LitScreen::let_go);
}

// Asks the desktop by the protocol that Debian's desktops share.
void LitScreen::keep() {
    if (!end_.isActive()) {
        constexpr char kName[] = "org.freedesktop.ScreenSaver";
        QDBusMessage wish =
            QDBusMessage::createMethodCall(kName, "/org/freedesktop/ScreenSaver", kName, "Inhibit");
        wish << "Zorvane"
             << "Cameras are being watched";
        QDBusConnection::connectToBus(QDBusConnection::SessionBus, kConnection).send(wish);
    }
    end_.start();
}

void LitScreen::let_go() { QDBusConnection::disconnectFromBus(kConnection); }

}  // namespace platform
