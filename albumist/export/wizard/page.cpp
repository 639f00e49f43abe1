#include "albumist/export/wizard/page.h"

#include "albumist/language/export.h"
#include "albumist/language/toolkit.h"
#include "platform/controls/calls.h"
#include "platform/draw/font.h"

using namespace platform;

namespace {

constexpr uint32_t give_focus_message = WM_APP;
constexpr int heading_size = 18;
constexpr int heading_weight = 700;

FontHandle HeadingFont() {
    LogFont font = *GetDefaultGuiFont();
    font.height = -heading_size;
    font.weight = heading_weight;
    return CreateFontIndirect(font);
}

} // namespace

const MessageMap& EW_WizardPage::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<give_focus_message, &EW_WizardPage::OnGiveFocus>(),
    };
    static const MessageMap map = {entries, &UT_WizardPage::GetMessageMap()};
    return map;
}

bool EW_WizardPage::OnInitDialog() {
    UT_WizardPage::OnInitDialog();
    SetControlFont(Item(heading_), HeadingFont());
    const WindowHandle placeholder = GetDlgItem(window(), IDC_EXPORT_PICTURE);
    const Rect place = GetPlaceInParent(placeholder);
    platform::DestroyWindow(placeholder);
    picture_.Create(place, *this);
    picture_size_ = place.size();
    platform::ShowWindow(picture_, SW_SHOW);
    return false;
}

void EW_WizardPage::ShowPicture(int id) {
    if (std::exchange(shown_picture_, id) != id)
        picture_.Attach(static_cast<unsigned>(id), UT_FitMode::inside, picture_size_);
}

void EW_WizardPage::ShowText(unsigned control, const std::string& text) {
    if (GetDlgItemText(window(), control) != text)
        SetDlgItemText(window(), control, text);
}

// A page is refreshed while it is still hidden, and showing it gives the focus to a button.
void EW_WizardPage::GiveFocusTo(unsigned control) {
    platform::PostMessage(window(), give_focus_message, control, 0);
}

// Who goes back may want to go on with that, and the next stroke would type over a folder's name.
LResult EW_WizardPage::OnGiveFocus(WParam control, LParam) {
    if (IsWindowVisible(window()) && GetFocus() != GetDlgItem(*wizard(), IDC_WIZARD_BACK))
        platform::SendMessage(*wizard(), WM_NEXTDLGCTL, Item(control), true);
    return 0;
}

WindowHandle EW_WizardPage::Item(unsigned control) const {
    return GetDlgItem(window(), control);
}
