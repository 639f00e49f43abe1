// The standard controls as objects, for classes that change how one looks or behaves. What they are
// asked has functions here; the rest is said to them by the messages of platform/controls.
#pragma once

#include "platform/classes/window_object.h"
#include "platform/controls/calls.h"
#include "platform/controls/controls.h"

namespace platform {

// A control that knows the window class it is made of.
class CControl : public CWnd {
public:
    virtual bool Create(uint32_t style, const Rect& place, WindowHandle parent, uintptr_t id);

protected:
    virtual std::string_view window_class() const = 0;
};

// One that its owner may ask to draw itself.
class COwnerDrawnControl : public CControl {
public:
    virtual void DrawItem(platform::DrawItem&) {}
    virtual void MeasureItem(platform::MeasureItem&) {}
    virtual void DeleteItem(platform::DeleteItem&) {}

protected:
    bool OnChildNotify(uint32_t message, WParam wparam, LParam lparam, LResult& result) override;
};

class CButton : public COwnerDrawnControl {
public:
    static constexpr std::string_view class_name = "CButton";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CButton>(); }
    int GetCheck() const { return GetButtonCheck(*this); }
    void SetCheck(int check) { SetButtonCheck(*this, check); }
    uint32_t GetState() const { return static_cast<uint32_t>(SendMessage(BM_GETSTATE)); } // BST_
    void SetButtonStyle(ButtonStyle style) { SendMessage(BM_SETSTYLE, style); }

protected:
    std::string_view window_class() const override { return "Button"; }
};

class CStatic : public CControl {
public:
    static constexpr std::string_view class_name = "CStatic";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CStatic>(); }

protected:
    std::string_view window_class() const override { return "Static"; }
};

class CEdit : public CControl {
public:
    static constexpr std::string_view class_name = "CEdit";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CEdit>(); }
    std::pair<size_t, size_t> GetSel() const; // Start and end, in bytes.
    Point PosFromChar(size_t index) const { return PointOf(SendMessage(EM_POSFROMCHAR, index)); }

protected:
    std::string_view window_class() const override { return "Edit"; }
};

class CRichEditCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CRichEditCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CRichEditCtrl>(); }
    CharRange GetSel() const;
    void SetSel(const CharRange& range) { SendMessage(EM_EXSETSEL, 0, AsLParam(&range)); }
    ParaFormat GetParaFormat() const; // Of the selection.
    void StreamIn(StreamFormat format, EditStream& stream);
    void StreamOut(StreamFormat format, EditStream& stream) const;
    void PasteText() { SendMessage(EM_PASTESPECIAL, CF_TEXT); }
    void AddOptions(EditOption options) { SendMessage(EM_SETOPTIONS, 0, options); }
    EventMask SetEventMask(EventMask events); // Those before.
    void SetBackgroundColor(Colour colour) { SendMessage(EM_SETBKGNDCOLOR, false, colour); }
    void SetSystemBackground() { SendMessage(EM_SETBKGNDCOLOR, true); }
    bool CanUndo() const { return SendMessage(EM_CANUNDO); }
    bool CanRedo() const { return SendMessage(EM_CANREDO); }
    void Undo() { UndoInField(*this); }
    void Redo() { SendMessage(EM_REDO); }
    void EmptyUndoBuffer() { ForgetFieldHistory(*this); }

protected:
    std::string_view window_class() const override { return "RichEdit20A"; }
};

class CComboBox : public COwnerDrawnControl {
public:
    static constexpr std::string_view class_name = "CComboBox";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CComboBox>(); }
    int AddString(const std::string& text) { return AddComboText(*this, text); }
    void ResetContent() { ClearCombo(*this); }
    int GetCount() const { return GetComboCount(*this); }
    int GetCurSel() const { return GetComboChoice(*this); }
    void SetCurSel(int index) { SetComboChoice(*this, index); }
    std::string GetLBText(int index) const { return GetComboText(*this, index); }
    int FindString(const std::string& start) const; // -1 without one, here and below.
    int FindStringExact(const std::string& text) const;
    void SetItemHeight(int index, int height);
    bool GetDroppedState() const { return SendMessage(CB_GETDROPPEDSTATE); }
    void SetDroppedWidth(int width) { SendMessage(CB_SETDROPPEDWIDTH, static_cast<WParam>(width)); }

protected:
    std::string_view window_class() const override { return "ComboBox"; }
};

class CListBox : public COwnerDrawnControl {
public:
    static constexpr std::string_view class_name = "CListBox";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CListBox>(); }
    int AddString(const std::string& text) { return AddListText(*this, text); }
    int InsertString(int index, const std::string& text); // Also into a sorted list.
    void ResetContent() { ClearList(*this); }
    int GetCount() const { return GetListCount(*this); }
    int GetCurSel() const { return GetListChoice(*this); }
    void SetCurSel(int index) { SendMessage(LB_SETCURSEL, static_cast<WParam>(index)); }
    std::string GetText(int index) const { return GetListText(*this, index); }
    int FindStringExact(const std::string& text) const; // -1 without one.
    int GetTopIndex() const { return GetListTop(*this); }
    int GetItemHeight(int index = 0) const { return GetListItemHeight(*this, index); }
    void SetItemHeight(int height) { SetListItemHeight(*this, height); }

