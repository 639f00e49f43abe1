#include "albumist/shell/panel/text_editor.h"

#include "albumist/foundation/colour.h"
#include "albumist/toolkit/lists/list_pane.h"
#include "platform/controls/rtf.h"

using namespace platform;

void AB_RichEditCtrl::PreSubclassWindow() {
    VQK_RichEditCtrl::PreSubclassWindow();
    AddOptions(ECO_AUTOWORDSELECTION | ECO_NOHIDESEL);
    ResumeChangeNotify();
}

LResult AB_RichEditCtrl::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_INPUTLANGCHANGEREQUEST:
        platform::SendMessage(GetParent(window()), message, wparam, lparam);
        break;
    case WM_IME_STARTCOMPOSITION:
        SuspendChangeNotify();
        words_before_composition_ = GetWindowText(window());
        break;
    case WM_IME_ENDCOMPOSITION:
        ResumeChangeNotify();
        if (GetWindowText(window()) != words_before_composition_) // It may have been given up.
            VQK_TellParent(window(), EN_CHANGE);
        break;
    case WM_PASTE:
        Paste();
        return 0;
    case WM_LBUTTONUP: {
        const LResult result = VQK_RichEditCtrl::WindowProc(message, wparam, lparam);
        if (const CharRange selection = GetSel(); selection.minimum == selection.maximum)
            SelectPlaceholder(); // A click, for who drags wants that part.
        return result;
    }
    }
    return VQK_RichEditCtrl::WindowProc(message, wparam, lparam);
}

void AB_RichEditCtrl::SuspendChangeNotify() {
    SetEventMask(0);
}

void AB_RichEditCtrl::ResumeChangeNotify() {
    SetEventMask(ENM_CHANGE);
}

std::optional<ParagraphAlignment> AB_RichEditCtrl::GetAlignment() const {
    const ParaFormat format = GetParaFormat();
    return format.mask & PFM_ALIGNMENT ? std::optional(format.alignment) : std::nullopt;
}

// ---- Texts

void AB_RichEditCtrl::StreamInRtf(StreamFormat format, std::string_view rtf) {
    EditStream stream = {[&](char* bytes, size_t size, size_t& done) {
        done = rtf.copy(bytes, size);
        rtf.remove_prefix(done);
        return 0u;
    }};
    StreamIn(format, stream);
}

void AB_RichEditCtrl::SetRichText(const RichText& text) {
    const std::string words_before = GetWindowText(window());
    const int end = static_cast<int>(text.size());
    const CharRange selection = text.text() == words_before ? GetSel() : CharRange{end, end};
    const EventMask events = SetEventMask(0);
    StreamInRtf(SF_RTF, WriteRtf(text));
    SetSel(selection);
    SetEventMask(events);
    UpdateBackground(text.FormatAt(0).colour);
}

void AB_RichEditCtrl::SetPlaceholder(bool is_placeholder) {
    if (!CanUndo() && !std::exchange(is_placeholder_, is_placeholder))
        SelectPlaceholder();
}

void AB_RichEditCtrl::SelectPlaceholder() {
    if (ShowsPlaceholder())
        SetSel({0, -1});
}

RichText AB_RichEditCtrl::GetRichText() const {
    std::string rtf;
    EditStream stream = {[&](char* bytes, size_t size, size_t& done) {
        rtf.append(bytes, done = size);
        return 0u;
    }};
    StreamOut(SF_RTF, stream);
    return ReadRtf(rtf).value_or(RichText());
}

// What is pasted takes the look of the text.
void AB_RichEditCtrl::Paste() {
    const auto rtf = GetClipboardData(RegisterClipboardFormat("Rich Text Format"));
    std::optional<RichText> piece = ReadRtf(rtf.value_or(""));
    if (!piece) {
        PasteText();
        return;
    }
    const TextFormat format = GetRichText().FormatAt(0);
    piece->Change(0, piece->size(), [&](TextFormat& one) { one = format; });
    if (piece->size() > 0)
        StreamInRtf(SF_RTF | SFF_SELECTION, WriteRtf(*piece));
}

// Letters that are white, or nearly so, stand on black.
void AB_RichEditCtrl::UpdateBackground(Colour letters) {
    constexpr double lightest_on_white = 90;
    if (UT_RGBToLab(letters).L <= lightest_on_white)
        SetSystemBackground();
    else
        SetBackgroundColor(black);
}
