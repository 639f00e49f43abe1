// The standard controls as objects, for classes that change how one looks or behaves. Everything
// else is said to them by the messages of platform/controls.
#pragma once

#include "platform/classes/window_object.h"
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
    int GetCheck() const { return static_cast<int>(SendMessage(BM_GETCHECK)); }
    void SetCheck(int check) { SendMessage(BM_SETCHECK, static_cast<WParam>(check)); }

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

protected:
    std::string_view window_class() const override { return "Edit"; }
};

class CRichEditCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CRichEditCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CRichEditCtrl>(); }

protected:
    std::string_view window_class() const override { return "RichEdit20A"; }
};

class CComboBox : public COwnerDrawnControl {
public:
    static constexpr std::string_view class_name = "CComboBox";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CComboBox>(); }
    int AddString(const std::string& text);
    int GetCurSel() const { return static_cast<int>(SendMessage(CB_GETCURSEL)); }
    void SetCurSel(int index) { SendMessage(CB_SETCURSEL, static_cast<WParam>(index)); }

protected:
    std::string_view window_class() const override { return "ComboBox"; }
};

class CListBox : public COwnerDrawnControl {
public:
    static constexpr std::string_view class_name = "CListBox";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CListBox>(); }
    int AddString(const std::string& text);
    int GetCount() const { return static_cast<int>(SendMessage(LB_GETCOUNT)); }
    int GetCurSel() const { return static_cast<int>(SendMessage(LB_GETCURSEL)); }
    void SetCurSel(int index) { SendMessage(LB_SETCURSEL, static_cast<WParam>(index)); }
    std::string GetText(int index) const;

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

protected:
    std::string_view window_class() const override { return "msctls_trackbar32"; }
};

class CSpinButtonCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CSpinButtonCtrl";
    const RuntimeClass& GetRuntimeClass() const override {
        return RuntimeClassOf<CSpinButtonCtrl>();
    }

protected:
    std::string_view window_class() const override { return "msctls_updown32"; }
};

class CListCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CListCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CListCtrl>(); }

protected:
    std::string_view window_class() const override { return "SysListView32"; }
};

class CTreeCtrl : public CControl {
public:
    static constexpr std::string_view class_name = "CTreeCtrl";
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CTreeCtrl>(); }

protected:
    std::string_view window_class() const override { return "SysTreeView32"; }
};

} // namespace platform
