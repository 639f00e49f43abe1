// The print computer's cartridge, media type, tray, quality, copies, and printing to the edge.
#include "albumist/foundation/preferences.h"
#include "albumist/settings/print_computer.h"

bool ASG_PrintComputer::Option::Offer(PP_Choices choices) {
    names = NamesOf(choices);
    return Update(list, std::move(choices));
}

int ASG_PrintComputer::Option::IndexOfWanted() const {
    return IndexOf(list, wanted, &PP_Choice::id).value_or(0);
}

int ASG_PrintComputer::Option::TakeChosen(int otherwise) {
    if (list.empty())
        return otherwise;
    wanted = list[index].id;
    return wanted;
}

// ---- Cartridge

void ASG_PrintComputer::ComputeCartridgeList() {
    Compute(CartridgeList, {PrinterOpened},
            [&] { return cartridge_.Offer(Require(Printer().GetCartridgeList())); });
}

void ASG_PrintComputer::ComputePrintCartridge() {
    Compute(PrintCartridge, {AlbumPrinterSettings}, [&] {
        cartridge_.wanted = StoredOption("extddi_cartridge", "print_cartridge", PP_no_cartridge,
                                         &AB_ExtDDIPixie::GetCartridge);
    });
}

void ASG_PrintComputer::ComputeCartridgeChoice() {
    Compute(CartridgeChoice, {CartridgeList, PrintCartridge}, cartridge_.index,
            [&] { return cartridge_.IndexOfWanted(); });
}

void ASG_PrintComputer::SetCartridgeChoice(int index) {
    Choose(CartridgeChoice, cartridge_.index, index, cartridge_.list, CartridgeId);
}

void ASG_PrintComputer::ComputeCartridgeId() {
    Compute(CartridgeId, {CartridgeList, CartridgeChoice}, cartridge_.id,
            [&] { return cartridge_.TakeChosen(PP_no_cartridge); });
}

void ASG_PrintComputer::ComputeCartridgeApplied() {
    Compute(CartridgeApplied, {PrinterOpened, CartridgeId}, [&] {
        Require(Printer().SetCartridge(cartridge_.id));
        return !cartridge_.list.empty();
    });
}

// ---- Media type

void ASG_PrintComputer::ComputeBorderlessMediaList() {
    Compute(BorderlessMediaList, {PrinterOpened, CartridgeApplied, BorderlessCapable},
            borderless_media_, [&] { return Require(Printer().GetBorderlessMediaTypeList()); });
}

void ASG_PrintComputer::ComputeNormalMediaList() {
    Compute(NormalMediaList, {PrinterOpened, CartridgeApplied}, normal_media_,
            [&] { return Require(Printer().GetMediaTypeList()); });
}

void ASG_PrintComputer::ComputeMediaTypeList() {
    const bool borderless = settings().IsBorderlessOn();
    Compute(MediaTypeList, {BorderlessOn, borderless ? BorderlessMediaList : NormalMediaList},
            [&] { return media_.Offer(borderless ? borderless_media_ : normal_media_); });
}

void ASG_PrintComputer::ComputePrintMedia() {
    Compute(PrintMedia, {AlbumPrinterSettings}, [&] {
        media_.wanted = StoredOption("extddi_media", "print_media", PP_no_media,
                                     &AB_ExtDDIPixie::GetExtMediaType);
    });
}

void ASG_PrintComputer::ComputeMediaTypeChoice() {
    Compute(MediaTypeChoice, {MediaTypeList, PrintMedia}, media_.index,
            [&] { return media_.IndexOfWanted(); });
}

void ASG_PrintComputer::SetMediaTypeChoice(int index) {
    Choose(MediaTypeChoice, media_.index, index, media_.list, MediaId);
}

void ASG_PrintComputer::ComputeMediaId() {
    Compute(MediaId, {AlbumMode, FixedLayout, MediaTypeList, MediaTypeChoice}, media_.id, [&] {
        const int chosen = media_.TakeChosen(PP_no_media);
        const int needed = IsFixedLayout() ? LayoutInEffect().media : PP_any_media;
        return needed == PP_any_media ? chosen : needed;
    });
}

