// Trees of items that open and close: the class "SysTreeView32".
//
// Items are known by handles that are never used again: a message about an item that is gone
// answers 0 and does nothing. Children may be added when an item is first opened: TVN_ITEMEXPANDING
// comes before, and TVIS_EXPANDEDONCE says whether it has come already.
#pragma once

#include <functional>

#include "platform/controls/control.h"

namespace platform {

using TreeItem = uintptr_t; // 0: none.
constexpr TreeItem TVI_ROOT = 0xFFFF0000;
constexpr TreeItem TVI_LAST = 0xFFFF0002;

using TreeViewStyle = uint32_t;
constexpr TreeViewStyle TVS_HASBUTTONS = 0x01;
constexpr TreeViewStyle TVS_LINESATROOT = 0x04; // Root items have buttons, too.
constexpr TreeViewStyle TVS_SHOWSELALWAYS = 0x20;

using TreeItemState = uint32_t;
constexpr TreeItemState TVIS_SELECTED = 0x02;
constexpr TreeItemState TVIS_EXPANDED = 0x20;
constexpr TreeItemState TVIS_EXPANDEDONCE = 0x40;

using TreeItemMask = uint32_t;
constexpr TreeItemMask TVIF_TEXT = 0x01;
constexpr TreeItemMask TVIF_IMAGE = 0x02;
constexpr TreeItemMask TVIF_PARAM = 0x04;
constexpr TreeItemMask TVIF_STATE = 0x08;
constexpr TreeItemMask TVIF_SELECTEDIMAGE = 0x20;
constexpr TreeItemMask TVIF_CHILDREN = 0x40;

struct TreeViewItem {
    uint32_t mask = 0;
    TreeItem handle = 0;
    uint32_t state = 0;
    uint32_t state_mask = 0;
    std::string text = {};
    int image = -1;
    int selected_image = -1;
    int children = 0; // Whether it shows a button, even before it has any.
    LParam data = 0;
};

struct TreeViewInsert {
    TreeItem parent = TVI_ROOT;
    TreeItem after = TVI_LAST;
    TreeViewItem item;
};

// Below 0, 0 or above 0 for the data of two items.
using TreeViewCompare = std::function<int(LParam a, LParam b)>;

using TreeViewMessage = uint32_t;
constexpr TreeViewMessage TVM_INSERTITEM = 0x1100; // l: const TreeViewInsert*. The handle.
constexpr TreeViewMessage TVM_DELETEITEM = 0x1101; // l: item; TVI_ROOT for all.
constexpr TreeViewMessage TVM_EXPAND = 0x1102;     // w: TVE_, l: item.
constexpr TreeViewMessage TVM_GETCOUNT = 0x1105;
constexpr TreeViewMessage TVM_SETIMAGELIST = 0x1109;   // l: const ImageListHandle*.
constexpr TreeViewMessage TVM_GETNEXTITEM = 0x110A;    // w: TVGN_, l: item.
constexpr TreeViewMessage TVM_SELECTITEM = 0x110B;     // w: TVGN_CARET, l: item. Whether it is now.
constexpr TreeViewMessage TVM_GETITEM = 0x110C;        // l: TreeViewItem*.
constexpr TreeViewMessage TVM_SETITEM = 0x110D;        // l: const TreeViewItem*.
constexpr TreeViewMessage TVM_ENSUREVISIBLE = 0x1114;  // l: item. Opens what it stands in.
constexpr TreeViewMessage TVM_SORTCHILDRENCB = 0x1115; // w: parent, l: const TreeViewCompare*.

using TreeExpansion = uint32_t;
constexpr TreeExpansion TVE_COLLAPSE = 1;
constexpr TreeExpansion TVE_EXPAND = 2;
constexpr TreeExpansion TVE_TOGGLE = 3;
constexpr TreeExpansion TVE_COLLAPSERESET = 0x8000; // Also removes the children.

using TreeRelation = uint32_t;
constexpr TreeRelation TVGN_ROOT = 0; // The first one.
constexpr TreeRelation TVGN_NEXT = 1;
constexpr TreeRelation TVGN_PREVIOUS = 2;
constexpr TreeRelation TVGN_PARENT = 3;
constexpr TreeRelation TVGN_CHILD = 4;
constexpr TreeRelation TVGN_CARET = 9; // The selected one.

using TreeViewNoticeCode = uint32_t;
constexpr TreeViewNoticeCode TVN_SELCHANGED = static_cast<uint32_t>(-402);
constexpr TreeViewNoticeCode TVN_ITEMEXPANDING = static_cast<uint32_t>(-405); // Not 0: refused.
constexpr TreeViewNoticeCode TVN_DELETEITEM = static_cast<uint32_t>(-409);    // The old item.

// The action of a selection.
constexpr uint32_t TVC_UNKNOWN = 0;
constexpr uint32_t TVC_BYMOUSE = 1;
constexpr uint32_t TVC_BYKEYBOARD = 2;

struct TreeViewNotice : NotifyHeader {
    uint32_t action = 0;   // TVC_ or TVE_
    TreeViewItem old_item; // Handle, state and data.
    TreeViewItem new_item;
};

void RegisterTreeView();

} // namespace platform
