#include "albumist/settings/print_computer.h"

#include "albumist/foundation/preferences.h"
#include "albumist/language/settings.h"
#include "albumist/settings/album.h"
#include "albumist/settings/exceptions.h"
#include "albumist/settings/printer/texts.h"

namespace {

// Their keys in an album, and in the preferences that a new album begins with. Those for printing
// to the edge depend on the kind of album, which is known later.
struct OwnSetting {
    std::string_view album_key;
    std::string_view preference;
};
constexpr OwnSetting own_settings[] = {{"printer_name", "printer_name"},
                                       {"paper_id", "paper_id"},
                                       {"paper_length", "paper_length"},
                                       {"paper_width", "paper_width"},
                                       {"extddi_cartridge", "print_cartridge"},
                                       {"extddi_media", "print_media"},
                                       {"paper_source", "paper_source"},
                                       {"e2e", ""},
                                       {"e2e_overprint", ""}};

PP_PhysPaperSize SizeOfPaper(const ASG_Record& stored) {
    const ASG_Size size = stored.Size("paper_length", "paper_width").value_or(ASG_Size());
    return {.width = size.width, .length = size.height};
}

} // namespace

AB_SpecialPrinterPixie& ASG_PrintComputer::Printer() {
    return own_printer_ ? *own_printer_ : ApplicationPrinter();
}

void ASG_PrintComputer::Require(bool done) {
    if (!done)
        ASG_RaisePrinterException(Printer().GetPrinterName());
}

// ---- Where stored values come from

void ASG_PrintComputer::ComputeAlbumPrinterSettings() {
    Compute(AlbumPrinterSettings, {}, [&] { album_settings_ = album().GetPrinterSettings(); });
}

ASG_Record ASG_PrintComputer::StoredInAlbum() const {
    const ASG_Record stored(album_settings_);
    const ASG_Record own = stored.Record(own_settings_key);
    return own ? own : stored;
}

ASG_Record ASG_PrintComputer::OpenedAlbum() const {
    return IsOpeningAlbum() ? StoredInAlbum() : ASG_Record();
}

ASG_Record ASG_PrintComputer::StartPreferences() const {
    return IsStartingUp() ? Preferences() : ASG_Record();
}

int ASG_PrintComputer::StoredOption(std::string_view album_key, std::string_view preference,
                                    int none, int (AB_ExtDDIPixie::*ask_printer)() const) const {
    if (const std::optional<int> id = OpenedAlbum().Int(album_key))
        return *id;
    if (IsStartingUp())
        return Preferences().Int(preference).value_or(none);
    return (ApplicationPrinter().*ask_printer)();
}

// ---- Which printer

std::vector<std::string> ASG_PrintComputer::StoredPrinterNames() const {
    return {OpenedAlbum().Text("printer_name").value_or(""),
            StartPreferences().Text("printer_name").value_or("")};
}

void ASG_PrintComputer::ComputePrinterList() {
    Compute(PrinterList, {AlbumPrinterSettings}, printers_, [&] {
        // A print service that is slow to answer must not cost an album its printer.
        for (const std::string& name : StoredPrinterNames()) {
            if (!name.empty() && platform::WaitForPrinter(name))
                break;
        }
        ASG_Names printers = ApplicationPrinter().GetPrinterList();
        const std::string current = Printer().GetPrinterName();
        if (KeepsPrinter(current) && !IndexOf(printers, current))
            printers.push_back(current);
        printers.push_back(ASG_Text(IDS_NO_PRINTER));
        return printers;
    });
}

void ASG_PrintComputer::ComputePrinterListInEffect() {
    Compute(PrinterListInEffect, {PrinterList, PrinterOpened}, offered_printers_, [&] {
        return ASG_Names(printers_.begin(), printers_.end() - (Printer().HasNoPrinter() ? 0 : 1));
    });
}