void ASG_PrintComputer::ComputeMediaApplied() {
    Compute(MediaApplied, {PrinterOpened, CartridgeApplied, MediaId}, [&] {
        Require(media_.list.empty() || Printer().SetExtMediaType(media_.id));
        return !media_.list.empty();
    });
}

// ---- Tray

void ASG_PrintComputer::ComputePaperSourceSupported() {
    Compute(PaperSourceSupported, {PrinterOpened, MediaApplied}, has_sources_,
            [&] { return Printer().HasPaperSource(); });
}

void ASG_PrintComputer::ComputePaperSourceList() {
    Compute(PaperSourceList, {PrinterOpened, PaperSourceSupported, MediaApplied}, [&] {
        return source_.Offer(has_sources_ ? Require(Printer().GetPaperSourceList()) : PP_Choices());
    });
}

void ASG_PrintComputer::ComputePaperSourcePref() {
    Compute(PaperSourcePref, {AlbumPrinterSettings}, [&] {
        source_.wanted =
            StoredOption("paper_source", "paper_source", 0, &AB_ExtDDIPixie::GetPaperSource);
    });
}

void ASG_PrintComputer::ComputePaperSourceIndex() {
    Compute(PaperSourceIndex, {PaperSourceList, PaperSourcePref}, source_.index,
            [&] { return source_.IndexOfWanted(); });
}

void ASG_PrintComputer::SetPaperSourceIndex(int index) {
    Choose(PaperSourceIndex, source_.index, index, source_.list, PaperSourceId);
}

void ASG_PrintComputer::ComputePaperSourceId() {
    Compute(PaperSourceId, {PaperSourceList, PaperSourceIndex}, source_.id,
            [&] { return source_.TakeChosen(0); });
}

void ASG_PrintComputer::ComputePaperSourceApplied() {
    Compute(PaperSourceApplied, {PaperSourceSupported, PaperSourceId},
            [&] { Require(!has_sources_ || Printer().SetPaperSource(source_.id)); });
}

// ---- Quality and copies

void ASG_PrintComputer::ComputePrintQualityPref() {
    Compute(PrintQualityPref, {}, [&] {
        quality_ = IsStartingUp() ? Preferences().Int("print_quality").value_or(PP_normal_quality)
                                  : ApplicationPrinter().GetQuality();
    });
}

void ASG_PrintComputer::SetQuality(int level) {
    Ensure({PrinterOpened});
    Store(Quality, quality_, Printer().NearestQuality(level));
}

void ASG_PrintComputer::ComputeQualityApplied() {
    Compute(QualityApplied,
            {PrinterOpened, CartridgeApplied, MediaApplied, BorderlessApplied, Quality},
            [&] { Require(Printer().SetQuality(Printer().NearestQuality(quality_))); });
}

void ASG_PrintComputer::ComputeCopies() {
    Compute(Copies, {PrinterOpened}, [&] { copies_ = IsStartingUp() ? 1 : Printer().GetCopies(); });
}

void ASG_PrintComputer::SetCopies(int copies) {
    if (copies >= 1 && Store(Copies, copies_, copies))
        Ensure({CopiesApplied});
}

void ASG_PrintComputer::ComputeCopiesApplied() {
    Compute(CopiesApplied, {Copies, PrinterOpened}, [&] {
        if (!Printer().SetCopies(copies_))
            copies_ = Printer().GetCopies();
    });
}

// ---- To the edge

void ASG_PrintComputer::ComputeBorderlessCapable() {
    Compute(BorderlessCapable, {PrinterOpened, CartridgeApplied}, borderless_.capable,
            [&] { return Printer().CanBorderless(); });
}

void ASG_PrintComputer::ComputeBorderlessAllowed() {
    Compute(BorderlessAllowed, {BorderlessCapable, AlbumMode}, borderless_.allowed, [&] {
        if (!borderless_.capable || settings().GetAlbumType() == ASG_AlbumType::photo_size)
            return false;
        return !IsFixedLayout() || LayoutInEffect().force_borderless;
    });
}

