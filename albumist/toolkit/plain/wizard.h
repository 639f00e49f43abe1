// A plain dialog that leads through pages with Back, Next and Cancel. Its template has the controls
// IDC_WIZARD_BACK, _NEXT, _CANCEL and _PAGES. All pages are made when it opens, and one is shown.
#pragma once

#include <memory>
#include <vector>

#include "albumist/toolkit/plain/helpful_dialog.h"

class UT_WizardDialog;

class UT_WizardPage : public UT_HelpfulDialog {
public:
    explicit UT_WizardPage(unsigned template_id) : UT_HelpfulDialog(template_id) {}

    bool CreateInWizard(const platform::Rect& place, UT_WizardDialog& wizard);
    UT_WizardDialog* wizard() const { return wizard_; }

    virtual bool CanLeave() { return true; } // Asked when Next is pressed.
    // Which of the buttons are enabled.
    virtual bool CanGoNext() { return CanLeave(); }
    virtual bool CanGoBack() { return true; }
    virtual bool CanCancel() { return true; }
    virtual bool IsIncluded() { return true; }
    virtual std::string GetNextButtonText(); // Of the button that leads to this page.

    // Tab, Enter and Esc are the wizard's.
    bool PreTranslateMessage(platform::Message& message) override {
        return CWnd::PreTranslateMessage(message);
    }

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnSysCommand(uint32_t command, platform::LParam);
    platform::LResult OnHelpKey() { return Default(); } // Goes on to the wizard.

    UT_WizardDialog* wizard_ = nullptr;
};

class UT_WizardDialog : public UT_HelpfulDialog {
public:
    using UT_HelpfulDialog::UT_HelpfulDialog;

    // Before the dialog runs.
    template <class Page>
    Page& AddPage(std::unique_ptr<Page> page) {
        return static_cast<Page&>(*pages_.emplace_back(std::move(page)));
    }
    UT_WizardPage* GetCurrentPage() const; // Null before the first is shown.
    void RefreshButtons() { UpdateButtons(); }
    uint32_t GetHelpContextId() const override; // That of the first page.

protected:
    // Asked for every page on the way, included or not. Who refuses tells the person why.
    virtual bool CanEnterPage(UT_WizardPage& page) = 0;
    virtual bool CanReturnToPage(UT_WizardPage&) { return true; }
    virtual void Finish() { CDialog::OnOK(); }

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnNext();
    void OnBack();

    std::vector<std::unique_ptr<UT_WizardPage>> pages_;

private:
    void UpdateButtons();
    void ShowPage(size_t index, uintptr_t focused_button);
    void OnSysCommand(uint32_t command, platform::LParam point);
    void OnCancelButton() { OnCancel(); }

    std::optional<size_t> current_page_;
};
