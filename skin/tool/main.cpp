// skin_tool SOURCE RES: turns a skin that is kept as text into the files that programs load.
//
//     colours.txt, pictures.txt   img/*.png, and pictures.xml with their tables
//     profiles/...                the same names at the top of RES
//     every other *.xml           the same name, as UTF-16
#include <QDirIterator>
#include <QGuiApplication>
#include <QSaveFile>
#include <QXmlStreamReader>

#include "skin/tool/strips.h"

namespace skin {
namespace {

// Copies the control styles to each depth at which panels can be nested. The skin engine finds the
// style that an element names as its `base` only at the element's own depth.
QString with_styles_repeated(QString xml) {
    constexpr int kDepths = 4;
    const QString open = "<control_styles>", close = "</control_styles>";
    const auto start = xml.indexOf(open), end = xml.indexOf(close);
    if (start < 0) return xml;
    const QString styles = xml.mid(start + open.size(), end - start - open.size());
    const QString panels = ("<panel id=\"STYLES\">" + styles).repeated(kDepths) +
                           QString("</panel>").repeated(kDepths);
    return xml.replace(start, end + close.size() - start,
                       "<panel_table id=\"STYLES\">" + panels + "</panel_table>");
}

void write_xml(const QString& path, const QString& xml) {
    const QString text = QChar(QChar::ByteOrderMark) +
                         QString("<?xml version=\"1.0\" encoding=\"UNICODE\"?>\n") + xml;
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    file.open(QFile::WriteOnly);
    file.write(reinterpret_cast<const char*>(text.utf16()), text.size() * 2);
    if (!file.commit()) throw Fault{path + ": " + file.errorString()};
}

// Refuses XML with mistakes. The programs' own reader forgives everything, so nobody would notice
// them.
void check_xml(const QString& path, QString xml) {
    QXmlStreamReader reader(xml.remove('&'));  // the programs take a lone & as it is
    while (!reader.atEnd()) reader.readNext();
    if (reader.hasError())
        throw Fault{
            QString("%1:%2: %3").arg(path).arg(reader.lineNumber()).arg(reader.errorString())};
}

void copy_xml_files(const QDir& source, const QDir& res) {
    QDirIterator files(source.path(), {"*.xml"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString path = files.next(), xml = read_text(path);
        check_xml(path, xml);
        QString name = source.relativeFilePath(path);
        if (name.startsWith("profiles/")) name = name.section('/', 1);
        write_xml(res.filePath(name), with_styles_repeated(xml));
    }
}

// Describes a picture to the skin engine: the whole strip as NAME, and each of several frames as
// NAME_0, NAME_1...
QString image_elements(const Picture& picture, const Strip& strip) {
    const QString id = (picture.name.startsWith("MB_") ? "" : "IDB_") + picture.name;
    const auto element = [&](const QString& suffix, int first, int states) {
        const auto marks = [](const char* name, std::array<int, 2> at) {
            return at[0] ? QString(" %1=\"%2,%3\"").arg(name).arg(at[0]).arg(at[1]) : QString();
        };
        return QString("<%1 id=\"%2\" path=\"%3.png\" src_rc=\"%4,0,%5,%6\" state=\"%7\"%8/>\n")
            .arg(strip.horizontal[0] ? "rszimage" : "image", id + suffix, picture.name.toLower())
            .arg(first * strip.step)
            .arg(first * strip.step + strip.frame.width())
            .arg(strip.frame.height())
            .arg(states)
            .arg(marks("horz", strip.horizontal) + marks("vert", strip.vertical));
    };
    // Badges have no guide pixels between their frames, so the engine cannot cut them into states.
    // Their image list does that.
    const int count = picture.shape == "badge" ? 1 : picture.frames.size();
    QString xml = element("", 0, count);
    for (int i = 0; count > 1 && i < count; ++i) xml += element("_" + QString::number(i), i, 1);
    return xml;
}

// A button with an icon needs a drawing of its own: for ICO_NAME, IDDR_ICO_NAME is the flat one and
// IDDR_BTN_NAME the raised one.
QString button_drawings(const Picture& picture) {
    if (!picture.name.startsWith("ICO_")) return {};
    const QString drawing =
        "<drawing id=\"IDDR_%1_%2\" base=\"%3\"><drawing_item id=\"IDDRI_BTN_ICON\" "
        "refid=\"IDB_ICO_%2\" state=\"%4\"/></drawing>\n";
    const QString name = picture.name.section('_', 1),
                  states = QString::number(picture.frames.size());
    return drawing.arg("ICO", name, "FLAT", states) + drawing.arg("BTN", name, "RAISED", states);
}

void make_pictures(const QDir& source, const QDir& res) {
    const Colours colours = read_colours(source.filePath("colours.txt"));
    QString colour_table, image_table, list_table, drawing_table;
    for (const auto& [name, colour] : colours.asKeyValueRange()) {
        colour_table +=
            QString("<color id=\"IDL_%1\" rgb=\"%2\"/>\n").arg(name.toUpper(), colour.name());
    }
    res.mkpath("img");
    for (const Picture& picture : read_pictures(source.filePath("pictures.txt"), colours)) {
        const Strip strip = paint(picture, colours);
        const QString file = picture.name.toLower() + ".png";
        if (!strip.image.save(res.filePath("img/" + file)))
            throw Fault{file + " cannot be written"};
        image_table += image_elements(picture, strip);
        drawing_table += button_drawings(picture);
        if (picture.shape != "badge") continue;
        list_table +=
            QString("<imagelist id=\"IDIL_%1\" path=\"%2\" size=\"%3,%3\" count=\"%4\"/>\n")
                .arg(picture.name, file)
                .arg(strip.step)
                .arg(picture.frames.size());
    }
    write_xml(res.filePath("pictures.xml"),
              "<znres>\n<color_table id=\"COLOURS\">\n" + colour_table +
                  "</color_table>\n<image_table id=\"PICTURES\">\n" + image_table +
                  "</image_table>\n<imagelist_table id=\"PICTURE_LISTS\">\n" + list_table +
                  "</imagelist_table>\n<drawing_table id=\"ICON_BUTTONS\">\n" + drawing_table +
                  "</drawing_table>\n</znres>\n");
}

}  // namespace
}  // namespace skin

int main(int argc, char** argv) {
    if (argc != 3) return fputs("usage: skin_tool SOURCE RES\n", stderr), 2;
    const QDir source(argv[1]), res(argv[2]);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // Qt would warn that there is no desktop
    const QGuiApplication application(argc, argv);
    try {
        skin::copy_xml_files(source, res);
        if (source.exists("pictures.txt")) skin::make_pictures(source, res);
    } catch (const skin::Fault& fault) {
        fprintf(stderr, "error in the skin: %s\n", qUtf8Printable(fault.text));
        return 1;
    }
}
