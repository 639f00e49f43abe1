#include "albumist/export/wizard.h"

#include "albumist/export/orchestrator.h"
#include "albumist/language/export.h"
#include "albumist/skins/pictures.h"
#include "albumist/toolkit/choose_folder.h"
#include "albumist/toolkit/image_loading_static.h"
#include "albumist/toolkit/wizard.h"
#include "platform/base/path.h"
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/progress_bar.h"
#include "platform/dialogs/message_box.h"

namespace {

using namespace platform;

class EW_WizardPage : public UT_WizardPage {
public:
    EW_WizardPage(unsigned dialog, EW_Orchestrator& job) : UT_WizardPage(dialog), job_(job) {}
    virtual void Refresh() = 0;
    virtual bool StartsExport() const { return false; }

protected:
    void ShowPicture(int id) {
        if (id == shown_)
            return;
        if (!shown_) {
            const WindowHandle placeholder = GetDlgItem(window(), IDC_EXPORT_PICTURE);
            place_ = GetPlaceInParent(placeholder);
            platform::DestroyWindow(placeholder);
            picture_.Create(place_, *this);
            platform::ShowWindow(picture_, SW_SHOW);
        }
        shown_ = id;
        picture_.Attach(static_cast<unsigned>(id), UT_FitMode::inside, place_.size());
    }
    void ShowText(unsigned control, const std::string& text) {
        if (GetDlgItemText(window(), control) != text)
            SetDlgItemText(window(), control, text);
    }

    EW_Orchestrator& job_;

private:
    UT_JpegStatic picture_;
    Rect place_;
    int shown_ = 0;
};

class EW_Choose : public EW_WizardPage {
    using EW_WizardPage::EW_WizardPage;
    static constexpr unsigned buttons[] = {IDC_EXPORT_WEB_ALBUM, IDC_EXPORT_WEB_PAGES,
                                           IDC_EXPORT_PICTURES};
    static constexpr unsigned texts[] = {IDS_EXPORT_ABOUT_WEB_ALBUM, IDS_EXPORT_ABOUT_WEB_PAGES,
                                         IDS_EXPORT_ABOUT_PICTURES};

    void Refresh() override {
        const size_t kind = job_.exporter_index;
        for (const unsigned button : buttons)
            SendDlgItemMessage(window(), button, BM_SETCHECK, button == buttons[kind], 0);
        ShowText(IDC_EXPORT_DESCRIPTION, EW_Text(texts[kind]));
        ShowPicture(IDB_EXPORT_WEB_ALBUM + static_cast<int>(kind));
    }
    template <size_t kind>
    void OnKind() {
        job_.exporter_index = kind;
        Refresh();
    }
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            platform::OnCommand<&EW_Choose::OnKind<0>>(buttons[0]),
            platform::OnCommand<&EW_Choose::OnKind<1>>(buttons[1]),
            platform::OnCommand<&EW_Choose::OnKind<2>>(buttons[2])};
        static const MessageMap map = {entries, &UT_WizardPage::GetMessageMap()};
        return map;
    }
};

class EW_Path : public EW_WizardPage {
    using EW_WizardPage::EW_WizardPage;
    void Refresh() override {
        ShowText(IDC_EXPORT_FOLDER, DisplayPath(job_.folder));
        ShowPicture(IDB_EXPORT_FOLDER);
    }
    void TakeFolder() { job_.folder = ProgramPath(GetDlgItemText(window(), IDC_EXPORT_FOLDER)); }
    bool CanGoNext() override { return true; }
    bool CanLeave() override {
        constexpr unsigned complaints[] = {0, IDS_EXPORT_BAD_FOLDER, IDS_EXPORT_IS_FILE,
                                           IDS_EXPORT_BAD_NAME, IDS_EXPORT_NO_FOLDER};
        TakeFolder();
        if (const auto state = EW_Orchestrator::ValidateFolder(job_.folder)) {
            EW_Warn(EW_Text(complaints[state]));
            return false;
        }
        job_.overwrite_confirmed = false;
        return job_.ConfirmOverwrite();
    }
    void OnBrowse() {
        TakeFolder();
        if (AB_ChooseFolder(job_.folder, EW_Text(IDS_EXPORT_CHOOSE_FOLDER), *wizard()).DoModal() ==
            IDOK)
            Refresh();
    }
    const MessageMap& GetMessageMap() const override {
        static constexpr MessageEntry entries[] = {
            platform::OnCommand<&EW_Path::OnBrowse>(IDC_EXPORT_BROWSE)};
        static const MessageMap map = {entries, &UT_WizardPage::GetMessageMap()};
        return map;
    }
};

