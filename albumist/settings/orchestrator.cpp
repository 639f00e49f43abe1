#include "albumist/settings/orchestrator.h"

#include "albumist/settings/computers.h"
#include "albumist/settings/exceptions.h"
#include "albumist/settings/printer/texts.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/wait_cursor.h"

bool ASG_InitDependencyGraph() {
    const ASG_DepGraph first_graph;
    return ASG_HasAllTexts();
}

void ASG_FreeStaticData() {
    ASG_ForgetDataFiles();
}

// Settings are applied to the printer while they are computed, so it belongs to their state.
struct ASG_Orchestrator::SavedSettings {
    ASG_DepGraph graph;
    ASG_Computers computers;
    AB_SpecialPrinterPixie printer;
};

ASG_Orchestrator::ASG_Orchestrator() = default;
ASG_Orchestrator::~ASG_Orchestrator() = default;

void ASG_Orchestrator::Init(ASG_Album& album, AB_SpecialPrinterPixie& printer,
                            APP_Prefs& preferences) {
    album_ = &album;
    printer_ = &printer;
    preferences_ = &preferences;
    graph_.ResetStates();
    computers_ = std::make_unique<ASG_Computers>(*this);
}

void ASG_Orchestrator::Ensure(ASG_SettingsEnum setting) {
    if (graph_.IsValid(setting))
        return;
    switch (setting) {
#define ASG_SETTING(name, owner, routine, ...)                                                     \
    case ASG_SettingsEnum::name:                                                                   \
        return computers_->owner.routine();
#include "albumist/settings/settings_table.inc"
#undef ASG_SETTING
    case ASG_SettingsEnum::Count:
        break;
    }
}

// ---- When the printer fails

// Looks ever more thoroughly at what the printer offers now. False when the printer still fails.
bool ASG_Orchestrator::Attempt(const std::function<void()>& work) {
    constexpr int tries = 3;
    const auto look_again = [&](int failures, ASG_SettingsEnum first_suspect) {
        if (failures == 1)
            graph_.MarkChangedIfPending(first_suspect);
        else
            graph_.InvalidateAll();
    };
    int printer_failures = 0;
    int type_failures = 0;
    while (printer_failures < tries) {
        try {
            work();
            return true;
        } catch (const ASG_PrinterException&) {
            look_again(++printer_failures, ASG_SettingsEnum::PrinterList);
        } catch (const ASG_AlbumTypeException&) {
            if (++type_failures == tries)
                throw;
            look_again(type_failures, ASG_SettingsEnum::LayoutGroups);
        }
    }
    return false;
}

void ASG_Orchestrator::WithRetries(const std::function<void()>& work) {
    if (Attempt(work))
        return;
    computers_->print.GiveUpPrinter();
    if (!Attempt(work))
        ASG_RaisePrinterExceptionNoText();
}

// A failure is told to the person, unless memory has run out.
bool ASG_Orchestrator::Succeeds(const std::function<void()>& work) {
    try {
        const platform::CWaitCursor wait;
        WithRetries(work);
        return true;
    } catch (const platform::CMemoryException&) {
        throw;
    } catch (const ASG_PrinterException&) {
        computers_->print.printer_to_report_.clear();
        SayNoPrinter();
    } catch (const platform::CException& failure) {
        failure.ReportError(platform::MB_ICONWARNING);
    }
    return false;
}

// Every change from now on fails in the same way, and one message is enough.
void ASG_Orchestrator::SayNoPrinter() {
    if (!std::exchange(said_no_printer_, true))
        ASG_PrinterException().ReportError(platform::MB_ICONWARNING);
}

// Not while settings are computed: windows ask for them behind a message.
void ASG_Orchestrator::TellAboutPrinter() {
    const std::string failed = std::exchange(computers_->print.printer_to_report_, {});
    if (failed.empty())
        return;
    if (computers_->print.Printer().HasNoPrinter())
        SayNoPrinter();
    else
        ASG_PrinterException(failed).ReportError(platform::MB_ICONWARNING);
}

void ASG_Orchestrator::ResetPrinter() {
    Change([&] {
        computers_->print.ResetPrinter();
        graph_.InvalidateAll();
    });
}

