#include "albumist/toolkit/button.h"
#include "albumist/toolkit/choose_folder.h"
#include "albumist/toolkit/colour_button.h"
#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/program_frame.h"
#include "albumist/toolkit/view.h"
#include "platform/base/module.h"
#include "platform/classes/classes.h"
#include "platform/dialogs/dialogs.h"
#include "platform/windows/desktop/desktop.h"

using namespace platform;

namespace {

enum : uint32_t { show_dialog = 100, choose_folder, has_no_handler };

class ButtonsDialog : public VQK_Dialog {
public:
    ButtonsDialog() {
        DialogTemplate empty;
        empty.caption = "Buttons";
        empty.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        InitModalIndirect(empty);
    }

private:
    static constexpr CL_Margins gap = {4, 3, 4, 3};

    WindowHandle MakeButton(uintptr_t id, const char* text, uint32_t style) {
        return CreateWindow({.class_name = "Button",
                             .text = text,
                             .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | style,
                             .parent = window(),
                             .id = id});
    }
    void Add(CL_Container& to, uintptr_t id, const char* text, uint32_t style,
             const VQK_ButtonLook& look) {
        to.AddControl(MakeButton(id, text, style), gap);
        VQK_SkinControl<VQK_Button>(*this, window(), id, GetUIFontDesc(), look);
    }

    bool OnInitDialog() override {
        CL_Container root(CL_Kind::column, window());
        CL_Container& all = root.AddContainer(CL_Kind::column, 0, {12, 4, 12, 8});
        Add(all, 10, "Front cover", BS_AUTOCHECKBOX, VQK_check_box);
        Add(all, 11, "Best", BS_AUTORADIOBUTTON | WS_GROUP, VQK_radio_button);
        Add(all, 12, "Draft", BS_AUTORADIOBUTTON, VQK_radio_button);
        CL_Container& row = all.AddContainer(CL_Kind::row);
        row.AddControl(MakeButton(13, " ", 0), gap);
        VQK_SkinControl<VQK_ColourButton>(*this, window(), 13, skins::swatch_frame, skins::red);
        Add(row, 14, "Margins...", WS_DISABLED, VQK_push_button);
        Add(row, IDOK, "OK", BS_DEFPUSHBUTTON, VQK_push_button);
        Add(row, IDCANCEL, "Cancel", BS_PUSHBUTTON, VQK_push_button);
        CL_FitAndCentreDialog(root, window());
        return true;
    }
};

class PagesView : public VQK_ScrollView {
public:
    void OnInitialUpdate() override {
        constexpr int page_count = 12;
        constexpr int step = 320;
        const Size all = {1200, page_count * step + 20};
        for (int page = 0; page < page_count; ++page)
            AddBox(MakeRect({20, 20 + page * step}, {430, 300}), white);
        AddBox(MakeRect({}, {10000, 10000}), skins::canvas);
        SetScrollSizes(all);
    }

private:
    void AddBox(const Rect& rect, Colour colour) {
        boxes_.push_back(VWDX_Node::Rectangle(GetDisplay(), colour));
        boxes_.back().Cover(rect);
        GetViewContent().AppendChild(boxes_.back());
    }

    std::vector<VWDX_Node> boxes_;
};

class DemoFrame : public AB_FrameWnd {
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            OnCommand<&DemoFrame::OnShowDialog>(show_dialog),
            OnCommand<&DemoFrame::OnChooseFolder>(choose_folder)};
        static const MessageMap map = {entries, &AB_FrameWnd::GetMessageMap()};
        return map;
    }
    void OnShowDialog() { ButtonsDialog().DoModal(); }
    void OnChooseFolder() { AB_ChooseFolder(folder_, "").DoModal(); }

    std::string folder_;
};

MenuHandle MakeMenus() {
    const MenuHandle bar = CreatePopupMenu();
    for (const char* title : {" File ", " Edit ", " View "}) {
        const MenuHandle more = CreatePopupMenu();
        AppendMenu(more, 0, choose_folder, "Choose a folder...");
        const MenuHandle menu = CreatePopupMenu();
        AppendMenu(menu, MF_CHECKED, show_dialog, "Buttons...    \tCtrl+B");
        AppendMenu(menu, 0, has_no_handler, "Redo    \tCtrl+Shift+Z");
        AppendMenu(menu, MF_SEPARATOR, 0);
        AppendMenu(menu, MF_POPUP, more, "More");
        AppendMenu(menu, 0, ID_APP_EXIT, "Quit");
        AppendMenu(bar, MF_POPUP, menu, title);
    }
    return bar;
}

class DemoApp : public CWinApp {
    bool InitInstance() override {
        std::error_code error;
        SetResourceModule(Resources::Load(FindModule("Albumist_9.dll"), error));
        CCreateContext context = {.new_view_class = &RuntimeClassOf<PagesView>()};
        if (!frame_.Create({.text = "A year outdoors - Albumist",
                            .style = default_frame_style,
                            .x = 40,
                            .y = 30,
                            .width = 640,
                            .height = 420,
                            .parameter = &context}))
            return false;
        SetMenu(frame_, MakeMenus());
        SetMainWindow(&frame_);
        frame_.InitialUpdateFrame(nullptr, true);
        SetWindowText(frame_, "A year outdoors - Albumist");
        return true;
    }

    DemoFrame frame_;
};

} // namespace

int main(int argc, char** argv) {
    return RunOnDesktop(argc, argv, [] { return DemoApp().Main({}); });
}
