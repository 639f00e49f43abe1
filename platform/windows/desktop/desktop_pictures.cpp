#include "platform/windows/desktop/desktop_pictures.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPainterPath>

namespace platform {
namespace {

Qt::CursorShape ShapeOf(CursorShape shape) {
    switch (shape) {
    case CursorShape::none:
        return Qt::BlankCursor;
    case CursorShape::arrow:
        return Qt::ArrowCursor;
    case CursorShape::beam:
        return Qt::IBeamCursor;
    case CursorShape::wait:
        return Qt::WaitCursor;
    case CursorShape::app_starting:
        return Qt::BusyCursor;
    case CursorShape::zoom_in:
    case CursorShape::crop:
    case CursorShape::cross:
        return Qt::CrossCursor;
    case CursorShape::size_we:
        return Qt::SizeHorCursor;
    case CursorShape::size_ns:
        return Qt::SizeVerCursor;
    case CursorShape::size_nwse:
        return Qt::SizeFDiagCursor;
    case CursorShape::size_nesw:
        return Qt::SizeBDiagCursor;
    case CursorShape::size_all:
        return Qt::SizeAllCursor;
    case CursorShape::no:
        return Qt::ForbiddenCursor;
    case CursorShape::hand:
        return Qt::PointingHandCursor;
    case CursorShape::help:
        return Qt::WhatsThisCursor;
    case CursorShape::split_we:
        return Qt::SplitHCursor;
    case CursorShape::split_ns:
        return Qt::SplitVCursor;
    }
    return Qt::ArrowCursor;
}

// Black lines with a white rim, so that they show on every photo.
QCursor DrawCursor(const QPainterPath& lines, QPoint hot_spot) {
    constexpr int side = 24;
    const double scale = qGuiApp->devicePixelRatio();
    QPixmap picture(QSize(side, side) * scale);
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    {
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.strokePath(lines, QPen(Qt::white, 4, Qt::SolidLine, Qt::RoundCap));
        painter.strokePath(lines, QPen(Qt::black, 2, Qt::SolidLine, Qt::RoundCap));
    }
    // X11 counts the hot spot in the picture's own pixels.
    const QPoint hot = QGuiApplication::platformName() == u"xcb" ? hot_spot * scale : hot_spot;
    return QCursor(picture, hot.x(), hot.y());
}

QCursor DrawMagnifier() {
    QPainterPath lines;
    lines.addEllipse(QPointF(10, 10), 7, 7);
    lines.addPolygon(QList<QPointF>{{15, 15}, {21, 21}});
    lines.addPolygon(QList<QPointF>{{7, 10}, {13, 10}});
    lines.addPolygon(QList<QPointF>{{10, 7}, {10, 13}});
    return DrawCursor(lines, {10, 10});
}

QCursor DrawCropMarks() {
    QPainterPath lines;
    lines.addPolygon(QPolygonF({{7, 3}, {7, 17}, {21, 17}}));
    lines.addPolygon(QPolygonF({{3, 7}, {17, 7}, {17, 21}}));
    return DrawCursor(lines, {7, 7});
}

} // namespace

QCursor MakeCursor(CursorShape shape) {
    if (shape == CursorShape::zoom_in)
        return DrawMagnifier();
    return shape == CursorShape::crop ? DrawCropMarks() : QCursor(ShapeOf(shape));
}

QIcon MakeIcon(const std::vector<IconHandle>& sizes) {
    QIcon icon;
    for (const IconHandle& one : sizes) {
        const QImage picture(reinterpret_cast<const uchar*>(one->pixels().data()),
                             one->pixel_size().width, one->pixel_size().height,
                             QImage::Format_ARGB32_Premultiplied);
        icon.addPixmap(QPixmap::fromImage(picture.copy()));
    }
    return icon;
}

} // namespace platform
