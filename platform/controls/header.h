// The row of column titles above a list: the class "SysHeader32".
#pragma once

#include "platform/controls/control.h"

namespace platform {

using HeaderFormat = uint32_t;
constexpr HeaderFormat HDF_LEFT = 0;
constexpr HeaderFormat HDF_RIGHT = 1;

struct HeaderItem {
    std::string text = {};
    int width = 100;
    uint32_t format = HDF_LEFT;
};

using HeaderMessage = uint32_t;
constexpr HeaderMessage HDM_GETITEMCOUNT = 0x1200;
constexpr HeaderMessage HDM_INSERTITEM = 0x1201; // w: position, l: const HeaderItem*. The position.
constexpr HeaderMessage HDM_GETITEM = 0x1203;    // w: position, l: HeaderItem*. False without it.
constexpr HeaderMessage HDM_SETITEM = 0x1204;    // w: position, l: const HeaderItem*.
constexpr HeaderMessage HDM_GETITEMRECT = 0x1207; // w: position, l: Rect*.

using HeaderNoticeCode = uint32_t;
constexpr HeaderNoticeCode HDN_ITEMCHANGED = static_cast<uint32_t>(-301); // Its width or text.
constexpr HeaderNoticeCode HDN_ITEMCLICK = static_cast<uint32_t>(-302);
struct HeaderNotice : NotifyHeader {
    int item = 0;
};

void RegisterHeader();

} // namespace platform
