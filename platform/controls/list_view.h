// Lists with columns or with large pictures: the class "SysListView32".
//
// An item's text and picture can be left open: the parent is then asked for them (LVN_GETDISPINFO)
// whenever they are needed. Its data is the owner's own.
#pragma once

#include <functional>
#include <optional>

#include "platform/controls/control.h"
#include "platform/controls/header.h"

namespace platform {

using ListViewStyle = uint32_t;
constexpr ListViewStyle LVS_ICON = 0;
constexpr ListViewStyle LVS_REPORT = 1; // Rows with columns. A change of view needs LVM_ARRANGE.
constexpr ListViewStyle LVS_SINGLESEL = 4;
constexpr ListViewStyle LVS_SHOWSELALWAYS = 8;
// LVM_SETEXTENDEDLISTVIEWSTYLE
constexpr ListViewStyle LVS_EX_FULLROWSELECT = 0x0020;
constexpr ListViewStyle LVS_EX_INFOTIP = 0x0400;  // Asks for a tip by LVN_GETINFOTIP.
constexpr ListViewStyle LVS_EX_LABELTIP = 0x4000; // Shows a text that was cut short.

using ListItemState = uint32_t;
constexpr ListItemState LVIS_FOCUSED = 1;
constexpr ListItemState LVIS_SELECTED = 2;

using ListItemMask = uint32_t;
constexpr ListItemMask LVIF_TEXT = 1;
constexpr ListItemMask LVIF_IMAGE = 2;
constexpr ListItemMask LVIF_PARAM = 4;
constexpr ListItemMask LVIF_STATE = 8;
constexpr ListItemMask LVIF_DI_SETITEM = 0x1000; // An answer to LVN_GETDISPINFO is to be kept.

constexpr int I_IMAGECALLBACK = -1;
constexpr int I_IMAGENONE = -2;

struct ListViewItem {
    uint32_t mask = 0;
    int item = 0;
    int subitem = 0; // The column.
    uint32_t state = 0;
    uint32_t state_mask = 0;              // Which bits of the state are meant.
    std::optional<std::string> text = {}; // Nothing: the parent is asked.
    int image = I_IMAGENONE;
    LParam data = 0;
};

// Below 0, 0 or above 0 for the data of two items.
using ListViewCompare = std::function<int(LParam a, LParam b)>;

using ListViewMessage = uint32_t;
constexpr ListViewMessage LVM_SETIMAGELIST = 0x1003; // w: LVSIL_, l: const ImageListHandle*.
constexpr ListViewMessage LVM_GETITEM = 0x1005;      // l: ListViewItem*. False without it.
constexpr ListViewMessage LVM_INSERTITEM = 0x1007;   // l: const ListViewItem*. Its position.
constexpr ListViewMessage LVM_DELETEALLITEMS = 0x1009;
// w: the item before, -1 for the start; l: LVNI_ states. The next one in all of them, or -1.
constexpr ListViewMessage LVM_GETNEXTITEM = 0x100C;
constexpr ListViewMessage LVM_GETITEMRECT = 0x100E; // w: position, l: Rect*, on entry left: LVIR_.
constexpr ListViewMessage LVM_ENSUREVISIBLE = 0x1013; // w: position.
constexpr ListViewMessage LVM_ARRANGE = 0x1016;
constexpr ListViewMessage LVM_INSERTCOLUMN = 0x101B;   // w: position, l: const HeaderItem*.
constexpr ListViewMessage LVM_GETCOLUMNWIDTH = 0x101D; // w: column.
constexpr ListViewMessage LVM_SETCOLUMNWIDTH = 0x101E; // w: column, l: pixels.
constexpr ListViewMessage LVM_GETHEADER = 0x101F;      // Its window.
constexpr ListViewMessage LVM_GETTOPINDEX = 0x1027;
constexpr ListViewMessage LVM_SETITEMSTATE = 0x102B; // w: position, -1 for all; l: ListViewItem*.
constexpr ListViewMessage LVM_SORTITEMS = 0x1030;    // l: const ListViewCompare*.
constexpr ListViewMessage LVM_GETSELECTEDCOUNT = 0x1032;
constexpr ListViewMessage LVM_SETEXTENDEDLISTVIEWSTYLE =
    0x1036; // w: the bits meant or 0, l: style.

constexpr int LVSIL_NORMAL = 0; // Of the icon view; their size gives that of the items.
constexpr int LVSIL_SMALL = 1;

constexpr uint32_t LVNI_FOCUSED = 1;
constexpr uint32_t LVNI_SELECTED = 2;

constexpr int LVIR_BOUNDS = 0;
constexpr int LVIR_ICON = 1;
constexpr int LVIR_LABEL = 2;

using ListViewNoticeCode = uint32_t;
constexpr ListViewNoticeCode LVN_ITEMCHANGED = static_cast<uint32_t>(-101);
constexpr ListViewNoticeCode LVN_DELETEITEM = static_cast<uint32_t>(-103);
constexpr ListViewNoticeCode LVN_COLUMNCLICK = static_cast<uint32_t>(-108); // subitem: the column.
constexpr ListViewNoticeCode LVN_BEGINDRAG = static_cast<uint32_t>(-109);
// Those above and NM_DBLCLK carry this record.
struct ListViewNotice : NotifyHeader {
    int item = -1;
    int subitem = 0;
    uint32_t new_state = 0;
    uint32_t old_state = 0;
    Point point;
    LParam data = 0;
};

constexpr ListViewNoticeCode LVN_GETDISPINFO = static_cast<uint32_t>(-150);
struct ListViewDisplayInfo : NotifyHeader {
    ListViewItem item; // The mask says what is wanted.
};

constexpr ListViewNoticeCode LVN_GETINFOTIP = static_cast<uint32_t>(-157);
struct ListViewInfoTip : NotifyHeader {
    int item = -1;
    std::string text;
};

void RegisterListView();

} // namespace platform