class EW_Resolution : public EW_WizardPage {
    using EW_WizardPage::EW_WizardPage;
    void Refresh() override {
        SendDlgItemMessage(window(), IDC_EXPORT_QUALITY, CB_RESETCONTENT, 0, 0);
        for (const unsigned text : {IDS_EXPORT_LOW, IDS_EXPORT_MEDIUM, IDS_EXPORT_HIGH})
            SendDlgItemMessage(window(), IDC_EXPORT_QUALITY, CB_ADDSTRING, 0,
                               AsLParam(EW_Text(text).c_str()));
        SendDlgItemMessage(window(), IDC_EXPORT_QUALITY, CB_SETCURSEL,
                           static_cast<WParam>(job_.level), 0);
        ShowPicture(IDB_EXPORT_QUALITY);
    }
    bool CanGoNext() override { return true; }
    bool CanLeave() override {
        job_.level =
            static_cast<int>(SendDlgItemMessage(window(), IDC_EXPORT_QUALITY, CB_GETCURSEL, 0, 0));
        return job_.ConfirmOverwrite();
    }
};

class EW_Progress : public EW_WizardPage {
    using EW_WizardPage::EW_WizardPage;
    void Refresh() override {
        SendDlgItemMessage(window(), IDC_EXPORT_BAR, PBM_SETPOS, static_cast<WParam>(job_.percent),
                           0);
        size_t line = 0;
        for (const unsigned control :
             {IDC_EXPORT_FIRST_LINE, IDC_EXPORT_SECOND_LINE, IDC_EXPORT_THIRD_LINE})
            ShowText(control, line < job_.info_lines.size() ? job_.info_lines[line++] : " ");
        ShowText(IDC_EXPORT_STATUS, job_.status_text);
        ShowPicture(IDB_EXPORT_WEB_ALBUM_PROGRESS + static_cast<int>(job_.exporter_index));
    }
    bool StartsExport() const override { return true; }
    bool CanLeave() override { return !job_.IsStarted(); }
    bool CanGoBack() override { return !job_.IsStarted(); }
    bool CanCancel() override { return job_.IsStarted(); }
    std::string GetNextButtonText() override { return EW_Text(IDS_EXPORT_START); }
};

class EW_Wizard : public UT_WizardDialog {
public:
    explicit EW_Wizard(EW_Orchestrator& job) : UT_WizardDialog(IDD_EXPORT_WIZARD), job_(job) {
        AddPage(std::make_unique<EW_Choose>(IDD_EXPORT_KIND, job));
        AddPage(std::make_unique<EW_Path>(IDD_EXPORT_FOLDER, job));
        AddPage(std::make_unique<EW_Resolution>(IDD_EXPORT_QUALITY, job));
        AddPage(std::make_unique<EW_Progress>(IDD_EXPORT_PROGRESS, job));
        job.refresh = [this] {
            static_cast<EW_WizardPage&>(*pages_.back()).Refresh();
            RefreshButtons();
        };
    }

private:
    bool OnInitDialog() override {
        platform::SetWindowText(window(), EW_Text(IDS_EXPORT_TITLE));
        return UT_WizardDialog::OnInitDialog();
    }
    bool CanEnterPage(UT_WizardPage& page) override {
        if (static_cast<EW_WizardPage&>(page).StartsExport())
            job_.StartExport();
        return CanReturnToPage(page);
    }
    bool CanReturnToPage(UT_WizardPage& page) override {
        static_cast<EW_WizardPage&>(page).Refresh();
        return true;
    }
    void OnCancel() override {
        if (job_.IsStarted())
            job_.Cancel();
        else
            EndDialog(IDCANCEL);
    }

    EW_Orchestrator& job_;
};

} // namespace

void EW_RunWizard(AB_AlbumDoc& document) {
    EW_Orchestrator job(document);
    EW_Wizard(job).DoModal();
}