void ASG_Orchestrator::OnPrintersChanged() {
    said_no_printer_ = false;
    Change([&] {
        computers_->print.ForgetFailures();
        graph_.MarkChangedIfPending(ASG_SettingsEnum::PrinterList);
        // A printer that is new, or has come back, is better than none.
        graph_.MarkChangedIfPending(ASG_SettingsEnum::PrinterName);
        Ensure(ASG_SettingsEnum::PrinterListInEffect);
        graph_.SetValid(ASG_SettingsEnum::PrinterOpened);
    });
}

void ASG_Orchestrator::ShowPrinterProperties(platform::WindowHandle owner) {
    bool shown = false; // A failure after the dialog is no reason to show it again.
    Change([&] {
        computers_->print.ApplyAll();
        if (!std::exchange(shown, true))
            computers_->print.AfterPropertiesDialog(owner);
    });
}

// ---- Applying and committing

void ASG_Orchestrator::Change(const std::function<void()>& change, bool apply) {
    bool changed = false;
    const bool succeeded = Succeeds([&] {
        if (!changed)
            change();
        changed = true;
        if (apply)
            NotifyControlSets();
    });
    if (succeeded)
        TellAboutPrinter();
    else
        NotifyControlSetsFailed();
}

void ASG_Orchestrator::ApplyChanges() {
    Change([] {});
}

bool ASG_Orchestrator::SaveAllSettings() {
    // What the printer may refuse comes first, so that an album is not left half changed.
    computers_->print.ApplyAll();
    Ensure(ASG_SettingsEnum::Margins);
    if (!computers_->album_mode.CommitSettings())
        return false;
    computers_->photo.CommitSettings();
    return computers_->print.CommitPrintSettings() && computers_->margins.CommitSettings();
}

bool ASG_Orchestrator::CommitSettings() {
    const platform::CWaitCursor wait;
    bool saved = false;
    if (!Succeeds([&] { saved = SaveAllSettings(); }) || !saved)
        return false;
    if (!computers_->print.Printer().HasNoPrinter())
        said_no_printer_ = false;
    album_->UpdateToNewSettings();
    ApplyChanges();
    return true;
}

// ---- Loading

void ASG_Orchestrator::ForgetAll() {
    graph_.ResetStates();
    computers_->print.ForgetFailures();
}

bool ASG_Orchestrator::Reset(bool at_start_up) {
    const platform::ScopedValue loading(load_mode_, at_start_up ? ASG_LoadMode::NewAtStartUp
                                                                : ASG_LoadMode::NewLater);
    ForgetAll();
    return CommitSettings();
}

bool ASG_Orchestrator::ReloadFromAlbum(bool at_start_up) {
    return Reload(at_start_up ? ASG_LoadMode::OpenAtStartUp : ASG_LoadMode::OpenLater);
}

bool ASG_Orchestrator::ReloadAfterPreferences() {
    return Reload(ASG_LoadMode::PreferencesChanged);
}

bool ASG_Orchestrator::Reload(ASG_LoadMode mode) {
    const ASG_AlbumType type = computers_->album_mode.AlbumTypeOfAlbum();
    const ASG_Size photo_size = computers_->photo.PhotoSizeOfAlbum();
    const PP_PaperList papers = computers_->print.PapersOfAlbum();
    std::vector<std::string> adjustments;
    try {
        const platform::ScopedValue loading(load_mode_, mode);
        ForgetAll();
        if (!CommitSettings())
            return false;
        adjustments = {computers_->album_mode.DescribeAdjustments(type),
                       computers_->photo.AdjustmentText(photo_size)};
        if (mode != ASG_LoadMode::PreferencesChanged)
            adjustments.push_back(computers_->print.CompareAlbumPaper(papers));
    } catch (const platform::CMemoryException&) {
        throw;
    } catch (const platform::CException& failure) {
        failure.ReportError(platform::MB_ICONWARNING);
        return false;
    }
    ASG_ReportAdjustments(adjustments);
    return true;
}

// ---- Checkpoints

void ASG_Orchestrator::Checkpoint() {
    checkpoints_.push_back({graph_, *computers_, *printer_});
    SuspendControlSets();
}

void ASG_Orchestrator::DiscardCheckpoint() {
    if (checkpoints_.empty())
        return;
    checkpoints_.pop_back();
    ResumeControlSets();
    ApplyChanges();
}

void ASG_Orchestrator::RestoreCheckpoint() {
    if (checkpoints_.empty())
        return;
    const SavedSettings& saved = checkpoints_.back();
    graph_ = saved.graph;
    *computers_ = saved.computers;
    printer_->AssignFrom(saved.printer);
    DiscardCheckpoint();
}
