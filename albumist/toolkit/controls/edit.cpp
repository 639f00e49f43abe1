#include "albumist/toolkit/controls/edit.h"

#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/scene/client_inset.h"
#include "platform/base/text.h"
#include "platform/draw/screen_font.h"

using namespace platform;

namespace {

constexpr uintptr_t blink_timer = 1;
constexpr size_t right_edge_piece = 5;

} // namespace

const MessageMap& VQK_Edit::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &VQK_Edit::OnPaintRequest>(),
        OnMessage<WM_SETFOCUS, &VQK_Edit::OnSetFocus>(),
        OnMessage<WM_KILLFOCUS, &VQK_Edit::OnKillFocus>(),
        OnMessage<WM_TIMER, &VQK_Edit::OnTimer>(),
        OnMessage<WM_IME_COMPOSITION, &VQK_Edit::OnComposition>(),
        OnMessage<WM_SIZE, &VQK_Edit::OnChange>(),
        OnMessage<WM_ENABLE, &VQK_Edit::OnChange>(),
        OnMessage<EM_SETSEL, &VQK_Edit::OnChange>(),
        OnReflectedControl<&VQK_Edit::Update>(EN_UPDATE),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_Edit::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_EditLook& look) {
    Attach(root, true);
    const VWDX_Display& display = GetDisplay();
    caret_ = VWDX_Node::Rectangle(display, look.caret);
    selection_ = VWDX_Node::Rectangle(display, look.selection);
    text_group_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {caret_});
    for (VQK_TextLeaf& run : runs_) {
        run = VQK_TextLeaf(display);
        text_group_.AppendChild(run.GetNode());
    }
    text_group_.AppendChild(selection_);
    text_area_ = VWDX_Node::Rectangle(display);
    clipped_text_ = VWDX_Node::Group(display, VWD_GROUP_IN, {text_group_, text_area_});
    GetContent().AppendChild(clipped_text_);
    GetContent().AppendChild(frame_skin_.emplace(display, *look.frame).GetNode());
    frame_skin_->SetState(VQK_NORMAL);
    look_ = look;
    font_ = VQK_CreateFont(font);
}

void VQK_Edit::PreSubclassWindow() {
    SetControlFont(window(), font_);
    VQK_InsetClientArea(window(), look_.margin);
    Join(window());
}

// ---- Following the plain edit

LResult VQK_Edit::OnChange() {
    const LResult result = Default();
    Update();
    return result;
}

// It asks for a paint whenever keys or the mouse move its selection.
void VQK_Edit::OnPaintRequest() {
    OnPaint();
    Update();
}

void VQK_Edit::OnSetFocus() {
    Default();
    HideCaret(window()); // It stays, to tell input methods where the text is typed.
    has_focus_ = GetFocus() == window();
    SetTimer(window(), blink_timer, system_metrics.caret_blink);
    Update();
}

void VQK_Edit::OnKillFocus() {
    has_focus_ = false;
    composition_ = {};
    KillTimer(window(), blink_timer);
    OnChange();
}

void VQK_Edit::OnTimer(uintptr_t id) {
    if (id != blink_timer || !has_caret_)
        return;
    caret_lit_ = !caret_lit_;
    caret_.Show(caret_lit_);
    Redraw();
}

void VQK_Edit::OnComposition(WParam, LParam composition) {
    composition_ = *FromLParam<const Composition>(composition);
    OnChange();
}

Point VQK_Edit::GetCharPos(size_t index) const {
    return PosFromChar(index);
}

VQK_Edit::Contents VQK_Edit::ReadContents() const {
    const auto [start, end] = has_focus_ ? GetSel() : std::pair<size_t, size_t>();
    return {GetWindowText(window()), start, end};
}

// ---- Its look

Rect VQK_Edit::TextArea() const {
    return Inflate(RectInParent(), -look_.margin, -look_.margin);
}

int VQK_Edit::CharacterX(const std::string& text, size_t index) const {
    const int left = TextArea().left;
    if (index < text.size())
        return left + GetCharPos(index).x;
    if (text.empty())
        return left;
    const size_t last = PreviousCharacter(text, text.size());
    return left + GetCharPos(last).x + WidthOf(std::string_view(text).substr(last));
}

int VQK_Edit::WidthOf(std::string_view text) const {
    const auto font = ScreenFont::Of(GetWindowFont(window()));
    int width = 0;
    for (size_t at = 0; at < text.size();)
        width += font->Width(NextCharacter(text, at));
    return width;
}

void VQK_Edit::Relayout() {
    Rect rect = RectInParent();
    // A frame that is open at the right reaches on to the arrows that close it.
    if (!(*look_.frame)[right_edge_piece])
        rect.right += VQK_SpinButtonCtrl::left_gap;
    SetRect(rect);
    frame_skin_->Place(rect);
    text_area_.Cover(TextArea());
    Update();
}

// One line runs on past the right of its rectangle, which only must not be empty.
void VQK_Edit::SetRun(Run run, std::string_view text, int left, Colour colour) {
    const Rect rect = RectInParent();
    runs_[run].Set(text, GetWindowFont(window()),
                   IsWindowEnabled(window()) ? colour : look_.disabled_text, {},
                   {left, rect.top, left + 1, rect.bottom});
}

void VQK_Edit::UpdateText(const Contents& contents) {
    const size_t bounds[] = {0, contents.start, contents.end, contents.text.size()};
    for (const Run run : {before_selection, in_selection, after_selection})
        SetRun(run, contents.text.substr(bounds[run], bounds[run + 1] - bounds[run]),
               CharacterX(contents.text, bounds[run]),
               run == in_selection ? look_.selected_text : look_.text);
}

// It stands in place of the selection, which it will replace, and that rectangle underlines it.
// The plain edit has scrolled until its cursor is in sight.
void VQK_Edit::ShowComposition(const Contents& contents) {
    const Rect area = TextArea();
    const std::string_view composed = composition_.text;
    const int to_cursor = WidthOf(composed.substr(0, composition_.cursor));
    const int left = CharacterX(contents.text, contents.start);
    const int right = left + WidthOf(composed);
    SetRun(before_selection, contents.text.substr(0, contents.start), CharacterX(contents.text, 0),
           look_.text);
    SetRun(in_selection, composed, left, look_.text);
    SetRun(after_selection, contents.text.substr(contents.end), right, look_.text);
    selection_.Cover({left, area.bottom - 2, right, area.bottom - 1});
    selection_.Show(true);
    PlaceCaret(left + to_cursor);
}

void VQK_Edit::PlaceSelection(const Contents& contents) {
    const Rect area = TextArea();
    selection_.Show(contents.start != contents.end);
    if (contents.start != contents.end)
        selection_.Cover({CharacterX(contents.text, contents.start), area.top,
                          CharacterX(contents.text, contents.end), area.bottom});
}

void VQK_Edit::PlaceCaret(std::optional<int> x) {
    has_caret_ = caret_lit_ = x.has_value();
    caret_.Show(has_caret_);
    if (x)
        caret_.Cover({*x, TextArea().top, *x + 1, TextArea().bottom});
}

void VQK_Edit::Update() {
    if (!IsJoined())
        return;
    const Contents contents = ReadContents();
    if (!composition_.text.empty()) {
        ShowComposition(contents);
    } else {
        const bool has_caret = has_focus_ && contents.start == contents.end;
        UpdateText(contents);
        PlaceSelection(contents);
        PlaceCaret(has_caret ? std::optional(CharacterX(contents.text, contents.start))
                             : std::nullopt);
    }
    Redraw();
}
