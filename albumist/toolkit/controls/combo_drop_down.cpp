#include "albumist/toolkit/controls/combo_drop_down.h"

#include "platform/controls/calls.h"

using namespace platform;

namespace {

constexpr int drop_down_border = 1;
constexpr int drop_down_text_inset = 5;

} // namespace

const MessageMap& VQK_ComboDropDown::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &VQK_ComboDropDown::OnPaint>(),
        OnMessage<WM_NCPAINT, &VQK_ComboDropDown::OnNcPaint>(),
        OnMessage<WM_ERASEBKGND, &VQK_ComboDropDown::OnEraseBkgnd>(),
        OnMessage<WM_PRINTCLIENT, &VQK_ComboDropDown::OnPrintClient>(),
        OnMessage<WM_SIZE, &VQK_ComboDropDown::OnSize>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

void VQK_ComboDropDown::Init(const VQK_FontDesc& font, const VQK_DropDownLook& look) {
    look_ = look;
    font_ = VQK_CreateFont(font);
}

bool VQK_ComboDropDown::AttachToCombo(WindowHandle combo) {
    return SubclassWindow(GetComboList(combo));
}

void VQK_ComboDropDown::PreSubclassWindow() {
    CreateDisplay(window());
    InitRows(*this, *look_.frame, *look_.bar, drop_down_border);
    views_.AddTo(pane().items());
    pane().items().AppendChild(highlight_.emplace(GetDisplay(), *look_.highlight).GetNode());
    FollowList(window());
}

LResult VQK_ComboDropDown::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    return HandleRows(message, wparam, lparam,
                      [&] { return CWnd::WindowProc(message, wparam, lparam); });
}

void VQK_ComboDropDown::OnPaint() {
    BeginPaint(window());
    Expose();
}

void VQK_ComboDropDown::OnPrintClient(WParam target, LParam) {
    LayOutRows();
    Expose(nullptr, reinterpret_cast<DeviceContext*>(target));
}

void VQK_ComboDropDown::OnSize() {
    Default();
    UpdateOutputArea();
}

Rect VQK_ComboDropDown::GetListRect() const {
    return MakeRect({}, GetWindowRect(window()).size());
}

void VQK_ComboDropDown::ShowRows(std::span<const VQK_Row> rows) {
    const int selection = GetListChoice(*this);
    Rect selected;
    for (const VQK_Row& row : rows) {
        Rect rect = row.rect;
        if (row.index == selection)
            selected = {rect.left, rect.top, rect.right, rect.bottom + 1};
        rect.left += drop_down_text_inset;
        views_.Next().text.Set(row.text, font_, look_.text, {}, rect);
    }
    views_.Finish();
    highlight_->Place(selected);
    highlight_->SetState(selected.empty() ? VQK_HIDDEN : VQK_NORMAL);
}
