// Data that goes from one place to another by clipboard or by drag and drop: the same thing in one
// or more formats, the best first.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/types.h"

namespace platform {

using ClipboardFormat = uint32_t;

constexpr ClipboardFormat CF_TEXT = 1; // UTF-8 with lines that end in \n, here and on the desktop.
constexpr ClipboardFormat CF_HDROP = 15; // Files: see MakeFileDrop.

// A number for a format of one's own, such as "Rich Text Format", and back. The number stays the
// same for the process; other programs know the format by its name.
ClipboardFormat RegisterClipboardFormat(std::string_view name);
std::string GetClipboardFormatName(ClipboardFormat format);

struct DataBlock {
    ClipboardFormat format = 0;
    std::string bytes = {};
};

struct DataObject {
    std::vector<DataBlock> blocks;

    bool Has(ClipboardFormat format) const { return Find(format) != nullptr; }
    const std::string* Find(ClipboardFormat format) const;
};

// Paths in the program's form, each closed by a zero byte.
DataBlock MakeFileDrop(const std::vector<std::string>& paths);
std::vector<std::string> GetDroppedFiles(const DataObject& data);

// ---- The clipboard

bool SetClipboard(DataObject data); // Replaces what is there; an empty one empties it.
std::vector<ClipboardFormat> GetClipboardFormats();
// May wait for another program; the thread goes on answering what is sent to its windows.
std::optional<std::string> GetClipboardData(ClipboardFormat format);

// ---- Drag and drop

using DropEffect = uint32_t;
constexpr DropEffect DROPEFFECT_NONE = 0;
constexpr DropEffect DROPEFFECT_COPY = 1;
constexpr DropEffect DROPEFFECT_MOVE = 2;
constexpr DropEffect DROPEFFECT_LINK = 4;

// What a window does with things that are dragged over it. Points are in its client area, `keys`
// are MK_ bits, and each answer is what a drop there would do.
class DropTarget {
public:
    virtual ~DropTarget() = default;
    virtual uint32_t DragEnter(const DataObject& data, uint32_t keys, Point point,
                               uint32_t allowed) = 0;
    virtual uint32_t DragOver(uint32_t keys, Point point, uint32_t allowed) = 0;
    virtual void DragLeave() {}
    virtual uint32_t Drop(const DataObject& data, uint32_t keys, Point point, uint32_t allowed) = 0;
};

// A window without a target passes things on to its parent. The registration goes with the window.
bool RegisterDragDrop(WindowHandle window, std::shared_ptr<DropTarget> target);

// Drags from the calling thread until the button goes up or Esc is pressed, and answers what the
// receiver did. The thread's messages are dispatched meanwhile.
uint32_t DoDragDrop(WindowHandle source, const DataObject& data, uint32_t allowed);

} // namespace platform
