// Artwork that fits itself to something of any shape: a border to a page, a frame round a photo or
// a text. One of its nodes stands for that thing. The artwork is reshaped until this node has the
// thing's proportions, and then scaled, moved and turned onto it.
#pragma once

#include "albumist/gob/art_gob.h"

class O_ReshapeableArtGob : public O_ArtGob {
public:
    void PrepareForUse() override;
    // Needed before each reshaping. A copy of a prepared artwork is prepared.
    void PrepareReshapeToTarget();
    void ReshapeToTarget(const UT_Matrix& target); // The matrix of a unit square.
    // The proportions of a target round which `bounds` come out with the wanted ones.
    double CalcTargetAspect(const O_ReshapeMapFuncBounds& bounds, double wanted_aspect) const;

protected:
    virtual O_Gob& GetReshapeNode() = 0;

private:
    std::optional<UT_Rect> reshape_rect_;
};

class O_PageBorderGob : public O_ReshapeableArtGob {
public:
    UT_Rect GetAutolayoutRect() const; // Where the photos go.

    RC_Ptr<O_Gob> Clone() const override { return CloneArtwork(*this); }
    O_PageBorderGob* FindPageBorder() override { return this; }
    void DeclareAutolayoutArea(O_Gob& node, bool declare) override;

private:
    void CheckSpecialNodes() const override;
    O_Gob& GetReshapeNode() override { return BoundingBox(); }

    O_SpecialNode autolayout_area_;
};

class O_PhotoFrameGob : public O_ReshapeableArtGob {
public:
    // The photo is not moved: it lies where the frame was fitted to.
    void InsertUserPhoto(RC_Ptr<O_Gob> photo) { ReplaceSpecialNode(user_photo_.get(), photo); }
    O_Gob* GetUserPhotoGob() const { return user_photo_.get(); }

    RC_Ptr<O_Gob> Clone() const override { return CloneArtwork(*this); }
    O_PhotoFrameGob* FindPhotoFrame() override { return this; }
    void DeclareUserPhoto(O_Gob& node, bool declare) override;

private:
    void CheckSpecialNodes() const override;
    O_Gob& GetReshapeNode() override;

    O_SpecialNode user_photo_;
};

class O_TextFrameGob : public O_ReshapeableArtGob {
public:
    void InsertUserText(RC_Ptr<O_Gob> text) { ReplaceSpecialNode(user_text_.get(), text); }
    // Both are taken from what stands for the text in the kit.
    const O_LabColour& GetDefaultTextColour() const { return default_text_colour_; }
    double GetDefaultTypesetWidth() const { return default_typeset_width_; }

    RC_Ptr<O_Gob> Clone() const override { return CloneArtwork(*this); }
    O_TextFrameGob* FindTextFrame() override { return this; }
    void DeclareUserText(O_Gob& node, bool declare) override;

private:
    void ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) override;
    void CollectSpecialNodes() override;
    void CheckSpecialNodes() const override;
    O_Gob& GetReshapeNode() override;

    O_SpecialNode user_text_;
    O_LabColour default_text_colour_;
    double default_typeset_width_ = 0;
};
