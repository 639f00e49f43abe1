// The print computer's paper, the page on it, and the fixed layouts that the papers allow.
#include "albumist/settings/exceptions.h"
#include "albumist/settings/print_computer.h"

namespace {

std::optional<PP_PhysPaperSize> StoredPaperOf(const ASG_Record& stored) {
    const std::optional<ASG_Size> size = stored.Size("paper_length", "paper_width");
    if (!size)
        return std::nullopt;
    return PP_PhysPaperSize{.code = stored.Int("paper_id").value_or(PP_custom_paper),
                            .width = size->width,
                            .length = size->height};
}

// The layouts for which `sheet` has a paper, each on that paper.
template <class Sheet>
ASG_LayoutGroup OnSheets(ASG_LayoutGroup group, Sheet sheet) {
    for (const auto& layout : std::exchange(group.layouts, {})) {
        if (const std::optional<PP_PhysPaperSize> paper = sheet(*layout)) {
            const RC_Ptr<ASG_FixedLayout> placed = RC_Make<ASG_FixedLayout>(*layout);
            placed->paper = *paper;
            group.layouts.push_back(placed);
        }
    }
    return group;
}

} // namespace

// ---- The papers on offer

// A driver lists only the papers for the way it is set, so the other list comes from a copy.
void ASG_PrintComputer::ComputeBorderlessSizes() {
    Compute(BorderlessSizes, {PrinterOpened, BorderlessCapable}, borderless_papers_, [&] {
        if (!borderless_.capable)
            return PP_PaperList();
        AB_SpecialPrinterPixie trial = Printer();
        if (!trial.GetBorderless()) {
            const PP_Choices media = Require(trial.GetBorderlessMediaTypeList());
            Require(media.empty() || trial.SetExtMediaType(media[0].id));
            Require(trial.SetBorderless(true));
        }
        return trial.GetPaperList();
    });
}

void ASG_PrintComputer::ComputeNormalSizes() {
    Compute(NormalSizes, {PrinterOpened}, normal_papers_, [&] {
        AB_SpecialPrinterPixie trial = Printer();
        Require(!trial.GetBorderless() || trial.SetBorderless(false));
        return trial.GetPaperList();
    });
}

void ASG_PrintComputer::ComputePhysSizeList() {
    // Prints of one size go to the edge as their paper allows, so all papers are on offer.
    const bool borderless =
        settings().IsBorderlessOn() && settings().GetAlbumType() != ASG_AlbumType::photo_size;
    Compute(PhysSizeList, {BorderlessOn, borderless ? BorderlessSizes : NormalSizes}, papers_, [&] {
        const PP_PaperList& papers = borderless ? borderless_papers_ : normal_papers_;
        paper_names_ = NamesOf(papers);
        return papers;
    });
}

void ASG_PrintComputer::ComputeMinPaperExtent() {
    Compute(MinPaperExtent, {PrinterOpened}, smallest_paper_,
            [&] { return Require(Printer().GetMinPaperExtent()); });
}

void ASG_PrintComputer::ComputeMaxPaperExtent() {
    Compute(MaxPaperExtent, {PrinterOpened}, largest_paper_,
            [&] { return Require(Printer().GetMaxPaperExtent()); });
}

// ---- The paper

// Code and size are all that is looked for; the rest comes from the rules with the paper found.
void ASG_PrintComputer::ComputeStoredPaper() {
    Compute(StoredPaper, {AlbumPrinterSettings}, [&] {
        std::optional<PP_PhysPaperSize> paper = StoredPaperOf(OpenedAlbum());
        // Begun before any paper had ever been chosen, it has only that of the printer standing in.
        if (!paper && WasBegunWithoutDefault())
            paper = StoredPaperOf(album_settings_);
        if (paper)
            wanted_paper_ = *paper;
        else if (IsStartingUp())
            wanted_paper_ = StoredPaperOf(Preferences()).value_or(PP_PhysPaperSize());
        else
            wanted_paper_ = Require(ApplicationPrinter().ReadPaperFromDevMode());
    });
}

std::optional<ASG_Size> ASG_PrintComputer::BorderlessPaper() const {
    const auto index = IndexOf(borderless_papers_, wanted_paper_.code, &PP_PhysPaperSize::code);
    return index ? std::optional(borderless_papers_[*index].Size()) : std::nullopt;
}

