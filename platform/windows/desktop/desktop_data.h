// Data objects as the desktop's clipboard and its drags carry them.
#pragma once

#include <QMimeData>
#include <memory>

#include "platform/windows/data_object.h"

namespace platform {

std::unique_ptr<QMimeData> MakeMimeData(const DataObject& data);
// No data at all counts as empty.
std::shared_ptr<const DataObject> ReadMimeData(const QMimeData* data);
std::optional<std::string> ReadFormat(const QMimeData* data, ClipboardFormat format);
std::vector<ClipboardFormat> FormatsOf(const QMimeData* data);

uint32_t EffectsOf(Qt::DropActions actions);
Qt::DropActions ActionsOf(uint32_t effects);
Qt::DropAction ActionOf(uint32_t effect);

} // namespace platform
