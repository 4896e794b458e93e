// The program's icon in the panel, by the protocol that Debian's desktops share: an object on the
// session bus, org.kde.StatusNotifierItem, of which the panel's watcher is told.
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusPendingCall>
#include <QDBusServiceWatcher>
#include <QDBusVirtualObject>
#include <QImage>
#include <QtEndian>

#include "platform/desktop/host/status_icon.h"
#include "platform/drawing/module/module.h"
#include "platform/pictures/application.h"
#include "platform/windows/message.h"

namespace {

struct Pixmap {
    int width = 0, height = 0;
    QByteArray pixels;  // alpha first, not multiplied with the colours
};

struct ToolTip {
    QString icon;
    QList<Pixmap> pixmaps;
    QString title, text;
};

QDBusArgument& operator<<(QDBusArgument& to, const Pixmap& pixmap) {
    to.beginStructure();
    to << pixmap.width << pixmap.height << pixmap.pixels;
    to.endStructure();
    return to;
}
const QDBusArgument& operator>>(const QDBusArgument& from, Pixmap&) { return from; }

QDBusArgument& operator<<(QDBusArgument& to, const ToolTip& tip) {
    to.beginStructure();
    to << tip.icon << tip.pixmaps << tip.title << tip.text;
    to.endStructure();
    return to;
}
const QDBusArgument& operator>>(const QDBusArgument& from, ToolTip&) { return from; }

}  // namespace

Q_DECLARE_METATYPE(Pixmap)
Q_DECLARE_METATYPE(ToolTip)

namespace platform {
namespace {

constexpr char kWatcher[] = "org.kde.StatusNotifierWatcher";
constexpr char kWatcherPath[] = "/StatusNotifierWatcher";
constexpr char kItemPath[] = "/StatusNotifierItem";  // where watchers look for it

Pixmap pixmap_of(const Picture& picture) {
    Pixmap pixmap{picture.width(), picture.height(), {}};
    const QImage image(reinterpret_cast<const uchar*>(picture.row(0)), picture.width(),
                       picture.height(), QImage::Format_ARGB32_Premultiplied);
    const QImage plain = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < plain.height(); ++y) {
        const auto* const row = reinterpret_cast<const quint32*>(plain.constScanLine(y));
        for (int x = 0; x < plain.width(); ++x) {
            const quint32 pixel = qToBigEndian(row[x]);
            pixmap.pixels.append(reinterpret_cast<const char*>(&pixel), sizeof pixel);
        }
    }
    return pixmap;
}

class StatusItem final : public QDBusVirtualObject {
 public:
    explicit StatusItem(const desktop::StatusIcon& icon)
        : icon_(icon), bus_(QDBusConnection::sessionBus()), watcher_(kWatcher, bus_) {
        qDBusRegisterMetaType<Pixmap>();
        qDBusRegisterMetaType<QList<Pixmap>>();
        qDBusRegisterMetaType<ToolTip>();
        const QString id = QString::fromStdString(icon.id),
                      tip = QString::fromStdU16String(icon.tip);
        const QList<Pixmap> pixmaps{pixmap_of(*icon.picture)};
        properties_ = {
            {"Category", "ApplicationStatus"},
            {"Id", id},
            {"Title", tip},
            {"Status", "Active"},
            {"WindowId", 0},
            {"IconName", ""},
            {"IconPixmap", QVariant::fromValue(pixmaps)},
            {"ToolTip", QVariant::fromValue(ToolTip{"", {}, tip, ""})},
            {"ItemIsMenu", false},
        };
        bus_.registerVirtualObject(kItemPath, this);
        // A panel that starts anew doesn't ask for icons, so they have to introduce themselves
        // again.
        QObject::connect(&watcher_, &QDBusServiceWatcher::serviceRegistered, this,
                         [this] { introduce(); });
        introduce();
    }

    QString introspect(const QString&) const override { return {}; }

    bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
        const QString what = message.member();
        const QVariantList arguments = message.arguments();
        if (what == "Get" && arguments.size() == 2) {
            const QVariant value = properties_.value(arguments[1].toString());
            return value.isValid() &&
                   bus.send(message.createReply(QVariant::fromValue(QDBusVariant(value))));
        }
        if (what == "GetAll") return bus.send(message.createReply(QVariant(properties_)));
        // Some panels send only Activate, for a click with either button.
        if (what != "ContextMenu" && what != "Activate") return false;
        if (arguments.size() == 2)
            post_message(icon_.owner, icon_.message, arguments[0].toInt(), arguments[1].toInt());
        return bus.send(message.createReply());
    }

 private:
    void introduce() {
        QDBusMessage call = QDBusMessage::createMethodCall(kWatcher, kWatcherPath, kWatcher,
                                                           "RegisterStatusNotifierItem");
        call << bus_.baseService();
        bus_.asyncCall(call);
    }

    const desktop::StatusIcon icon_;
    QDBusConnection bus_;
    QDBusServiceWatcher watcher_;
    QVariantMap properties_;
};

}  // namespace
}  // namespace platform

extern "C" ZN_PICTURES_EXPORT void zn_show_status_icon(const platform::desktop::StatusIcon& icon) {
    platform::on_main_thread([icon] {
        static std::unique_ptr<platform::StatusItem> item;
        item = std::make_unique<platform::StatusItem>(icon);
        platform::at_host_end([] { item.reset(); });
    });
}
