#include "albumist/toolkit/plain/wizard.h"

#include "albumist/language/application.h"
#include "albumist/language/toolkit.h"
#include "platform/classes/wait_cursor.h"
#include "platform/controls/button.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

// ---- A page

const MessageMap& UT_WizardPage::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SYSCOMMAND, &UT_WizardPage::OnSysCommand>(),
        OnMessage<WM_HELP, &UT_WizardPage::OnHelpKey>(),
    };
    static const MessageMap map = {entries, &UT_HelpfulDialog::GetMessageMap()};
    return map;
}

bool UT_WizardPage::CreateInWizard(const Rect& place, UT_WizardDialog& wizard) {
    std::optional<DialogTemplate> page = LoadDialog(template_id());
    if (!page)
        return false;
    page->style &= ~(WS_POPUP | WS_CAPTION | WS_THICKFRAME | WS_SYSMENU | WS_VISIBLE);
    page->style |= WS_CHILD;
    wizard_ = &wizard;
    // In front of the buttons, so that the Tab key comes to the page first.
    return CreateIndirect(*page, wizard) &&
           SetWindowPos(window(), HWND_TOP, place.left, place.top, place.width(), place.height(),
                        SWP_NOACTIVATE);
}

std::string UT_WizardPage::GetNextButtonText() {
    return LoadText(IDS_WIZARD_NEXT);
}

void UT_WizardPage::OnSysCommand(uint32_t command, LParam) {
    if ((command & 0xFFF0) != SC_CONTEXTHELP)
        Default();
}

// ---- The wizard

const MessageMap& UT_WizardDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SYSCOMMAND, &UT_WizardDialog::OnSysCommand>(),
        OnCommand<&UT_WizardDialog::OnNext>(IDC_WIZARD_NEXT),
        OnCommand<&UT_WizardDialog::OnBack>(IDC_WIZARD_BACK),
        OnCommand<&UT_WizardDialog::OnCancelButton>(IDC_WIZARD_CANCEL),
    };
    static const MessageMap map = {entries, &UT_HelpfulDialog::GetMessageMap()};
    return map;
}

UT_WizardPage* UT_WizardDialog::GetCurrentPage() const {
    return current_page_ ? pages_[*current_page_].get() : nullptr;
}

uint32_t UT_WizardDialog::GetHelpContextId() const {
    return pages_.empty() ? template_id() : pages_.front()->GetHelpContextId();
}

bool UT_WizardDialog::OnInitDialog() {
    const WindowHandle placeholder = GetDlgItem(window(), IDC_WIZARD_PAGES);
    const Rect place = GetPlaceInParent(placeholder);
    DestroyWindow(placeholder);
    current_page_.reset();
    for (const auto& page : pages_)
        if (!page->CreateInWizard(place, *this)) {
            EndDialog(IDC_WIZARD_CANCEL);
            return true;
        }
    OnNext();
    return UT_HelpfulDialog::OnInitDialog();
}

// Enter without a default button must not skip the remaining pages.
void UT_WizardDialog::OnOK() {
    if (IsWindowEnabled(GetDlgItem(window(), IDC_WIZARD_NEXT)))
        OnNext();
}

void UT_WizardDialog::OnCancel() {
    if (!GetCurrentPage() || GetCurrentPage()->CanCancel())
        UT_HelpfulDialog::OnCancel();
}

void UT_WizardDialog::OnSysCommand(uint32_t command, LParam point) {
    if ((command & 0xFFF0) == SC_CONTEXTHELP && GetCurrentPage())
        GetCurrentPage()->SendMessage(WM_SYSCOMMAND, command, point);
    Default();
}

void UT_WizardDialog::OnNext() {
    const CWaitCursor waiting;
    if (GetCurrentPage() && !GetCurrentPage()->CanLeave())
        return;
    for (size_t next = current_page_ ? *current_page_ + 1 : 0; next < pages_.size(); ++next) {
        if (!CanEnterPage(*pages_[next]))
            return;
        if (pages_[next]->IsIncluded())
            return ShowPage(next, IDC_WIZARD_NEXT);
    }
    Finish();
}

void UT_WizardDialog::OnBack() {
    for (size_t previous = current_page_.value_or(0); previous-- > 0;)
        if (pages_[previous]->IsIncluded()) {
            if (CanReturnToPage(*pages_[previous]))
                ShowPage(previous, IDC_WIZARD_BACK);
            return;
        }
}

void UT_WizardDialog::ShowPage(size_t index, uintptr_t focused_button) {
    if (UT_WizardPage* before = GetCurrentPage())
        ShowWindow(*before, SW_HIDE);
    current_page_ = index;
    ShowWindow(*pages_[index], SW_SHOW);
    if (IsWindowVisible(window()))
        SetFocus(GetDlgItem(window(), focused_button));
    UpdateButtons();
}

void UT_WizardDialog::UpdateButtons() {
    UT_WizardPage* page = GetCurrentPage();
    if (!page)
        return;
    const WindowHandle next = GetDlgItem(window(), IDC_WIZARD_NEXT);
    const WindowHandle back = GetDlgItem(window(), IDC_WIZARD_BACK);
    const WindowHandle cancel = GetDlgItem(window(), IDC_WIZARD_CANCEL);
    EnableWindow(back, *current_page_ != 0 && page->CanGoBack());
    EnableWindow(next, page->CanGoNext());
    EnableWindow(cancel, page->CanCancel());

    const auto following =
        std::find_if(pages_.begin() + static_cast<ptrdiff_t>(*current_page_) + 1, pages_.end(),
                     [](const auto& later) { return later->IsIncluded(); });
    SetWindowText(next, following != pages_.end() ? (*following)->GetNextButtonText()
                                                  : LoadText(IDS_WIZARD_FINISH));

    // A button that was just disabled has lost the focus. While the person is in another program
    // there is none either, and taking it would pull the wizard to the front. It never goes to
    // "Cancel": Enter pressed twice would give up what it has started.
    if (GetActiveWindow() != window() || IsChild(window(), GetFocus()))
        return;
    if (const WindowHandle button = IsWindowEnabled(next) ? next : back; IsWindowEnabled(button))
        SetFocus(button);
}