protected:
    std::string_view window_class() const override { return "ListBox"; }
};

// A list whose items have a check box each. The list has to be owner-drawn with texts.
constexpr int CLBN_CHKCHANGE = 40; // Tells the parent that a check changed.
class CCheckListBox : public CListBox {
public:
    static constexpr std::string_view class_name = "CCheckListBox";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CCheckListBox>(); }
    int GetCheck(int index) const;
    void SetCheck(int index, int check);

    void DrawItem(platform::DrawItem& item) override;
    void MeasureItem(platform::MeasureItem& item) override;

protected:
    const MessageMap& GetMessageMap() const override;
    void OnLButtonDown(uint32_t keys, Point point);
    void OnKeyDown(uint32_t key, uint32_t count, uint32_t bits);
    void Toggle(int index);
};

class CSliderCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CSliderCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CSliderCtrl>(); }
    void SetPos(int position) { SetSliderPosition(*this, position); }
    void SetRange(int minimum, int maximum) { SetSliderRange(*this, minimum, maximum); }
    void SetLineSize(int positions) { SendMessage(TBM_SETLINESIZE, 0, positions); }
    void SetPageSize(int positions) { SendMessage(TBM_SETPAGESIZE, 0, positions); }
    Rect GetThumbRect() const;
    Rect GetChannelRect() const; // Lying, as TBM_GETCHANNELRECT says.

protected:
    std::string_view window_class() const override { return "msctls_trackbar32"; }
};

class CSpinButtonCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CSpinButtonCtrl";
    const RuntimeClass& GetRuntimeClass() const override {
        return RuntimeClassOf<CSpinButtonCtrl>();
    }
    void SetRange(int minimum, int maximum) { SetSpinRange(*this, {minimum, maximum}); }

protected:
    std::string_view window_class() const override { return "msctls_updown32"; }
};

class CListCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CListCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CListCtrl>(); }
    void SetExtendedStyle(ListViewStyle style) {
        SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, style, style);
    }
    void SetImageList(const ImageListHandle& images, int use); // LVSIL_
    WindowHandle GetHeader() const { return static_cast<WindowHandle>(SendMessage(LVM_GETHEADER)); }
    void InsertColumn(int column, const HeaderItem& item);
    int GetColumnWidth(int column) const;
    void SetColumnWidth(int column, int width);

    int InsertItem(const ListViewItem& item); // Its position.
    bool GetItem(ListViewItem& item) const;   // Fills in what its mask says. False without it.
    void DeleteAllItems() { SendMessage(LVM_DELETEALLITEMS); }
    void SortItems(const ListViewCompare& compare) {
        SendMessage(LVM_SORTITEMS, 0, AsLParam(&compare));
    }
    void Arrange() { SendMessage(LVM_ARRANGE); }
    void EnsureVisible(int index) { SendMessage(LVM_ENSUREVISIBLE, static_cast<WParam>(index)); }
    int GetTopIndex() const { return static_cast<int>(SendMessage(LVM_GETTOPINDEX)); }
    Rect GetItemRect(int index, int part = LVIR_BOUNDS) const;

    void SetItemState(int index, uint32_t state, uint32_t mask); // -1 for all.
    int GetSelectedCount() const { return static_cast<int>(SendMessage(LVM_GETSELECTEDCOUNT)); }
    // The next one in all these LVNI_ states, or -1. -1 starts at the first.
    int GetNextItem(int before, uint32_t states) const;

protected:
    std::string_view window_class() const override { return "SysListView32"; }
};

class CTreeCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CTreeCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CTreeCtrl>(); }
    void SetImageList(const ImageListHandle& images) {
        SendMessage(TVM_SETIMAGELIST, 0, AsLParam(&images));
    }
    TreeItem InsertItem(const TreeViewInsert& insert);
    bool GetItem(TreeViewItem& item) const { return SendMessage(TVM_GETITEM, 0, AsLParam(&item)); }
    bool SetItem(const TreeViewItem& item) { return SendMessage(TVM_SETITEM, 0, AsLParam(&item)); }
    void DeleteAllItems() { SendMessage(TVM_DELETEITEM, 0, static_cast<LParam>(TVI_ROOT)); }
    TreeItem GetRelative(TreeItem item, TreeRelation relation) const;
    void Expand(TreeItem item, TreeExpansion how);
    bool SelectItem(TreeItem item); // Whether it is selected now.
    void EnsureVisible(TreeItem item);
    void SortChildren(TreeItem parent, const TreeViewCompare& compare) {
        SendMessage(TVM_SORTCHILDRENCB, parent, AsLParam(&compare));
    }

protected:
    std::string_view window_class() const override { return "SysTreeView32"; }
};

} // namespace platform