// The album's type is not known yet when this is needed, so the album itself is asked for it.
// Prints of one size reach the edge without a request.
void ASG_PrintComputer::ComputeBorderlessRequests() {
    Compute(BorderlessRequests, {AlbumPrinterSettings, AlbumFixedSettings}, [&] {
        borderless_.requested_for_grids = !Preferences().IsSet("print_fixednum_e2e_off");
        borderless_.requested_for_others = !Preferences().IsSet("print_e2e_off");

        const ASG_Record description =
            ASG_Record(settings().GetAlbumFixedSettings()).Record("special_desc");
        const std::optional<std::string> type = description.Text("type");
        const std::optional<int> layout = type == "perforated_paper" || type == "fixed_layout"
                                              ? description.Int("identifier")
                                              : std::nullopt;
        const ASG_LayoutClass layout_class =
            layout ? ASG_FixedLayoutClass(*layout) : ASG_LayoutClass::ordinary;
        bool& request = type == "rows_and_columns" ? borderless_.requested_for_grids
                                                   : borderless_.requested_for_others;

        if (OpenedAlbum() && layout_class != ASG_LayoutClass::ordinary)
            borderless_.requested_for_grids = layout_class == ASG_LayoutClass::borderless;
        else if (OpenedAlbum())
            request = OpenedAlbum().IsSet("e2e") && type != "photo_size";
        else if (!IsStartingUp() && !IsOpeningAlbum())
            request = ApplicationPrinter().GetBorderless() &&
                      Preferences().Text("album_type") != "photo_size";
    });
}

bool& ASG_PrintComputer::BorderlessRequest() {
    return ASG_IsGridAlbumType(settings().GetAlbumType()) ? borderless_.requested_for_grids
                                                          : borderless_.requested_for_others;
}

std::string_view ASG_PrintComputer::BorderlessOffPreference() const {
    return ASG_IsGridAlbumType(settings().GetAlbumType()) ? "print_fixednum_e2e_off"
                                                          : "print_e2e_off";
}

bool ASG_PrintComputer::SetBorderlessRequested(bool requested) {
    return Store(BorderlessRequested, BorderlessRequest(), requested);
}

void ASG_PrintComputer::ComputeBorderlessOn() {
    if (settings().GetAlbumType() == ASG_AlbumType::photo_size) {
        Compute(BorderlessOn, {AlbumMode, BorderlessSizes, StoredPaper}, borderless_.on,
                [&] { return settings().DoesPhotoFillBorderlessPaper(); });
        return;
    }
    Compute(BorderlessOn, {BorderlessAllowed, BorderlessRequested, AlbumMode}, borderless_.on,
            [&] { return borderless_.allowed && BorderlessRequest(); });
}

void ASG_PrintComputer::ComputeBorderlessApplied() {
    Compute(BorderlessApplied, {PrinterOpened, BorderlessCapable, BorderlessOn, MediaApplied},
            [&] { Require(!borderless_.capable || Printer().SetBorderless(borderless_.on)); });
}

void ASG_PrintComputer::ComputeOverprintPref() {
    Compute(OverprintPref, {AlbumPrinterSettings}, [&] {
        const std::string word = OpenedAlbum().Text("e2e_overprint").value_or("");
        if (const std::optional<int> level = IndexOf(overprint_words, word))
            overprint_ = static_cast<PP_Overprint>(*level);
        else if (IsStartingUp())
            overprint_ =
                static_cast<PP_Overprint>(settings().preferences().GetEdgeToEdgeOverprint());
        else
            overprint_ = ApplicationPrinter().GetOverprint();
    });
}

void ASG_PrintComputer::ComputeOverprint() {
    Hold(Overprint, {OverprintPref, BorderlessOn, DuplexApplied, DuplexUnitApplied});
}

void ASG_PrintComputer::ComputeOverprintApplied() {
    Compute(OverprintApplied, {Overprint, PrinterOpened, BorderlessCapable, BorderlessApplied},
            [&] { Require(!borderless_.capable || Printer().SetOverprint(overprint_)); });
}
