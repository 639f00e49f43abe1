#include "platform/windows/desktop/desktop_data.h"

#include <QSysInfo>
#include <QUrl>
#include <algorithm>

#include "platform/base/path.h"

namespace platform {
namespace {

// Formats with a name of their own travel under this type.
const QString own_type = QStringLiteral("application/x-albumist;format=");

struct TypePair {
    const char* name; // As programs here register it.
    const char* type;
};
constexpr TypePair known_types[] = {
    {"Rich Text Format", "text/rtf"},
    {"Rich Text Format", "application/rtf"},
};

QString TypeOf(const std::string& name) {
    for (const TypePair& pair : known_types)
        if (name == pair.name)
            return QString::fromLatin1(pair.type);
    return own_type + QString::fromUtf8(QUrl::toPercentEncoding(QString::fromStdString(name)));
}

ClipboardFormat FormatOf(const QString& type) {
    if (type.startsWith(own_type))
        return RegisterClipboardFormat(
            QUrl::fromPercentEncoding(type.mid(own_type.size()).toUtf8()).toStdString());
    for (const TypePair& pair : known_types)
        if (type == QLatin1String(pair.type))
            return RegisterClipboardFormat(pair.name);
    return 0;
}

std::vector<std::string> LocalFiles(const QMimeData& data) {
    std::vector<std::string> paths;
    for (const QUrl& url : data.urls()) {
        const QString machine = url.host();
        const bool here = machine.isEmpty() || machine == u"localhost" ||
                          machine.compare(QSysInfo::machineHostName(), Qt::CaseInsensitive) == 0;
        // By its bytes: a name need not be UTF-8.
        const QByteArray name =
            QByteArray::fromPercentEncoding(url.path(QUrl::FullyEncoded).toLatin1());
        if (std::string path = ProgramPath(name.toStdString());
            url.isLocalFile() && here && !path.empty())
            paths.push_back(std::move(path));
    }
    return paths;
}

} // namespace

std::unique_ptr<QMimeData> MakeMimeData(const DataObject& data) {
    auto mime = std::make_unique<QMimeData>();
    for (const DataBlock& block : data.blocks) {
        if (block.format == CF_TEXT) {
            mime->setText(QString::fromStdString(block.bytes));
        } else if (block.format == CF_HDROP) {
            QList<QUrl> urls;
            QByteArray to_copy = "copy"; // File managers also want to know what to do.
            for (const std::string& path : GetDroppedFiles({{block}})) {
                urls.push_back(QUrl::fromLocalFile(QString::fromStdString(SystemPath(path))));
                to_copy += '\n' + urls.back().toEncoded();
            }
            mime->setUrls(urls);
            mime->setData(QStringLiteral("x-special/gnome-copied-files"), to_copy);
        } else {
            mime->setData(TypeOf(GetClipboardFormatName(block.format)),
                          QByteArray::fromStdString(block.bytes));
        }
    }
    return mime;
}

std::shared_ptr<const DataObject> ReadMimeData(const QMimeData* data) {
    auto object = std::make_shared<DataObject>();
    for (const ClipboardFormat format : FormatsOf(data))
        if (auto bytes = ReadFormat(data, format))
            object->blocks.push_back({format, std::move(*bytes)});
    return object;
}

std::optional<std::string> ReadFormat(const QMimeData* data, ClipboardFormat format) {
    if (!data)
        return {};
    if (format == CF_HDROP) {
        const std::vector<std::string> files = LocalFiles(*data);
        return files.empty() ? std::nullopt : std::optional(MakeFileDrop(files).bytes);
    }
    if (format == CF_TEXT)
        return data->hasText() ? std::optional(data->text().toStdString()) : std::nullopt;
    for (const QString& type : data->formats())
        if (FormatOf(type) == format)
            return data->data(type).toStdString();
    return {};
}

std::vector<ClipboardFormat> FormatsOf(const QMimeData* data) {
    std::vector<ClipboardFormat> formats;
    if (!data)
        return formats;
    for (const QString& type : data->formats())
        if (const ClipboardFormat format = FormatOf(type);
            format && std::ranges::count(formats, format) == 0)
            formats.push_back(format);
    if (data->hasUrls() && !LocalFiles(*data).empty()) // Not the link to a web page.
        formats.push_back(CF_HDROP);
    if (data->hasText())
        formats.push_back(CF_TEXT);
    return formats;
}

uint32_t EffectsOf(Qt::DropActions actions) {
    return (actions & Qt::CopyAction ? DROPEFFECT_COPY : 0) |
           (actions & Qt::MoveAction ? DROPEFFECT_MOVE : 0) |
           (actions & Qt::LinkAction ? DROPEFFECT_LINK : 0);
}

Qt::DropActions ActionsOf(uint32_t effects) {
    Qt::DropActions actions;
    actions.setFlag(Qt::CopyAction, effects & DROPEFFECT_COPY);
    actions.setFlag(Qt::MoveAction, effects & DROPEFFECT_MOVE);
    actions.setFlag(Qt::LinkAction, effects & DROPEFFECT_LINK);
    return actions;
}

Qt::DropAction ActionOf(uint32_t effect) {
    return effect & DROPEFFECT_MOVE   ? Qt::MoveAction
           : effect & DROPEFFECT_COPY ? Qt::CopyAction
           : effect & DROPEFFECT_LINK ? Qt::LinkAction
                                      : Qt::IgnoreAction;
}

} // namespace platform
