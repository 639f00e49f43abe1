// The driver's own dialog. What a person changes there becomes the wish of its setting; then the
// printer is set from the settings again, and the person is told which changes have not lasted.
#include "albumist/language/settings.h"
#include "albumist/settings/print_computer.h"
#include "albumist/settings/printer/texts.h"

struct ASG_PrintComputer::Properties {
    int cartridge;
    bool borderless;
    PP_Overprint overprint;
    int media;
    int source;
    PP_PhysPaperSize paper;
    PP_Orientation orientation;
    int quality;
    bool duplex;
    bool duplex_unit;
    int copies;
};

// All at once: computing any setting in between could write over the rest.
ASG_PrintComputer::Properties ASG_PrintComputer::ReadProperties() {
    AB_SpecialPrinterPixie& printer = Printer();
    return {.cartridge = printer.GetCartridge(),
            .borderless = printer.GetBorderless(),
            .overprint = printer.GetOverprint(),
            .media = printer.GetExtMediaType(),
            .source = printer.GetPaperSource(),
            .paper = printer.ReadPaperFromDevMode().value_or(paper_),
            .orientation = printer.GetOrientation(),
            .quality = printer.AB_ExtDDIPixie::GetQuality(), // Also one that the rules forbid.
            .duplex = printer.GetDuplex() != PP_Duplex::simplex,
            .duplex_unit = printer.GetDuplexUnit(),
            .copies = printer.GetCopies()};
}

void ASG_PrintComputer::TakeOver(const Properties& before, const Properties& chosen) {
    const auto take = [&]<class T>(T Properties::*property, Setting setting, T& wish) {
        if (chosen.*property != before.*property) {
            wish = chosen.*property;
            graph().SetValid(setting);
        }
    };
    take(&Properties::borderless, BorderlessRequested, BorderlessRequest());
    take(&Properties::cartridge, PrintCartridge, cartridge_.wanted);
    take(&Properties::overprint, OverprintPref, overprint_);
    take(&Properties::media, PrintMedia, media_.wanted);
    take(&Properties::source, PaperSourcePref, source_.wanted);
    take(&Properties::paper, StoredPaper, wanted_paper_);
    take(&Properties::orientation, PageOrientationPref, wanted_orientation_);
    take(&Properties::quality, PrintQualityPref, quality_);
    take(&Properties::duplex, PrintDuplexPref, duplex_.requested);
    take(&Properties::duplex_unit, PrintDuplexUnitPref, unit_.requested);
    take(&Properties::copies, Copies, copies_);
    quality_ = Printer().NearestQuality(quality_);
    for (Setting setting : applied_settings)
        graph().MarkChangedIfPending(setting);
}

void ASG_PrintComputer::AfterPropertiesDialog(platform::WindowHandle owner) {
    ApplyAll();
    const Properties before = ReadProperties();
    const std::string printer = Printer().GetPrinterName();
    Printer().ShowPropertiesDialog(owner);
    if (Printer().GetPrinterName() != printer) // It has gone meanwhile.
        return;
    const Properties chosen = ReadProperties();
    TakeOver(before, chosen);
    ApplyAll();
    Require(!Printer().HasOption62() || Printer().SetOption62(0));

    const Properties kept = ReadProperties();
    const std::pair<bool, unsigned> losses[] = {
        {kept.cartridge != chosen.cartridge, IDS_CARTRIDGE_NOT_KEPT},
        {kept.borderless != chosen.borderless, IDS_BORDERLESS_NOT_KEPT},
        {kept.borderless && kept.overprint != chosen.overprint, IDS_OVERPRINT_NOT_KEPT},
        {kept.media != chosen.media, IDS_MEDIA_NOT_KEPT},
        {kept.source != chosen.source, IDS_TRAY_NOT_KEPT},
        {PP_DifferInSize(kept.paper, chosen.paper), IDS_PAPER_NOT_KEPT},
        {kept.orientation != chosen.orientation, IDS_ORIENTATION_NOT_KEPT},
        {kept.quality != chosen.quality, IDS_QUALITY_NOT_KEPT},
        {kept.duplex != chosen.duplex, IDS_DUPLEX_NOT_KEPT},
        {kept.copies != chosen.copies, IDS_COPIES_NOT_KEPT},
    };
    std::vector<std::string> lines;
    for (const auto& [lost, text] : losses) {
        if (lost)
            lines.push_back(ASG_Text(text));
    }
    ASG_ReportAdjustments(lines);
}
