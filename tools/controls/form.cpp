#include "tools/controls/form.h"

#include "platform/controls/controls.h"

using namespace platform;

namespace controls_demo {
namespace {

constexpr const char* fruits[] = {"Apple", "Banana", "Cherry", "Elderberry", "Fig",  "Grape",
                                  "Lemon", "Mango",  "Orange", "Pear",       "Plum", "Quince"};

constexpr std::string_view caption =
    "{\\rtf1\\ansi\\ansicpg65001{\\fonttbl{\\f0\\fswiss Arial;}{\\f1\\froman Times New Roman;}}"
    "{\\colortbl ;\\red180\\green40\\blue40;}"
    "\\pard\\qc\\f1\\fs36\\b A day at the lake\\b0\\par"
    "\\pard\\ql\\f0\\fs20 We left early, \\i before the sun was up\\i0, and had the whole shore "
    "\\ul to ourselves\\ul0 . \\cf1\\u9829? \\cf0 \\u1055?\\u1088?\\u1080?\\u1074?\\u1077?\\u1090?"
    ", \\u28246?\\u30340?\\u26089?\\u26216?\\par\\pard\\qr\\fs16 July}";

IconHandle Dot(int size, Colour colour) {
    std::vector<uint32_t> pixels;
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++) {
            const int dx = 2 * x + 1 - size;
            const int dy = 2 * y + 1 - size;
            pixels.push_back(dx * dx + dy * dy < size * size - size ? PixelOf(colour) : 0);
        }
    return std::make_shared<Icon>(size, size, pixels);
}

ImageListHandle Dots(int size) {
    const auto list = std::make_shared<ImageList>(Size{size, size});
    for (const Colour colour : {RGB(210, 90, 80), RGB(230, 180, 70), RGB(90, 160, 100)})
        list->Add(Dot(size, colour));
    return list;
}

WindowHandle Add(WindowHandle form, std::string_view class_name, std::string_view text, Rect place,
                 uint32_t style = 0, int id = 0) {
    return CreateWindow({.class_name = class_name,
                         .text = text,
                         .style = WS_CHILD | WS_VISIBLE | style,
                         .x = place.left,
                         .y = place.top,
                         .width = place.width(),
                         .height = place.height(),
                         .parent = form,
                         .id = static_cast<uintptr_t>(id)});
}

void AddButtons(WindowHandle form) {
    Add(form, "Button", "Buttons", {12, 8, 212, 176}, BS_GROUPBOX);
    Add(form, "Button", "&Default", {24, 32, 112, 56}, BS_DEFPUSHBUTTON | WS_TABSTOP);
    Add(form, "Button", "Plain", {118, 32, 200, 56}, WS_TABSTOP);
    Add(form, "Button", "Disabled", {24, 62, 112, 86}, WS_DISABLED);
    Add(form, "Button", "Two lines\nof text", {118, 62, 200, 98}, BS_MULTILINE);
    const WindowHandle check =
        Add(form, "Button", "Check box", {24, 92, 112, 110}, BS_AUTOCHECKBOX);
    SendMessage(check, BM_SETCHECK, 1);
    Add(form, "Button", "Left", {24, 116, 100, 134}, BS_AUTORADIOBUTTON | WS_GROUP);
    SendMessage(Add(form, "Button", "Right", {24, 136, 100, 154}, BS_AUTORADIOBUTTON), BM_SETCHECK,
                1);
    Add(form, "Button", "Toggle", {118, 112, 200, 136}, BS_AUTOCHECKBOX | BS_PUSHLIKE | WS_GROUP);
}

void AddFields(WindowHandle form) {
    Add(form, "Static", "Name", {226, 14, 270, 34}, SS_CENTERIMAGE);
    Add(form, "Edit", "Grüße aus Köln", {272, 12, 420, 34}, WS_BORDER, id_edit);
    Add(form, "Static", "Fruit", {226, 42, 270, 62}, SS_CENTERIMAGE);
    const WindowHandle combo =
        Add(form, "ComboBox", "", {272, 40, 420, 180}, CBS_DROPDOWNLIST, id_combo);
    Add(form, "Static", "Copies", {226, 70, 270, 90}, SS_CENTERIMAGE);
    Add(form, "Edit", "7", {272, 68, 340, 90}, WS_BORDER);
    const WindowHandle up_down =
        Add(form, "msctls_updown32", "", {0, 0, 10, 10},
            UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS);
    SendMessage(up_down, UDM_SETRANGE, 0, MakeLong(99, 1));
    const WindowHandle slider =
        Add(form, "msctls_trackbar32", "", {226, 96, 420, 130}, TBS_AUTOTICKS);
    SendMessage(slider, TBM_SETTICFREQ, 10);
    SendMessage(slider, TBM_SETPOS, 1, 40);
    SendMessage(Add(form, "msctls_progress32", "", {232, 138, 414, 150}), PBM_SETPOS, 65);
    Add(form, "ScrollBar", "", {232, 158, 414, 174});
    const WindowHandle list = Add(form, "ListBox", "", {432, 12, 560, 176}, WS_BORDER | LBS_NOTIFY);
    for (const char* fruit : fruits) {
        SendMessage(combo, CB_ADDSTRING, 0, AsLParam(fruit));
        SendMessage(list, LB_ADDSTRING, 0, AsLParam(fruit));
    }
    SendMessage(combo, CB_SETCURSEL, 2);
    SendMessage(list, LB_SETCURSEL, 3);
}

void AddTree(WindowHandle form) {
    const WindowHandle tree =
        Add(form, "SysTreeView32", "", {572, 12, 748, 176},
            WS_BORDER | TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS, id_tree);
    const ImageListHandle images = Dots(12);
    SendMessage(tree, TVM_SETIMAGELIST, 0, AsLParam(&images));
    const auto insert = [&](TreeItem parent, std::string text, int image) {
        const TreeViewInsert item = {.parent = parent,
                                     .item = {.text = std::move(text), .image = image}};
        return static_cast<TreeItem>(SendMessage(tree, TVM_INSERTITEM, 0, AsLParam(&item)));
    };
    const TreeItem pictures = insert(TVI_ROOT, "Pictures", 0);
    const TreeItem summer = insert(pictures, "Summer", 1);
    insert(summer, "The lake", 2);
    insert(pictures, "Winter", 1);
    insert(insert(TVI_ROOT, "Albums", 0), "Closed", 1);
    SendMessage(tree, TVM_EXPAND, TVE_EXPAND, static_cast<LParam>(pictures));
    SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, static_cast<LParam>(summer));
}

