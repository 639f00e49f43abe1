// All that has to do with the printer. Each option goes the same way: what is stored or was last in
// effect is wished for, the printer's list says what there is, the wish is looked up in it, and the
// result is applied to the printer object. So its device mode always is what the album says.
//
// Stored values come from the album while it is opened. What the album does not say comes from the
// preferences at the program's start, and later from the printer as the last album left it.
//
// Only a person gives an album another printer. One that goes away stays the album's, and is shown
// as it was last read. When it is away already as the album comes, another stands in; what was
// stored for it is then stored again, until a person chooses another printer or paper.
//
// `print_computer.cpp` chooses the printer and stores the settings; `print_paper.cpp`,
// `print_options.cpp` and `print_duplex.cpp` have the rest, and `print_properties.cpp` takes over
// what a person changes in the driver's own dialog.
#pragma once

#include "albumist/settings/computer.h"
#include "albumist/settings/printer/special_printer.h"

class ASG_PrintComputer : public ASG_Computer {
public:
    using ASG_Computer::ASG_Computer;

    void SetPrinterIndex(int index);
    void SetCartridgeChoice(int index);
    void SetMediaTypeChoice(int index);
    void SetPaperSourceIndex(int index);
    void SetPhysSizeIndex(int index);
    void RestorePaperSize();
    void SetPageOrientation(PP_Orientation orientation);
    void SetQuality(int level);
    void SetCopies(int copies);
    bool SetBorderlessRequested(bool requested); // Whether that is news.
    void SetOverprint(PP_Overprint level) { Store(Overprint, overprint_, level); }
    void SetDuplex(bool requested) { Store(PrintDuplexPref, duplex_.requested, requested); }
    void SetDuplexUnit(bool requested) { Store(PrintDuplexUnitPref, unit_.requested, requested); }
    void SetDriverOption(int value) { Store(DriverOptionChoice, option_.choice, value); }

    void ResetPrinter();  // Closes it, so that another is chosen.
    void GiveUpPrinter(); // The same, and this one is not chosen again by itself.
    void ForgetFailures();
    bool HasStandIn() const { return !stand_in_.own->is_null(); }
    bool IsOwnPrinterBack() const; // For which another stands in.

    void ApplyAll();
    bool CommitPrintSettings();
    void AfterPropertiesDialog(platform::WindowHandle owner);

    PP_PaperList PapersOfAlbum() const; // The one in effect, and perhaps that of its own printer.
    std::string CompareAlbumPaper(const PP_PaperList& before) const;

private:
    friend class ASG_Orchestrator;

    // A cartridge, a media type or a tray.
    struct Option {
        bool Offer(PP_Choices choices); // Whether they are others than before.
        int IndexOfWanted() const;
        int TakeChosen(int otherwise);

        PP_Choices list;
        ASG_Names names;
        int wanted = 0; // Outlives printers that have no such choice.
        int index = 0;
        int id = 0;
    };

    // What the printer object says of all that its dialog can change.
    struct Properties;

    // ---- The printer
    void ComputeAlbumPrinterSettings();
    void ComputePrinterList();
    void ComputePrinterListInEffect();
    void ComputePrinterName();
    void ComputePrinterOpened();
    void ComputeSpecialPrinter();
    void ComputeAlbumTypeOptions() { Hold(AlbumTypeOptions, {SpecialPrinter}); }

    AB_SpecialPrinterPixie& Printer();
    AB_SpecialPrinterPixie& ApplicationPrinter() const { return settings().application_printer(); }
    std::vector<std::string> StoredPrinterNames() const;
    bool KeepsPrinter(const std::string& name) const;
    void NoteStandIn();
    bool WasBegunWithoutDefault() const;
    int FindPrinter();
    void OpenChosenPrinter();

    // Both throw an ASG_PrinterException for what has failed.
    void Require(bool done);
    template <class T>
    T Require(std::optional<T> answer) {
        Require(answer.has_value());
        return std::move(*answer);
    }

    ASG_Record StoredInAlbum() const; // For its own printer, also while another stands in.
    // The stored values that count in this load mode; empty records where they do not.
    ASG_Record OpenedAlbum() const;
    ASG_Record StartPreferences() const;
    int StoredOption(std::string_view album_key, std::string_view preference, int none,
                     int (AB_ExtDDIPixie::*ask_printer)() const) const;

    void CheckStandIn();
    ASG_Record MakePrinterSettings() const;
    void StorePreferences();

    // ---- Paper and page
    void ComputeBorderlessSizes();
    void ComputeNormalSizes();
    void ComputePhysSizeList();
    void ComputeStoredPaper();
    void ComputePrinterDefaultPaper();
    void ComputePhysSizeIndex();
    void ComputePhysPaperSize();
    void ComputePaperSizeApplied();
    void ComputeMinPaperExtent();
    void ComputeMaxPaperExtent();
    void ComputePageOrientationPref();
    void ComputeOrientation();
    void ComputeOrientationDerived();
    void ComputeOrientationApplied();
    void ComputePrinterPageSize();
    void ComputePageSize();
    void ComputePrinterMargins();
    void ComputeLayoutGroups();

    std::optional<ASG_Size> BorderlessPaper() const;
    ASG_Margins NormalMargins();
    PP_PhysPaperSize WithRules(PP_PhysPaperSize paper) const;
    bool Takes(const PP_PhysPaperSize& paper) const;
    std::optional<PP_PhysPaperSize> PerforatedSheet(const ASG_FixedLayout& layout);
    std::optional<PP_PhysPaperSize> SpecialSheet(const ASG_FixedLayout& layout) const;