// Also when it is away.
bool ASG_PrintComputer::KeepsPrinter(const std::string& name) const {
    if (name.empty() || IsNewAlbum())
        return false;
    return !IsOpeningAlbum() || OpenedAlbum().Text("printer_name") == name;
}

int ASG_PrintComputer::FindPrinter() {
    std::vector<std::string> candidates = StoredPrinterNames();
    if (graph().WasComputed(PrinterOpened))
        candidates.insert(candidates.begin(), Printer().GetPrinterName());
    if (!IsStartingUp() && !WasBegunWithoutDefault())
        candidates.push_back(ApplicationPrinter().GetPrinterName());
    candidates.push_back(AB_PrinterPixie::GetDefaultPrinterName());
    candidates.insert(candidates.end(), printers_.begin(), printers_.end());

    for (const std::string& name : candidates) {
        const std::optional<int> index = IndexOf(printers_, name);
        if (index && name != unusable_printer_)
            return *index;
    }
    return 0;
}

void ASG_PrintComputer::ComputePrinterName() {
    Compute(PrinterName, {PrinterList, AlbumPrinterSettings}, printer_index_, [&] {
        if (IsNewAlbum() || IsOpeningAlbum())
            NoteStandIn();
        return FindPrinter();
    });
}

// ---- When the album's own printer is away

// An album without a printer of its own is for the person's default one, which nobody knows until
// the print service answers.
void ASG_PrintComputer::NoteStandIn() {
    stand_in_ = {};
    const ASG_Record stored = IsOpeningAlbum() ? OpenedAlbum() : Preferences();
    const std::string own_printer = stored.Text("printer_name").value_or("");
    const bool is_for_default = own_printer.empty() && platform::IsDefaultPrinterKnown();
    // The answer may also have come after the list.
    if (IndexOf(printers_, is_for_default ? AB_PrinterPixie::GetDefaultPrinterName() : own_printer))
        return;
    ASG_Record own = ASG_Record::Make();
    for (const auto& [album_key, preference] : own_settings)
        own.Set(album_key, stored[IsOpeningAlbum() ? album_key : preference]);
    own.Set("printer_name", own_printer);
    stand_in_.own = ICI_Hold(own.ToScript());
}

// Then the printer that it has had so far was nobody's choice.
bool ASG_PrintComputer::WasBegunWithoutDefault() const {
    const ASG_Record own = ASG_Record(album_settings_).Record(own_settings_key);
    return IsOpeningAlbum() && own && own.Text("printer_name") == "";
}

// Whoever changes printer or paper means the album to be for these from now on.
void ASG_PrintComputer::CheckStandIn() {
    const std::string printer = ApplicationPrinter().GetPrinterName();
    if (settings().load_mode() != ASG_LoadMode::Interactive) {
        stand_in_.printer = printer;
        stand_in_.paper = paper_;
        if (ASG_Record own = stand_in_.own; own && IsNewAlbum()) {
            own.SetIf("e2e", !Preferences().IsSet(BorderlessOffPreference()));
            own.Set("e2e_overprint",
                    overprint_words[settings().preferences().GetEdgeToEdgeOverprint()]);
        }
    } else if (stand_in_.printer != printer || stand_in_.paper != paper_) {
        stand_in_.own.reset();
    }
}

bool ASG_PrintComputer::IsOwnPrinterBack() const {
    const std::optional<std::string> own = ASG_Record(stand_in_.own).Text("printer_name");
    return own && (own->empty() ? platform::IsDefaultPrinterKnown()
                                : AB_PrinterPixie::CanOpenPrinter(*own));
}

// ---- Opening it

void ASG_PrintComputer::SetPrinterIndex(int index) {
    Choose(PrinterName, printer_index_, index, printers_, PrinterName);
}

