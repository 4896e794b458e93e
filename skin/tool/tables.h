// The two tables from which all pictures are made. Their files explain them.
#pragma once

#include <QColor>
#include <QMap>
#include <QSize>
#include <vector>

namespace skin {

// An error in the skin. It stops the build.
struct Fault {
    QString text;
};

using Colours = QMap<QString, QColor>;

// One state of a picture. A colour that is not valid is not painted.
struct Frame {
    QColor fill, line, ink;
    QString icon;
};

struct Picture {
    QString name, shape;
    // Width and height. For a box or field both are the corner radius, for a rule or track the
    // thickness.
    QSize cell;
    // The size of the icon, or the margin around a box. In the table it follows `cell` after a "/".
    int extra = 0;
    std::vector<Frame> frames;
};

Colours read_colours(const QString& path);
std::vector<Picture> read_pictures(const QString& path, const Colours& colours);
QString read_text(const QString& path);

}  // namespace skin
