// The margins of the album's pages. Each side is automatic or set by the person; both kinds keep to
// what the printer cannot print of the sheet's edges that the side lies on, and leave some page
// between them.
#pragma once

#include "albumist/settings/computer.h"

class ASG_MarginsComputer : public ASG_Computer {
public:
    using ASG_Computer::ASG_Computer;

    void SetMargin(ASG_Side side, double value); // Within the limits, or not at all.
    void SetAllAutomatic();
    void BeginAnew(); // For another album type.
    void SetHorizontalSymmetry(bool on) { SetSymmetry(HorizontalSymmetry, ASG_left, on); }
    void SetVerticalSymmetry(bool on) { SetSymmetry(VerticalSymmetry, ASG_top, on); }
    // The printer's margins; on one side, if that is given, half of the page.
    void UsePreset(std::optional<ASG_Side> half_empty);
    bool CommitSettings();

private:
    friend class ASG_Orchestrator;

    // For each side of a page, the edges of the sheet that it lies on in some slot.
    using Edges = std::array<std::array<bool, 4>, 4>;

    void ComputeAlbumMargins();
    void ComputeAutomaticFlags();
    void ComputeHorizontalSymmetry();
    void ComputeVerticalSymmetry();
    void ComputeSwapMode();
    void ComputeEdgeMap();
    void ComputePageLimits();
    void ComputeAutomaticMargins();
    void ComputeMargins();
    void ComputeMaximumMargins();

    bool FollowsPrinter() const;
    ASG_Margins StoredMargins() const;
    ASG_Margins Fitted(ASG_Margins margins) const;
    void MakeRoom(ASG_Margins& margins, ASG_Side first) const;
    void Equalise(ASG_Margins& margins, ASG_Side first) const;
    ASG_Record MakeRecord(const ASG_Margins& margins) const;
    ASG_Margins OwnMargins();
    double Extent(ASG_Side side) const; // Of the page, from this side to the opposite one.

    void StoreMargin(ASG_Side side, double value, bool paired);
    void SetAutomatic(ASG_Side side, bool automatic);
    void SetSymmetry(Setting setting, ASG_Side first, bool on);
    bool IsSymmetric(ASG_Side side) const { return symmetric_[side / 2]; }

    ASG_Margins margins_{};
    ASG_Margins automatic_margins_{};
    ASG_Margins maximum_{};
    ASG_Margins page_limits_{};
    ASG_Margins lowest_{};
    std::array<bool, 4> automatic_{};
    std::array<bool, 2> symmetric_{}; // Top and bottom, left and right.
    Edges edges_{};
    ASG_SwapMode swap_mode_ = ASG_SwapMode::none;
    ici::Root album_margins_;
    ASG_Margins loaded_{}; // As they were stored,
    ASG_Margins shown_{};  // and what the printer made of them.
};