void ASG_PrintComputer::OpenChosenPrinter() {
    const auto open = [&](const std::string& name) { return Printer().SelectPrinter(name, true); };
    const std::string chosen = printers_[printer_index_];
    if (open(chosen))
        return;
    if (!Printer().WasRefused())
        printer_to_report_ = chosen;
    if (Printer().GetPrinterName().empty()) {
        // With none to go back to, an album that is being loaded takes the next in line.
        unusable_printer_ = chosen;
        if (graph().WasComputed(PrinterOpened) || !open(printers_[FindPrinter()]))
            open("");
    }
    // The choice must never name one printer while another prints.
    const std::optional<int> index = IndexOf(printers_, Printer().GetPrinterName());
    if (!index)
        open("");
    printer_index_ = index.value_or(printers_.size() - 1);
}

void ASG_PrintComputer::ComputePrinterOpened() {
    // What is taken from the printer as it stands is read before it is another one.
    const Settings prerequisites = {PrinterList,        PrinterName, PrintCartridge, PrintMedia,
                                    BorderlessRequests, Quality,     StoredPaper,    OverprintPref};
    Compute(PrinterOpened, prerequisites, [&] {
        if (!graph().WasComputed(PrinterOpened)) {
            own_printer_.reset();
            if (settings().load_mode() == ASG_LoadMode::Interactive)
                own_printer_.emplace(ApplicationPrinter());
        }
        const auto identity = [&] {
            return std::tuple(Printer().GetPrinterName(), Printer().GetDriverName(),
                              Printer().HasNoPrinter());
        };
        const auto before = identity();
        OpenChosenPrinter();
        Store(Quality, quality_, Printer().NearestQuality(quality_));
        if (identity() == before)
            return false;
        graph().MarkChangedIfPending(CopiesApplied); // This printer may make fewer.
        return true;
    });
}

void ASG_PrintComputer::ResetPrinter() {
    Printer().SelectPrinter("", true);
    for (Setting setting : {PrinterOpened, PrinterName})
        graph().MarkChangedIfPending(setting);
}

void ASG_PrintComputer::GiveUpPrinter() {
    unusable_printer_ = printer_to_report_ = Printer().GetPrinterName();
    ResetPrinter();
}

void ASG_PrintComputer::ForgetFailures() {
    unusable_printer_.clear();
}

void ASG_PrintComputer::ComputeSpecialPrinter() {
    Compute(SpecialPrinter, {PrinterOpened, NormalSizes}, rules_, [&] {
        const RC_Ptr<const AB_SpecialPrinterInfo> rules = Printer().FindRules();
        rules_papers_ = rules ? rules->papers : PP_PaperList();
        for (PP_PhysPaperSize& paper : rules_papers_) {
            const auto same_size = [&](const PP_PhysPaperSize& offered) {
                return IsNearlyEqual(offered.Size(), paper.Size());
            };
            if (const std::optional<int> index = IndexOf(normal_papers_, true, same_size))
                paper.code = normal_papers_[*index].code;
        }
        return rules;
    });
}

// ---- Storing

void ASG_PrintComputer::ApplyAll() {
    if (settings().GetAlbumType() == ASG_AlbumType::photo_size)
        Ensure({PhotoSize}); // It decides about printing to the edge.
    const auto is_valid = [&](Setting setting) { return graph().IsValid(setting); };
    while (!std::ranges::all_of(applied_settings, is_valid)) {
        for (Setting setting : applied_settings)
            Ensure({setting});
    }
}

