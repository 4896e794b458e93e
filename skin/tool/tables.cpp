#include "skin/tool/tables.h"

#include <QFile>
#include <algorithm>

namespace skin {
namespace {

// A line that begins with a blank goes on with the row before it.
std::vector<QStringList> rows_of(const QString& path) {
    std::vector<QStringList> rows;
    for (const QString& line : read_text(path).split('\n')) {
        if (line.trimmed().isEmpty() || line.trimmed().startsWith('#')) continue;
        if (!line.startsWith(' ') || rows.empty()) rows.emplace_back();
        rows.back() += line.split(' ', Qt::SkipEmptyParts);
    }
    return rows;
}

Frame frame_of(const QString& word, const QString& icon, const Colours& colours) {
    const auto colour = [&](int place) {
        const QString name = word.section(':', 0, 0).section('/', place, place);
        if (name.isEmpty() || name == "-") return QColor();
        if (!colours.contains(name)) throw Fault{"there is no colour " + name};
        return colours[name];
    };
    return {colour(0), colour(1), colour(2), word.contains(':') ? word.section(':', 1) : icon};
}

}  // namespace

QString read_text(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) throw Fault{path + ": " + file.errorString()};
    return QString::fromUtf8(file.readAll());
}

Colours read_colours(const QString& path) {
    Colours colours;
    for (const QStringList& row : rows_of(path)) {
        colours[row[0]] = QColor(row.value(1));
        if (!colours[row[0]].isValid()) throw Fault{"the colour " + row[0] + " has no value"};
    }
    return colours;
}

std::vector<Picture> read_pictures(const QString& path, const Colours& colours) {
    std::vector<Picture> pictures;
    for (const QStringList& row : rows_of(path)) {
        const auto earlier = [&](const QString& name) {
            return std::ranges::find(pictures, name, &Picture::name);
        };
        if (earlier(row[0]) != pictures.end()) throw Fault{row[0] + " stands twice"};
        const QStringList size = row.value(2).section('/', 0, 0).split('x');
        Picture picture{row[0],
                        row.value(1),
                        {size.first().toInt(), size.last().toInt()},
                        row.value(2).section('/', 1).toInt(),
                        {}};
        for (const QString& word : row.mid(4)) {
            if (!word.startsWith('=')) {
                picture.frames.push_back(frame_of(word, row[3], colours));
                continue;
            }
            const auto like = earlier(word.mid(1));
            if (like == pictures.end()) throw Fault{row[0] + ": no earlier row is " + word.mid(1)};
            for (Frame frame : like->frames) {
                if (row[3] != "-") frame.icon = row[3];
                picture.frames.push_back(frame);
            }
        }
        if (picture.frames.empty()) throw Fault{row[0] + " has no frame"};
        pictures.push_back(picture);
    }
    return pictures;
}

}  // namespace skin