    // ---- Cartridge, media type, tray, quality, copies
    void ComputeCartridgeList();
    void ComputePrintCartridge();
    void ComputeCartridgeChoice();
    void ComputeCartridgeId();
    void ComputeCartridgeApplied();
    void ComputeBorderlessMediaList();
    void ComputeNormalMediaList();
    void ComputeMediaTypeList();
    void ComputePrintMedia();
    void ComputeMediaTypeChoice();
    void ComputeMediaId();
    void ComputeMediaApplied();
    void ComputePaperSourceSupported();
    void ComputePaperSourceList();
    void ComputePaperSourcePref();
    void ComputePaperSourceIndex();
    void ComputePaperSourceId();
    void ComputePaperSourceApplied();
    void ComputePrintQualityPref();
    void ComputeQuality() { Hold(Quality, {PrintQualityPref}); }
    void ComputeQualityApplied();
    void ComputeCopies();
    void ComputeCopiesApplied();

    // ---- To the edge
    void ComputeBorderlessCapable();
    void ComputeBorderlessAllowed();
    void ComputeBorderlessRequests();
    void ComputeBorderlessRequested() { Hold(BorderlessRequested, {BorderlessRequests}); }
    void ComputeBorderlessOn();
    void ComputeBorderlessApplied();
    void ComputeOverprintPref();
    void ComputeOverprint();
    void ComputeOverprintApplied();

    // Those that belong to the album's type.
    bool& BorderlessRequest();
    std::string_view BorderlessOffPreference() const;

    // ---- Both sides
    void ComputeDuplexCapable();
    void ComputeDuplexAvailable();
    void ComputePrintDuplexPref();
    void ComputeDuplexOn();
    void ComputeDuplexMode();
    void ComputeDuplexApplied();
    void ComputeDuplexEdgeSupported();
    void ComputeDuplexEdgeApplied();
    void ComputeDuplexUnitSupported();
    void ComputeDuplexUnitPresent();
    void ComputeDuplexUnitUsable();
    void ComputePrintDuplexUnitPref();
    void ComputeDuplexUnitOn();
    void ComputeDuplexUnitApplied();
    void ComputeDriverOptionSupported();
    void ComputeDriverOptionChoice();
    void ComputeDriverOption();
    void ComputeDriverOptionApplied();

    bool IsOneSided() const;
    bool StoredDuplexFlag(std::string_view album_key, std::string_view preference) const;

    // ---- The driver's dialog
    Properties ReadProperties();
    void TakeOver(const Properties& before, const Properties& chosen);

    static constexpr Setting applied_settings[] = {
        PrinterOpened,       CartridgeApplied,   BorderlessApplied, MediaApplied,
        PaperSizeApplied,    OrientationApplied, QualityApplied,    OverprintApplied,
        DriverOptionApplied, DuplexEdgeApplied,  DuplexUnitApplied, DuplexApplied,
        CopiesApplied,       PaperSourceApplied};
    static constexpr std::string_view overprint_words[] = {"none", "small", "medium", "large"};
    static_assert(std::size(overprint_words) == static_cast<size_t>(PP_Overprint::count));

    ici::Root album_settings_;
    ASG_Names printers_; // The last stands for none.
    ASG_Names offered_printers_;
    int printer_index_ = 0;
    // For settings that are asked before any album is loaded: they leave the application's printer
    // alone until they are committed.
    std::optional<AB_SpecialPrinterPixie> own_printer_;
    struct {
        ici::Root own; // What was stored for the album's own printer; null when none stands in.
        std::string printer;
        PP_PhysPaperSize paper;
    } stand_in_;
    std::string unusable_printer_;
    std::string printer_to_report_; // Has failed, and the person does not know yet.
    RC_Ptr<const AB_SpecialPrinterInfo> rules_;
    PP_PaperList rules_papers_; // With this printer's codes.
    std::vector<ASG_LayoutGroup> layout_groups_;

    PP_PaperList borderless_papers_;
    PP_PaperList normal_papers_;
    PP_PaperList papers_;
    ASG_Names paper_names_;
    int paper_index_ = 0;
    PP_PhysPaperSize wanted_paper_; // Outlives fixed layouts, which bring their own.
    PP_PhysPaperSize default_paper_;
    PP_PhysPaperSize paper_;
    ASG_Size smallest_paper_;
    ASG_Size largest_paper_;
    PP_Orientation wanted_orientation_ = PP_Orientation::portrait;
    PP_Orientation orientation_ = PP_Orientation::portrait;
    PP_Orientation derived_orientation_ = PP_Orientation::portrait;
    ASG_Size printer_page_;
    ASG_Size page_;
    ASG_Margins margins_{};

    Option cartridge_;
    Option media_;
    PP_Choices borderless_media_;
    PP_Choices normal_media_;
    Option source_;
    bool has_sources_ = false;
    int quality_ = PP_normal_quality;
    int copies_ = 1;

    struct {
        bool capable = false;
        bool allowed = false;
        bool requested_for_grids = false;
        bool requested_for_others = false;
        bool on = false;
    } borderless_;
    PP_Overprint overprint_ = PP_Overprint::large;

    struct {
        bool capable = false;
        bool available = false;
        bool requested = false;
        bool on = false;
        PP_Duplex mode = PP_Duplex::simplex;
        bool has_edge_option = false;
    } duplex_;
    struct {
        bool supported = false;
        bool present = false;
        bool usable = false;
        bool requested = false;
        bool on = false;
    } unit_;
    struct {
        bool supported = false;
        int choice = 0;
        int value = 0;
    } option_;
};