WindowHandle AddList(WindowHandle form, Rect place, uint32_t style, int id) {
    const WindowHandle list = Add(form, "SysListView32", "", place, WS_BORDER | style, id);
    const ImageListHandle large = Dots(32);
    const ImageListHandle small = Dots(14);
    SendMessage(list, LVM_SETIMAGELIST, LVSIL_NORMAL, AsLParam(&large));
    SendMessage(list, LVM_SETIMAGELIST, LVSIL_SMALL, AsLParam(&small));
    const HeaderItem columns[] = {{"Name", 110}, {"Size", 60, HDF_RIGHT}, {"Kind", 80}};
    for (WParam i = 0; i < std::size(columns); i++)
        SendMessage(list, LVM_INSERTCOLUMN, i, AsLParam(&columns[i]));
    for (int i = 0; i < static_cast<int>(std::size(fruits)); i++) {
        ListViewItem item = {
            .mask = LVIF_TEXT | LVIF_IMAGE, .item = i, .text = fruits[i], .image = i % 3};
        SendMessage(list, LVM_INSERTITEM, 0, AsLParam(&item));
        item.mask = LVIF_TEXT;
        item.subitem = 1;
        item.text = std::to_string(i * 37 + 12) + " KB";
        SendMessage(list, LVM_SETITEM, 0, AsLParam(&item));
        item.subitem = 2;
        item.text = "Picture";
        SendMessage(list, LVM_SETITEM, 0, AsLParam(&item));
    }
    return list;
}

void AddText(WindowHandle form) {
    const WindowHandle edit =
        Add(form, "RichEdit20A", "", {12, 330, 420, 470},
            WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_NOHIDESEL | ES_WANTRETURN, id_rich_edit);
    size_t at = 0;
    EditStream stream = {.callback = [&](char* bytes, size_t size, size_t& done) {
        done = caption.copy(bytes, size, at);
        at += done;
        return 0u;
    }};
    SendMessage(edit, EM_STREAMIN, SF_RTF, AsLParam(&stream));
}

void AddTips(WindowHandle form) {
    const WindowHandle tip = CreateWindow({.class_name = "tooltips_class32",
                                           .style = WS_POPUP | TTS_ALWAYSTIP,
                                           .extended_style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                                           .parent = form});
    for (const WindowHandle child : GetChildren(form)) {
        const ToolInfo tool = {.flags = TTF_IDISHWND,
                               .window = form,
                               .id = child,
                               .text = "The class " + GetClassName(child)};
        SendMessage(tip, TTM_ADDTOOL, 0, AsLParam(&tool));
        AddProcedure(child, [tip](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
            const Message message = {w, m, wp, lp};
            if (m >= WM_MOUSEFIRST && m < WM_MOUSEWHEEL)
                SendMessage(tip, TTM_RELAYEVENT, 0, AsLParam(&message));
            return CallNextProcedure(w, m, wp, lp);
        });
    }
}

LResult FormProcedure(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_SIZE:
        SendMessage(GetDlgItem(window, 1), WM_SIZE);
        return 0;
    case WM_COMMAND: {
        const std::string text = GetClassName(static_cast<WindowHandle>(lparam)) + " says " +
                                 std::to_string(HighWord(wparam));
        SetWindowText(GetDlgItem(window, 1), text);
        return 0;
    }
    case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
    default:
        return DefWindowProc(window, message, wparam, lparam);
    }
}

} // namespace

WindowHandle MakeForm() {
    RegisterControls();
    RegisterClass({.name = "Form",
                   .procedure = FormProcedure,
                   .background = CreateSolidBrush(GetSysColor(COLOR_BTNFACE))});
    const WindowHandle form = CreateWindow({.class_name = "Form",
                                            .text = "Controls",
                                            .style = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME,
                                            .x = 20,
                                            .y = 20,
                                            .width = 770,
                                            .height = 530});
    AddButtons(form);
    AddFields(form);
    AddTree(form);
    AddList(form, {12, 186, 420, 320}, LVS_REPORT | LVS_SHOWSELALWAYS, id_list_view);
    AddList(form, {432, 186, 748, 470}, LVS_ICON, 0);
    AddText(form);
    AddTips(form);
    Add(form, "msctls_statusbar32", "Ready", {}, SBARS_SIZEGRIP, 1);
    ShowWindow(form, SW_SHOW);
    return form;
}

} // namespace controls_demo
