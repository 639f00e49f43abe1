#include "albumist/toolkit/files/auto_complete.h"

#include <algorithm>

#include "albumist/skins/colours.h"
#include "albumist/toolkit/files/typed_names.h"
#include "platform/base/patience.h"
#include "platform/base/scoped_value.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

constexpr int offer_row_height = 22;
constexpr int offer_rows = 8; // At most; the rest is reached by the keys.

bool MayEditText(uint32_t message) {
    return message == WM_CHAR || message == WM_KEYDOWN || message == WM_PASTE;
}

} // namespace

bool FD_AutoComplete::Attach(WindowHandle edit) {
    edit_ = edit;
    return UT_WindowHook::Attach(edit) && watch_.Attach(GetAncestor(edit, Ancestor::root));
}

bool FD_AutoComplete::WindowProc(WindowHandle edit, uint32_t message, WParam wparam, LParam lparam,
                                 LResult& result) {
    if (message == WM_GETDLGCODE && lparam) {
        const Message& key = *FromLParam<const Message>(lparam);
        if (key.message == WM_KEYDOWN && key.wparam == VK_RETURN)
            Close();
        result = DLGC_WANTALLKEYS;
        return key.message == WM_KEYDOWN && WantsKey(key.wparam);
    }
    if (message == WM_KEYDOWN && WantsKey(wparam)) {
        PressKey(wparam);
        return true;
    }
    if (message == WM_KILLFOCUS || (message == WM_SETTEXT && !writing_))
        Close();
    if (!MayEditText(message))
        return false;
    const std::string before = GetWindowText(edit);
    result = CallNextProcedure(edit, message, wparam, lparam);
    if (GetWindowText(edit) != before)
        MakeOffer();
    return true;
}

bool FD_AutoComplete::DialogWatch::WindowProc(WindowHandle, uint32_t message, WParam, LParam,
                                              LResult&) {
    if (message == WM_MOVE || message == WM_SIZE || message == WM_NCLBUTTONDOWN)
        owner_.Close();
    return false;
}

bool FD_AutoComplete::WantsKey(WParam key) const {
    return !offer_.empty() && (key == VK_TAB || key == VK_DOWN || key == VK_UP || key == VK_ESCAPE);
}

void FD_AutoComplete::PressKey(WParam key) {
    const bool backwards = key == VK_UP || (key == VK_TAB && GetKeyState(VK_SHIFT) < 0);
    if (key == VK_ESCAPE)
        Close();
    else if (key == VK_TAB && CountOffer() == 1)
        Take(0);
    else if (backwards)
        Try((marked_ > 0 ? marked_ : CountOffer()) - 1);
    else
        Try((marked_ + 1) % CountOffer());
}

void FD_AutoComplete::MakeOffer() {
    const std::string typed = GetWindowText(edit_);
    offer_ = LookFor(typed);
    marked_ = -1;
    if (offer_.empty() || offer_ == std::vector{typed})
        Close();
    else
        popup_.Show();
}

// Nothing when the disk is slow: that holds up no key, and there is one question at a time.
std::vector<std::string> FD_AutoComplete::LookFor(const std::string& typed) {
    constexpr std::chrono::milliseconds unnoticed{100}, now{0};
    const auto is_done_within = [this](std::chrono::milliseconds time) {
        return search_.wait_for(time) == std::future_status::ready;
    };
    if (WaitsForDisksForEver())
        return FD_Completions(typed, folder_);
    if (search_.valid() && !is_done_within(now))
        return {};
    const auto found = std::make_shared<std::vector<std::string>>();
    search_ = StartDiskWork(
        {}, [found, typed, folder = folder_] { *found = FD_Completions(typed, folder); });
    return is_done_within(unnoticed) ? *found : std::vector<std::string>();
}

// The field shows it, and the offer stays.
void FD_AutoComplete::Try(int row) {
    const ScopedValue writing(writing_, true);
    const std::string text = offer_[static_cast<size_t>(row)];
    SetWindowText(edit_, text);
    SelectInField(edit_, text.size(), text.size());
    popup_.Mark(row);
}

// After a folder, what is in it is offered next.
void FD_AutoComplete::Take(int row) {
    Try(row);
    if (GetWindowText(edit_).ends_with('/'))
        MakeOffer();
    else
        Close();
}

void FD_AutoComplete::Close() {
    offer_.clear();
    ShowWindow(popup_, SW_HIDE);
}

// ---- The window of the offer

const MessageMap& FD_AutoComplete::Popup::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &Popup::OnPaint>(),
        OnMessage<WM_MOUSEACTIVATE, &Popup::OnMouseActivate>(),
        OnMessage<WM_MOUSEMOVE, &Popup::OnMouseMove>(),
        OnMessage<WM_LBUTTONUP, &Popup::OnLButtonUp>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

void FD_AutoComplete::Popup::Show() {
    constexpr std::string_view name = "FD_AutoComplete";
    if (!window()) {
        RegisterClass({.name = std::string(name), .procedure = platform::DefWindowProc});
        Create({.class_name = name,
                .style = WS_POPUP | WS_BORDER,
                .extended_style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                .parent = owner_.edit_});
    }
    const Rect field = GetWindowRect(owner_.edit_);
    const int height =
        std::min(owner_.CountOffer(), offer_rows) * offer_row_height + 2 * system_metrics.border;
    const bool fits_below = field.bottom + height <= GetWorkArea(field).bottom;
    top_row_ = 0;
    SetWindowPos(window(), HWND_TOP, field.left, fits_below ? field.bottom : field.top - height,
                 field.width(), height, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    InvalidateRect(window());
}

void FD_AutoComplete::Popup::Mark(int row) {
    owner_.marked_ = row;
    top_row_ = std::clamp(top_row_, row - offer_rows + 1, row);
    InvalidateRect(window());
}

int FD_AutoComplete::Popup::RowAt(Point point) const {
    const int row = top_row_ + point.y / offer_row_height;
    return GetClientRect(window()).Contains(point) && row < owner_.CountOffer() ? row : -1;
}

void FD_AutoComplete::Popup::OnMouseMove(uint32_t, Point point) {
    if (const int row = RowAt(point); row >= 0 && row != owner_.marked_)
        Mark(row);
}

void FD_AutoComplete::Popup::OnLButtonUp(uint32_t, Point point) {
    if (const int row = RowAt(point); row >= 0)
        owner_.Take(row);
}

void FD_AutoComplete::Popup::OnPaint() {
    constexpr int text_margin = 4;
    const PaintStruct paint = BeginPaint(window());
    DeviceContext& context = *paint.context;
    const Rect client = GetClientRect(window());
    context.FillRect(client, skins::white);
    context.SelectFont(GetWindowFont(owner_.edit_));
    context.SetTransparent(true);
    context.SetTextColor(skins::ink);
    for (int row = top_row_; row < std::min(top_row_ + offer_rows, owner_.CountOffer()); row++) {
        const Rect place =
            MakeRect({0, (row - top_row_) * offer_row_height}, {client.width(), offer_row_height});
        if (row == owner_.marked_)
            context.FillRect(place, skins::tint);
        context.DrawText(owner_.offer_[static_cast<size_t>(row)], Inflate(place, -text_margin, 0),
                         DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_PATH_ELLIPSIS);
    }
}
