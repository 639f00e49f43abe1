#include "albumist/export/wizard/pages.h"

#include <algorithm>

#include "albumist/export/qualities.h"
#include "albumist/export/texts.h"
#include "albumist/language/export.h"
#include "albumist/skins/pictures.h"
#include "albumist/toolkit/files/typed_names.h"
#include "albumist/toolkit/plain/choose_folder.h"
#include "platform/base/path.h"
#include "platform/controls/calls.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

struct KindOfExport {
    unsigned button;
    unsigned description;
    int picture;
    int progress_picture;
};
constexpr KindOfExport kinds_of_export[] = {
    {IDC_EXPORT_WEB_ALBUM, IDS_EXPORT_ABOUT_WEB_ALBUM, IDB_EXPORT_WEB_ALBUM,
     IDB_EXPORT_WEB_ALBUM_PROGRESS},
    {IDC_EXPORT_WEB_PAGES, IDS_EXPORT_ABOUT_WEB_PAGES, IDB_EXPORT_WEB_PAGES,
     IDB_EXPORT_WEB_PAGES_PROGRESS},
    {IDC_EXPORT_PICTURES, IDS_EXPORT_ABOUT_PICTURES, IDB_EXPORT_PICTURES,
     IDB_EXPORT_PICTURES_PROGRESS},
};
static_assert(std::size(kinds_of_export) == EW_Orchestrator::kind_count);

unsigned ComplaintAbout(EW_FolderState state) {
    switch (state) {
    case EW_FolderState::unwritable:
        return IDS_EXPORT_BAD_FOLDER;
    case EW_FolderState::is_file:
        return IDS_EXPORT_IS_FILE;
    case EW_FolderState::bad_name:
        return IDS_EXPORT_BAD_NAME;
    case EW_FolderState::unnamed:
        return IDS_EXPORT_NO_FOLDER;
    default:
        return IDS_EXPORT_CANNOT_START;
    }
}

} // namespace

// ---- The kind

EW_Choose::EW_Choose(EW_Orchestrator& job)
    : EW_WizardPage(IDD_EXPORT_KIND, IDC_EXPORT_HEADING, job) {}

void EW_Choose::OnKind(uint32_t button) {
    const auto* kind = std::ranges::find(kinds_of_export, button, &KindOfExport::button);
    job_.SetExporterIndex(static_cast<EW_Orchestrator::Kind>(kind - kinds_of_export));
    ShowKind();
}

const MessageMap& EW_Choose::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        platform::OnCommand<&EW_Choose::OnKind>(IDC_EXPORT_WEB_ALBUM),
        platform::OnCommand<&EW_Choose::OnKind>(IDC_EXPORT_WEB_PAGES),
        platform::OnCommand<&EW_Choose::OnKind>(IDC_EXPORT_PICTURES),
    };
    static const MessageMap map = {entries, &EW_WizardPage::GetMessageMap()};
    return map;
}

void EW_Choose::Refresh() {
    ShowKind();
    GiveFocusTo(kinds_of_export[job_.GetExporterIndex()].button);
}

void EW_Choose::ShowKind() {
    const KindOfExport& chosen = kinds_of_export[job_.GetExporterIndex()];
    for (const KindOfExport& kind : kinds_of_export)
        SetButtonCheck(Item(kind.button), &kind == &chosen);
    ShowText(IDC_EXPORT_DESCRIPTION, platform::LoadText(chosen.description));
    ShowPicture(chosen.picture);
}

// ---- The folder

EW_Path::EW_Path(EW_Orchestrator& job)
    : EW_WizardPage(IDD_EXPORT_FOLDER, IDC_EXPORT_HEADING, job) {}

const MessageMap& EW_Path::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnControl<&EW_Path::OnFolderTyped>(EN_CHANGE, IDC_EXPORT_FOLDER),
        platform::OnCommand<&EW_Path::OnBrowse>(IDC_EXPORT_BROWSE),
    };
    static const MessageMap map = {entries, &EW_WizardPage::GetMessageMap()};
    return map;
}

void EW_Path::Refresh() {
    ShowText(IDC_EXPORT_FOLDER, DisplayPath(job_.GetFolder()));
    SelectAllInField(Item(IDC_EXPORT_FOLDER));
    ScrollToCaret(Item(IDC_EXPORT_FOLDER));
    GiveFocusTo(IDC_EXPORT_FOLDER);
    ShowPicture(IDB_EXPORT_FOLDER);
}