ASG_Record ASG_PrintComputer::MakePrinterSettings() const {
    PP_Breakoffs breakoffs = rules_ ? paper_.breakoffs : PP_Breakoffs();
    if (rules_ && rules_->orientation.value_or(orientation_) != orientation_)
        breakoffs = {breakoffs.top, breakoffs.left, breakoffs.bottom, breakoffs.right};

    ASG_Record stored = ASG_Record::Make();
    stored.Set("printer_name", ApplicationPrinter().GetPrinterName());
    stored.Set("paper_id", paper_.code);
    stored.Set("paper_width", paper_.width);
    stored.Set("paper_length", paper_.length);
    stored.Set("paper_dimension_type", paper_.dimension_type);
    stored.Set("perforation_breakoffs", FourSidesToScript(breakoffs));
    stored.Set("orientation", orientation_ == PP_Orientation::portrait ? "portrait" : "landscape");
    stored.Set("page_width", page_.width);
    stored.Set("page_height", page_.height);
    stored.SetIf("duplex", duplex_.on);
    stored.SetIf("duplex_unit", unit_.on);
    stored.SetIf("e2e", borderless_.on);
    if (borderless_.on)
        stored.Set("e2e_overprint", overprint_words[static_cast<int>(overprint_)]);
    if (media_.id != PP_no_media)
        stored.Set("extddi_media", media_.id);
    if (has_sources_)
        stored.Set("paper_source", source_.id);
    if (cartridge_.id != PP_no_cartridge)
        stored.Set("extddi_cartridge", cartridge_.id);
    if (HasStandIn()) {
        ASG_Record own = Scripting().deep_copy(stand_in_.own);
        own.Set("orientation", stored["orientation"]); // That is the album's, and so are the sides.
        own.SetIf("duplex", duplex_.requested);
        own.SetIf("duplex_unit", unit_.requested);
        stored.Set("printer_name", own["printer_name"]);
        stored.Set(own_settings_key, own.ToScript());
    }
    return stored;
}

void ASG_PrintComputer::StorePreferences() {
    ASG_Record preferences = PreferencesForWriting();
    preferences.Set("print_duplex", duplex_.requested);
    preferences.Set("print_duplex_unit", unit_.requested);
    preferences.Set("print_quality", quality_);
    preferences.Set(BorderlessOffPreference(), !BorderlessRequest());
    preferences.Set("page_orientation", orientation_);
    settings().preferences().SetEdgeToEdgeOverprint(static_cast<int>(overprint_));
    if (HasStandIn())
        return; // Nobody has chosen this printer, nor its paper.

    preferences.Set("printer_name", ApplicationPrinter().GetPrinterName());
    if (cartridge_.id != PP_no_cartridge)
        preferences.Set("print_cartridge", cartridge_.id);
    if (media_.id != PP_no_media)
        preferences.Set("print_media", media_.id);
    preferences.Set("paper_source", source_.id);
    preferences.Set("paper_id", paper_.code);
    preferences.Set("paper_length", paper_.length);
    preferences.Set("paper_width", paper_.width);
    preferences.Set("paper_dimension_type", paper_.dimension_type);
    preferences.Set("paper_perf_left", paper_.breakoffs.left);
    preferences.Set("paper_perf_right", paper_.breakoffs.right);
    preferences.Set("paper_perf_top", paper_.breakoffs.top);
    preferences.Set("paper_perf_bottom", paper_.breakoffs.bottom);
}

bool ASG_PrintComputer::CommitPrintSettings() {
    ApplyAll();
    Ensure({PageSize, SpecialPrinter});
    Printer().SetEdgeCorrection(paper_.edge);
    if (own_printer_)
        ApplicationPrinter().AssignFrom(*own_printer_);
    CheckStandIn();
    if (!album().SetPrinterSettings(ICI_Hold(MakePrinterSettings().ToScript())))
        return false;
    StorePreferences();
    album().NotePrinterMedia();
    return true;
}

PP_PaperList ASG_PrintComputer::PapersOfAlbum() const {
    const ici::Root stored = album().GetPrinterSettings();
    PP_PaperList papers = {SizeOfPaper(stored)};
    if (const ASG_Record own = ASG_Record(stored).Record(own_settings_key))
        papers.push_back(SizeOfPaper(own));
    return papers;
}

std::string ASG_PrintComputer::CompareAlbumPaper(const PP_PaperList& before) const {
    const PP_PhysPaperSize now = PapersOfAlbum().front();
    const bool adjusted = std::ranges::all_of(
        before, [&](const PP_PhysPaperSize& paper) { return PP_DifferInSize(now, paper); });
    return adjusted ? ASG_Text(IDS_PAPER_ADJUSTED) : "";
}
