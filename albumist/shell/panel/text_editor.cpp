#include "albumist/shell/panel/text_editor.h"

#include "albumist/foundation/colour.h"
#include "albumist/toolkit/list_pane.h"

using namespace platform;

// No change is reported while this lives.
class AB_RichEditCtrl::Silence {
public:
    explicit Silence(AB_RichEditCtrl& editor)
        : editor_(editor), events_(editor.SendMessage(EM_SETEVENTMASK, 0, 0)) {}
    ~Silence() { editor_.SendMessage(EM_SETEVENTMASK, 0, events_); }
    Silence(const Silence&) = delete;

private:
    AB_RichEditCtrl& editor_;
    LResult events_;
};

void AB_RichEditCtrl::PreSubclassWindow() {
    VQK_RichEditCtrl::PreSubclassWindow();
    SendMessage(EM_SETOPTIONS, ECOOP_OR, ECO_AUTOWORDSELECTION | ECO_NOHIDESEL);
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
    case WM_KILLFOCUS: // That ends a composition without a word.
        if (!SendMessage(EM_GETEVENTMASK))
            WindowProc(WM_IME_ENDCOMPOSITION, 0, 0);
        break;
    case WM_PASTE: { // What is pasted takes the look of the text.
        CharFormat format = GetCharFormat();
        format.mask = CFM_ALL;
        VQK_RichEditCtrl::WindowProc(message, wparam, lparam);
        ApplyCharFormat(format);
        return 0;
    }
    }
    return VQK_RichEditCtrl::WindowProc(message, wparam, lparam);
}

void AB_RichEditCtrl::SuspendChangeNotify() {
    SendMessage(EM_SETEVENTMASK, 0, 0);
}

void AB_RichEditCtrl::ResumeChangeNotify() {
    SendMessage(EM_SETEVENTMASK, 0, ENM_CHANGE);
}

CharRange AB_RichEditCtrl::GetSelection() const {
    CharRange range;
    SendMessage(EM_EXGETSEL, 0, AsLParam(&range));
    return range;
}

void AB_RichEditCtrl::Select(const CharRange& range) {
    SendMessage(EM_EXSETSEL, 0, AsLParam(&range));
}

// ---- The whole text

void AB_RichEditCtrl::StreamInRtf(std::string_view rtf) {
    const Silence silence(*this);
    const std::string words_before = GetWindowText(window());
    const CharRange selection = GetSelection();
    EditStream stream = {[&](char* bytes, size_t size, size_t& done) {
        done = rtf.copy(bytes, size);
        rtf.remove_prefix(done);
        return 0u;
    }};
    SendMessage(EM_STREAMIN, SF_RTF, AsLParam(&stream));
    const std::string words = GetWindowText(window());
    const int end = static_cast<int>(words.size());
    Select(words == words_before ? selection : CharRange{end, end});
    UpdateBackground();
}

std::string AB_RichEditCtrl::StreamOutRtf() const {
    std::string rtf;
    EditStream stream = {[&](char* bytes, size_t size, size_t& done) {
        rtf.append(bytes, done = size);
        return 0u;
    }};
    SendMessage(EM_STREAMOUT, SF_RTF, AsLParam(&stream));
    return rtf;
}

void AB_RichEditCtrl::Clear() {
    const Silence silence(*this);
    SetWindowText(window(), "");
}

// ---- Formats

CharFormat AB_RichEditCtrl::GetCharFormat() const {
    CharFormat format;
    SendMessage(EM_GETCHARFORMAT, SCF_SELECTION, AsLParam(&format));
    return format;
}

void AB_RichEditCtrl::ApplyCharFormat(const CharFormat& format) {
    const Silence silence(*this);
    SendMessage(EM_SETCHARFORMAT, SCF_ALL, AsLParam(&format));
    UpdateBackground();
}

// Letters that are white, or nearly so, stand on the opposite colour.
void AB_RichEditCtrl::UpdateBackground() {
    constexpr double lightest_on_white = 90;
    const Colour colour = GetCharFormat().colour;
    const bool reads_on_white = UT_RGBToLab(colour).L <= lightest_on_white;
    SendMessage(EM_SETBKGNDCOLOR, reads_on_white, white - colour);
}

std::optional<ParagraphAlignment> AB_RichEditCtrl::GetAlignment() const {
    ParaFormat format;
    SendMessage(EM_GETPARAFORMAT, 0, AsLParam(&format));
    return format.mask & PFM_ALIGNMENT ? std::optional(format.alignment) : std::nullopt;
}

void AB_RichEditCtrl::ApplyParaFormat(ParagraphAlignment alignment, bool whole_text) {
    const Silence silence(*this);
    const CharRange selection = GetSelection();
    if (whole_text || selection.minimum == selection.maximum)
        Select({});
    const ParaFormat format = {.mask = PFM_ALIGNMENT, .alignment = alignment};
    SendMessage(EM_SETPARAFORMAT, 0, AsLParam(&format));
    Select(selection);
}