PP_PhysPaperSize ASG_PrintComputer::WithRules(PP_PhysPaperSize paper) const {
    if (const std::optional<int> index =
            IndexOf(rules_papers_, paper.code, &PP_PhysPaperSize::code)) {
        const PP_PhysPaperSize& rule = rules_papers_[*index];
        paper.dimension_type = rule.dimension_type;
        paper.breakoffs = rule.breakoffs;
        paper.edge = rule.edge;
    }
    return paper;
}

void ASG_PrintComputer::ComputePrinterDefaultPaper() {
    Compute(PrinterDefaultPaper, {PrinterOpened, SpecialPrinter}, default_paper_,
            [&] { return WithRules(Printer().GetDefaultPaper()); });
}

void ASG_PrintComputer::ComputePhysSizeIndex() {
    Compute(PhysSizeIndex, {PhysSizeList, StoredPaper, PrinterDefaultPaper}, paper_index_, [&] {
        if (const std::optional<int> index = PP_FindBestMatch(papers_, wanted_paper_))
            return *index;
        return PP_FindBestMatch(papers_, default_paper_).value_or(0);
    });
}

void ASG_PrintComputer::ComputePhysPaperSize() {
    if (IsFixedLayout()) {
        Compute(PhysPaperSize, {FixedLayout}, paper_, [&] { return LayoutInEffect().paper; });
        return;
    }
    DistrustStale(PhysPaperSize); // Another printer may have the same papers and other rules.
    Compute(PhysPaperSize, {PhysSizeList, PhysSizeIndex, SpecialPrinter}, paper_, [&] {
        Require(!papers_.empty());
        const int before = wanted_paper_.code;
        wanted_paper_ = WithRules(papers_[paper_index_]);
        if (wanted_paper_.code != before) // No rule says so, but a print may fill this one.
            graph().MarkChangedIfPending(BorderlessOn);
        return wanted_paper_;
    });
}

void ASG_PrintComputer::SetPhysSizeIndex(int index) {
    Choose(PhysSizeIndex, paper_index_, index, papers_, PhysPaperSize);
}

void ASG_PrintComputer::RestorePaperSize() {
    Store(PhysPaperSize, paper_, wanted_paper_);
}

void ASG_PrintComputer::ComputePaperSizeApplied() {
    Compute(PaperSizeApplied,
            {PrinterOpened, PhysPaperSize, CartridgeApplied, MediaApplied, BorderlessApplied},
            [&] { Require(Printer().ApplyPaper(paper_)); });
}

// ---- Orientation

void ASG_PrintComputer::ComputePageOrientationPref() {
    Compute(PageOrientationPref, {AlbumPrinterSettings}, [&] {
        if (graph().WasComputed(PageOrientationPref))
            return;
        bool portrait = true;
        if (const std::optional<std::string> word = OpenedAlbum().Text("orientation"))
            portrait = word == "portrait";
        else if (IsStartingUp())
            portrait = Preferences().Int("page_orientation").value_or(1) == 1;
        else
            portrait = Printer().GetOrientation() == PP_Orientation::portrait;
        wanted_orientation_ = portrait ? PP_Orientation::portrait : PP_Orientation::landscape;
    });
}

void ASG_PrintComputer::SetPageOrientation(PP_Orientation orientation) {
    Store(PageOrientationPref, wanted_orientation_, orientation);
}

void ASG_PrintComputer::ComputeOrientation() {
    Compute(Orientation, {PageOrientationPref, AlbumMode, FixedLayout}, orientation_,
            [&] { return IsFixedLayout() ? LayoutInEffect().orientation : wanted_orientation_; });
}

void ASG_PrintComputer::ComputeOrientationDerived() {
    Compute(OrientationDerived, {Orientation}, derived_orientation_, [&] { return orientation_; });
}

void ASG_PrintComputer::ComputeOrientationApplied() {
    Compute(OrientationApplied, {PrinterOpened, OrientationDerived},
            [&] { Require(Printer().SetOrientation(derived_orientation_)); });
}

// ---- The page

