// compare_pages KNOWN DRAWN: compares each picture of the folder KNOWN with that of the same name
// in DRAWN. Where they differ, it leaves NAME.png in DRAWN: the known one, the drawn one, and what
// differs between them.
//
// Letters that another version of a font draws a little otherwise are no difference: pictures are
// compared by cells of some pixels, and a few cells may be wrong.
#include <QDir>
#include <QImage>
#include <QPainter>
#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int cell = 4;                // Pixels on each side.
constexpr int tolerance = 10;          // Levels between the means of two cells.
constexpr double may_be_wrong = 0.004; // Of all cells.

QImage Read(const QString& path) {
    return QImage(path).convertToFormat(QImage::Format_RGB32);
}

QImage Cells(const QImage& picture) {
    return picture.scaled(std::max(1, picture.width() / cell), std::max(1, picture.height() / cell),
                          Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

bool IsAlike(QRgb a, QRgb b) {
    return std::abs(qRed(a) - qRed(b)) <= tolerance &&
           std::abs(qGreen(a) - qGreen(b)) <= tolerance &&
           std::abs(qBlue(a) - qBlue(b)) <= tolerance;
}

// White where the two are alike, else dark.
QImage Difference(const QImage& known, const QImage& drawn) {
    const QImage a = Cells(known), b = Cells(drawn);
    QImage difference(a.size(), QImage::Format_RGB32);
    for (int y = 0; y < a.height(); y++)
        for (int x = 0; x < a.width(); x++)
            difference.setPixel(x, y,
                                IsAlike(a.pixel(x, y), b.pixel(x, y)) ? 0xffffffff : 0xffa00000);
    return difference;
}

double WrongShare(const QImage& difference) {
    int wrong = 0;
    for (int y = 0; y < difference.height(); y++)
        for (int x = 0; x < difference.width(); x++)
            wrong += difference.pixel(x, y) != 0xffffffff;
    return double(wrong) / (difference.width() * difference.height());
}

void SaveSideBySide(const QImage& known, const QImage& drawn, const QImage& difference,
                    const QString& path) {
    QImage all(3 * known.width(), std::max(known.height(), drawn.height()), QImage::Format_RGB32);
    all.fill(Qt::gray);
    QPainter painter(&all);
    painter.drawImage(0, 0, known);
    painter.drawImage(known.width(), 0, drawn);
    painter.drawImage(2 * known.width(), 0, difference.scaled(known.size()));
    painter.end();
    all.save(path);
}

bool Compare(const QString& known_path, const QString& drawn_path) {
    const QImage known = Read(known_path), drawn = Read(drawn_path);
    const QByteArray name = QFileInfo(known_path).completeBaseName().toUtf8();
    if (drawn.isNull()) {
        std::printf("%s was not drawn.\n", name.constData());
        return false;
    }
    const QImage difference = Difference(known, drawn);
    const double wrong = known.size() == drawn.size() ? WrongShare(difference) : 1;
    if (wrong <= may_be_wrong)
        return true;
    const QString all = QFileInfo(drawn_path).path() + "/" + name + ".png";
    SaveSideBySide(known, drawn, difference, all);
    std::printf("%s differs in %.1f %% of its area: %s\n", name.constData(), 100 * wrong,
                all.toUtf8().constData());
    return false;
}

} // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("Usage: compare_pages KNOWN DRAWN\n", stderr);
        return 2;
    }
    const QDir known(arguments[1]), drawn(arguments[2]);
    const QStringList pictures = {"*.jpg"};
    const QStringList names = known.entryList(pictures);
    int faults = names.isEmpty();
    for (const QString& name : names)
        faults += !Compare(known.filePath(name), drawn.filePath(name));
    for (const QString& name : drawn.entryList(pictures))
        if (!names.contains(name)) {
            std::printf("%s is not known.\n", name.toUtf8().constData());
            faults++;
        }
    if (faults)
        std::puts("If that is as it should be, `trials/known_pages/run BUILD --renew` keeps it.");
    return faults ? 1 : 0;
}
