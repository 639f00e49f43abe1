#include "platform/controls/controls_test.h"

namespace platform {
namespace {

using testing::ElementsAre;

class Trees : public Controls {
protected:
    Trees() { tree = Add("SysTreeView32", {0, 0, 200, 200}, TVS_HASBUTTONS | TVS_LINESATROOT); }
    TreeItem Insert(TreeItem parent, LParam data, int children = 0) {
        const TreeViewInsert item = {
            .parent = parent,
            .item = {.text = std::to_string(data), .children = children, .data = data}};
        return static_cast<TreeItem>(SendMessage(tree, TVM_INSERTITEM, 0, AsLParam(&item)));
    }
    LResult Expand(TreeItem item, uint32_t how) {
        return SendMessage(tree, TVM_EXPAND, how, static_cast<LParam>(item));
    }
    TreeItem Next(uint32_t relation, TreeItem item = 0) {
        return static_cast<TreeItem>(
            SendMessage(tree, TVM_GETNEXTITEM, relation, static_cast<LParam>(item)));
    }
    WindowHandle tree = 0;
};

TEST_F(Trees, ChildrenCanComeWithTheFirstOpening) {
    const TreeItem root = Insert(TVI_ROOT, 1, 1);
    int filled = 0;
    std::vector<LParam> deleted;
    answer = [&](uint32_t message, WParam, LParam lparam) {
        if (message != WM_NOTIFY)
            return 0;
        const auto& notice = *FromLParam<const TreeViewNotice>(lparam);
        if (notice.code == TVN_ITEMEXPANDING && !(notice.new_item.state & TVIS_EXPANDEDONCE)) {
            filled++;
            Insert(root, 3);
            Insert(root, 2);
            const TreeViewCompare by_data = [](LParam a, LParam b) {
                return static_cast<int>(a - b);
            };
            SendMessage(tree, TVM_SORTCHILDRENCB, root, AsLParam(&by_data));
        }
        if (notice.code == TVN_DELETEITEM)
            deleted.push_back(notice.old_item.data);
        return 0;
    };
    Click({8, 8}); // On the button.
    Click({8, 8});
    host.AdvanceClock(1000);
    Click({8, 8});
    EXPECT_EQ(filled, 1);
    EXPECT_EQ(SendMessage(tree, TVM_GETCOUNT), 3);
    Expand(root, TVE_COLLAPSE | TVE_COLLAPSERESET);
    EXPECT_THAT(deleted, ElementsAre(2, 3));
    Expand(root, TVE_EXPAND);
    EXPECT_EQ(filled, 2);
}

TEST_F(Trees, SelectionsTellTheirCause) {
    const TreeItem first = Insert(TVI_ROOT, 1);
    const TreeItem second = Insert(TVI_ROOT, 2);
    std::vector<uint32_t> causes;
    answer = [&](uint32_t message, WParam, LParam lparam) {
        if (message == WM_NOTIFY && FromLParam<NotifyHeader>(lparam)->code == TVN_SELCHANGED)
            causes.push_back(FromLParam<TreeViewNotice>(lparam)->action);
        return 0;
    };
    Click({30, 8});
    EXPECT_EQ(Next(TVGN_CARET), first);
    Keys({VK_DOWN});
    EXPECT_EQ(Next(TVGN_CARET), second);
    SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, static_cast<LParam>(first));
    SendMessage(tree, TVM_DELETEITEM, 0, static_cast<LParam>(first));
    EXPECT_EQ(Next(TVGN_CARET), second);
    EXPECT_THAT(causes, ElementsAre(TVC_BYMOUSE, TVC_BYKEYBOARD, TVC_UNKNOWN, TVC_UNKNOWN));
}

TEST_F(Trees, TypedLettersFindTheItemThatBeginsWithThem) {
    for (const LParam data : {1, 20, 3, 21})
        Insert(TVI_ROOT, data);
    SetFocus(tree);
    Type("21");
    EXPECT_EQ(Next(TVGN_CARET), Next(TVGN_NEXT, Next(TVGN_NEXT, Next(TVGN_NEXT, Next(TVGN_ROOT)))));
}

TEST_F(Trees, HandlesOfItemsThatAreGoneFail) {
    const TreeItem root = Insert(TVI_ROOT, 1);
    const TreeItem child = Insert(root, 2);
    SendMessage(tree, TVM_DELETEITEM, 0, static_cast<LParam>(root));
    Insert(TVI_ROOT, 3);
    for (const TreeItem gone : {root, child, TreeItem{12345}}) {
        const auto handle = static_cast<LParam>(gone);
        TreeViewItem item = {.mask = TVIF_TEXT, .handle = gone};
        EXPECT_FALSE(SendMessage(tree, TVM_GETITEM, 0, AsLParam(&item)));
        EXPECT_FALSE(SendMessage(tree, TVM_SETITEM, 0, AsLParam(&item)));
        EXPECT_FALSE(SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, handle));
        EXPECT_FALSE(SendMessage(tree, TVM_EXPAND, TVE_EXPAND, handle));
        EXPECT_FALSE(SendMessage(tree, TVM_DELETEITEM, 0, handle));
        EXPECT_FALSE(SendMessage(tree, TVM_ENSUREVISIBLE, 0, handle));
        EXPECT_EQ(Next(TVGN_PARENT, gone), 0u);
        EXPECT_EQ(Insert(gone, 4), 0u);
    }
}

} // namespace
} // namespace platform