void ASG_PrintComputer::ComputePrinterPageSize() {
    Compute(PrinterPageSize, {PrinterOpened, PaperSizeApplied, OrientationApplied}, printer_page_,
            [&] { return Require(Printer().GetPaperSize()); });
}

void ASG_PrintComputer::ComputePageSize() {
    Compute(PageSize, {PrinterPageSize, Orientation, PagesPerSide}, page_, [&] {
        const ASG_Size sheet = ASG_Oriented(printer_page_, PP_Orientation::portrait);
        switch (settings().GetPagesPerSide()) {
        case 1:
            return printer_page_;
        case 2:
            return ASG_Oriented({sheet.height / 2, sheet.width}, orientation_);
        case 4:
            return ASG_Oriented({sheet.height / 2, sheet.width / 2}, orientation_);
        }
        ASG_RaiseAlbumTypeException();
    });
}

void ASG_PrintComputer::ComputePrinterMargins() {
    const Settings prerequisites = {PrinterOpened,      BorderlessOn,     Overprint,
                                    BorderlessApplied,  OverprintApplied, PrinterPageSize,
                                    DriverOptionApplied};
    // Another paper of the same size, or a square one turned, may have other margins.
    DistrustStale(PrinterMargins);
    Compute(PrinterMargins, prerequisites, margins_,
            [&] { return Require(Printer().GetPageGeometry()).margins; });
}

ASG_Margins ASG_PrintComputer::NormalMargins() {
    AB_SpecialPrinterPixie trial = Printer();
    Require(trial.SetBorderless(false));
    return Require(trial.GetPageGeometry()).margins;
}

// ---- Fixed layouts

bool ASG_PrintComputer::Takes(const PP_PhysPaperSize& paper) const {
    return paper.width >= smallest_paper_.width && paper.width <= largest_paper_.width &&
           paper.length >= smallest_paper_.height && paper.length <= largest_paper_.height;
}

std::optional<PP_PhysPaperSize> ASG_PrintComputer::PerforatedSheet(const ASG_FixedLayout& layout) {
    if (layout.media != PP_any_media && !IndexOf(normal_media_, layout.media, &PP_Choice::id))
        return std::nullopt;
    if (layout.paper_code == PP_custom_paper)
        return Takes(layout.paper) ? std::optional(layout.paper) : std::nullopt;

    const std::optional<int> code = Printer().TranslatePaperCode(layout.paper_code);
    std::optional<PP_PhysPaperSize> sheet;
    for (const PP_PhysPaperSize& offered : normal_papers_) {
        if (offered.code == code)
            sheet = {.code = offered.code,
                     .width = offered.width,
                     .length = offered.length,
                     .edge = layout.paper.edge};
    }
    return sheet;
}

std::optional<PP_PhysPaperSize>
ASG_PrintComputer::SpecialSheet(const ASG_FixedLayout& layout) const {
    if (!Takes(layout.paper))
        return std::nullopt;
    PP_PhysPaperSize sheet = layout.paper;
    for (const PP_PhysPaperSize& offered : normal_papers_) {
        if (IsNearlyEqual(offered.Size(), sheet.Size()))
            sheet.code = offered.code;
    }
    return sheet;
}

void ASG_PrintComputer::ComputeLayoutGroups() {
    const Settings prerequisites = {PrinterOpened,  SpecialPrinter, NormalMediaList, NormalSizes,
                                    MinPaperExtent, MaxPaperExtent, PerforatedPapers};
    Compute(LayoutGroups, prerequisites, layout_groups_, [&] {
        std::vector<ASG_LayoutGroup> groups;
        // Perforated paper is photo paper, which a printer without media types cannot be set for.
        if (!normal_media_.empty()) {
            groups.push_back(OnSheets(settings().GetPerforatedPapers(),
                                      [&](const auto& layout) { return PerforatedSheet(layout); }));
        }
        for (size_t i = 0; rules_ && i < rules_->layout_groups.size(); i++) {
            groups.push_back(OnSheets(rules_->layout_groups[i],
                                      [&](const auto& layout) { return SpecialSheet(layout); }));
        }
        std::erase_if(groups, [](const ASG_LayoutGroup& group) { return group.layouts.empty(); });
        return groups;
    });
}
