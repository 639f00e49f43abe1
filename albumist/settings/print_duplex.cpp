// The print computer's printing on both sides: by hand, or with a unit that turns the paper.
#include "albumist/settings/print_computer.h"

// Whatever the person likes. Prints of one size are cut out, or fill photo paper, whose back takes
// no ink.
bool ASG_PrintComputer::IsOneSided() const {
    return IsFixedLayout() || settings().GetAlbumType() == ASG_AlbumType::photo_size;
}

bool ASG_PrintComputer::StoredDuplexFlag(std::string_view album_key,
                                         std::string_view preference) const {
    const ASG_Record stored = StoredInAlbum();
    const bool album_knows = !IsNewAlbum() && stored && !IsOneSided();
    return (album_knows ? stored.Int(album_key) : Preferences().Int(preference)).value_or(0) != 0;
}

void ASG_PrintComputer::ComputeDuplexCapable() {
    Compute(DuplexCapable, {PrinterOpened, MediaApplied, PaperSizeApplied, BorderlessApplied},
            duplex_.capable,
            [&] { return Printer().CanPrintDuplex() && Printer().HasDuplexChoice(); });
}

void ASG_PrintComputer::ComputeDuplexAvailable() {
    Compute(DuplexAvailable, {DuplexCapable, AlbumMode}, duplex_.available,
            [&] { return duplex_.capable && !IsOneSided(); });
}

void ASG_PrintComputer::ComputePrintDuplexPref() {
    Compute(PrintDuplexPref, {AlbumPrinterSettings}, [&] {
        if (!graph().WasComputed(PrintDuplexPref))
            duplex_.requested = StoredDuplexFlag("duplex", "print_duplex");
    });
}

void ASG_PrintComputer::ComputeDuplexOn() {
    Compute(DuplexOn, {DuplexAvailable, PrintDuplexPref}, duplex_.on,
            [&] { return duplex_.available && duplex_.requested; });
}

// A sheet is turned over the edge at which it is bound, or along its fold.
void ASG_PrintComputer::ComputeDuplexMode() {
    Compute(DuplexMode, {DuplexOn, Orientation, PagesPerSide, Binding}, duplex_.mode, [&] {
        if (!duplex_.on)
            return PP_Duplex::simplex;
        const bool bound_top = settings().GetBookletBinding() == ASG_Binding::top;
        const bool at_long_edge = bound_top == (orientation_ == PP_Orientation::landscape);
        return settings().GetPagesPerSide() == 1 && at_long_edge ? PP_Duplex::long_edge
                                                                 : PP_Duplex::short_edge;
    });
}

void ASG_PrintComputer::ComputeDuplexApplied() {
    Compute(DuplexApplied, {PrinterOpened, DuplexCapable, DuplexMode},
            [&] { Require(!duplex_.capable || Printer().SetDuplex(duplex_.mode)); });
}

void ASG_PrintComputer::ComputeDuplexEdgeSupported() {
    Compute(DuplexEdgeSupported, {PrinterOpened, DuplexCapable, DuplexApplied},
            duplex_.has_edge_option, [&] { return Printer().HasDuplexEdgeOption(); });
}

void ASG_PrintComputer::ComputeDuplexEdgeApplied() {
    Compute(DuplexEdgeApplied, {DuplexEdgeSupported, DuplexMode}, [&] {
        if (duplex_.mode != PP_Duplex::simplex && duplex_.has_edge_option)
            Require(Printer().SetDuplexEdge(duplex_.mode));
    });
}

// ---- The unit

void ASG_PrintComputer::ComputeDuplexUnitSupported() {
    Compute(DuplexUnitSupported, {PrinterOpened, DuplexCapable}, unit_.supported,
            [&] { return duplex_.capable && Printer().HasDuplexUnitOption(); });
}

void ASG_PrintComputer::ComputeDuplexUnitPresent() {
    Compute(DuplexUnitPresent, {DuplexUnitSupported, DuplexApplied}, unit_.present,
            [&] { return unit_.supported && Printer().HasDuplexUnit(); });
}

void ASG_PrintComputer::ComputeDuplexUnitUsable() {
    Compute(DuplexUnitUsable, {DuplexUnitSupported, DuplexUnitPresent, DuplexAvailable},
            unit_.usable, [&] { return unit_.supported && duplex_.available; });
}

void ASG_PrintComputer::ComputePrintDuplexUnitPref() {
    Compute(PrintDuplexUnitPref, {PrintDuplexPref, AlbumPrinterSettings}, [&] {
        if (!graph().WasComputed(PrintDuplexUnitPref)) {
            unit_.requested =
                duplex_.requested && StoredDuplexFlag("duplex_unit", "print_duplex_unit");
        }
    });
}

void ASG_PrintComputer::ComputeDuplexUnitOn() {
    DistrustStale(DuplexUnitOn); // Usable as before, the unit may be present no more.
    Compute(DuplexUnitOn, {DuplexUnitUsable, PrintDuplexUnitPref, DuplexOn}, unit_.on,
            [&] { return duplex_.on && unit_.present && unit_.usable && unit_.requested; });
}

void ASG_PrintComputer::ComputeDuplexUnitApplied() {
    Compute(DuplexUnitApplied, {DuplexUnitOn, DuplexApplied}, [&] {
        if (unit_.present && duplex_.on)
            Require(Printer().SetDuplexUnit(unit_.on));
    });
}

// ---- The driver's option 43, which goes with the unit

void ASG_PrintComputer::ComputeDriverOptionSupported() {
    Compute(DriverOptionSupported, {DuplexUnitApplied}, option_.supported,
            [&] { return unit_.on && Printer().HasOption43(); });
}

void ASG_PrintComputer::ComputeDriverOptionChoice() {
    Compute(DriverOptionChoice, {}, [&] {
        if (!graph().WasComputed(DriverOptionChoice))
            option_.choice = settings().IsDuplexUnitOn() ? 0 : 1;
    });
}

void ASG_PrintComputer::ComputeDriverOption() {
    Compute(DriverOption, {DriverOptionSupported, DriverOptionChoice}, option_.value,
            [&] { return option_.supported ? option_.choice : 1; });
}

void ASG_PrintComputer::ComputeDriverOptionApplied() {
    DistrustStale(DriverOptionApplied); // Another printer has to be told the same.
    Compute(DriverOptionApplied, {DriverOptionSupported, DriverOption},
            [&] { Require(!option_.supported || Printer().SetOption43(option_.value)); });
}