void EW_Path::OnFolderTyped() {
    job_.SetFolder(FD_TypedPath(GetDlgItemText(window(), IDC_EXPORT_FOLDER)));
}

void EW_Path::OnBrowse() {
    std::string folder = job_.GetNearestExistingFolder();
    if (folder.empty())
        job_.GetSavedExportFolder(folder);
    if (AB_ChooseFolder(folder, platform::LoadText(IDS_EXPORT_CHOOSE_FOLDER), *wizard())
            .DoModal() == IDOK) {
        job_.SetFolder(folder);
        Refresh();
    }
}

bool EW_Path::CanLeave() {
    const auto [state, holds_export, example] = job_.ValidateCurrentFolder();
    if (state != EW_FolderState::usable) {
        if (state != EW_FolderState::unanswered)
            EW_Warn(platform::LoadText(ComplaintAbout(state)));
        GiveFocusTo(IDC_EXPORT_FOLDER);
        return false;
    }
    if (holds_export) {
        if (!EW_Confirm(EW_Text(IDS_EXPORT_REPLACE, platform::DisplayPath(example))))
            return false;
        job_.ConfirmOverwrite();
    }
    return true;
}

// ---- The quality

EW_Resolution::EW_Resolution(EW_Orchestrator& job)
    : EW_WizardPage(IDD_EXPORT_QUALITY, IDC_EXPORT_HEADING, job) {}

const MessageMap& EW_Resolution::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnControl<&EW_Resolution::OnLevelChosen>(CBN_SELCHANGE, IDC_EXPORT_QUALITY),
    };
    static const MessageMap map = {entries, &EW_WizardPage::GetMessageMap()};
    return map;
}

bool EW_Resolution::OnInitDialog() {
    for (const EW_Quality& quality : EW_qualities)
        AddComboText(Item(IDC_EXPORT_QUALITY), platform::LoadText(quality.choice));
    return EW_WizardPage::OnInitDialog();
}

void EW_Resolution::Refresh() {
    SetComboChoice(Item(IDC_EXPORT_QUALITY), job_.GetLevel());
    GiveFocusTo(IDC_EXPORT_QUALITY);
    ShowPicture(IDB_EXPORT_QUALITY);
}

void EW_Resolution::OnLevelChosen() {
    job_.SetLevel(GetComboChoice(Item(IDC_EXPORT_QUALITY)));
}

// Who comes back from a finished export would replace that one.
bool EW_Resolution::CanLeave() {
    if (job_.IsOverwriteConfirmed())
        return true;
    const auto [state, holds_export, example] = job_.ValidateCurrentFolder();
    return state != EW_FolderState::unanswered &&
           (!holds_export ||
            EW_Confirm(EW_Text(IDS_EXPORT_REPLACE, platform::DisplayPath(example))));
}

// ---- The progress

EW_Progress::EW_Progress(EW_Orchestrator& job)
    : EW_WizardPage(IDD_EXPORT_PROGRESS, IDC_EXPORT_FIRST_LINE, job) {}

std::string EW_Progress::GetNextButtonText() {
    return platform::LoadText(IDS_EXPORT_START);
}

void EW_Progress::Refresh() {
    std::vector<std::string> lines = job_.GetInfoLines();
    lines.resize(3, " ");
    ShowText(IDC_EXPORT_FIRST_LINE, lines[0]);
    ShowFolder(lines[1]);
    ShowText(IDC_EXPORT_THIRD_LINE, lines[2]);

    const bool is_preparing = job_.IsStarted() && job_.GetStatusText().empty();
    ShowText(IDC_EXPORT_STATUS,
             is_preparing ? platform::LoadText(IDS_EXPORT_PREPARING) : job_.GetStatusText());
    SetProgress(Item(IDC_EXPORT_BAR), job_.GetPercent());
    ShowPicture(kinds_of_export[job_.GetExporterIndex()].progress_picture);
}

// The end of a long path says more than its start. An empty field would look like a question.
void EW_Progress::ShowFolder(const std::string& folder) {
    if (GetDlgItemText(window(), IDC_EXPORT_SECOND_LINE) == folder)
        return;
    SetDlgItemText(window(), IDC_EXPORT_SECOND_LINE, folder);
    const WindowHandle field = Item(IDC_EXPORT_SECOND_LINE);
    SelectInField(field, folder.size(), folder.size());
    ScrollToCaret(field);
    platform::ShowWindow(field, folder == " " ? SW_HIDE : SW_SHOWNA);
}
