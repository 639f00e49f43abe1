// The filters that look at a pixel's neighbours: blurs and sharpening. How far they look is a
// measure of the artwork, and grows with it.
#pragma once

#include "albumist/gob/adjustment_gob.h"

// A blur also spreads the drawing by its radius.
class O_BlurAdjustmentGob : public O_AdjustmentGob {
public:
    static RC_Ptr<O_AdjustmentGob> FromScript(const ici::Value& structure);
    explicit O_BlurAdjustmentGob(double radius) : radius_(radius) {}

    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;

protected:
    double radius() const { return radius_; }
    bool DoesNothing() const override { return radius_ <= 0; }
    void Transform(const UT_Matrix& matrix) override;
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    double radius_;
};

class O_SimpleBlurAdjustmentGob : public O_BlurAdjustmentGob {
public:
    using O_BlurAdjustmentGob::O_BlurAdjustmentGob;
    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_SimpleBlurAdjustmentGob>(*this); }

private:
    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;
};

// Along one axis.
class O_MotionBlurAdjustmentGob : public O_BlurAdjustmentGob {
public:
    O_MotionBlurAdjustmentGob(double radius, bool horizontal)
        : O_BlurAdjustmentGob(radius), horizontal_(horizontal) {}
    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_MotionBlurAdjustmentGob>(*this); }

private:
    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;

    bool horizontal_;
};

// To one side: 0 right, 1 up, 2 left, 3 down.
class O_PanningBlurAdjustmentGob : public O_BlurAdjustmentGob {
public:
    O_PanningBlurAdjustmentGob(double radius, int direction)
        : O_BlurAdjustmentGob(radius), direction_(direction) {}
    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_PanningBlurAdjustmentGob>(*this); }

private:
    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;

    int direction_;
};

// An unsharp mask on the lightness.
class O_SharpenAdjustmentGob : public O_AdjustmentGob {
public:
    static RC_Ptr<O_AdjustmentGob> FromScript(const ici::Value& structure);
    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_SharpenAdjustmentGob>(*this); }

private:
    bool DoesNothing() const override { return radius_ <= 0; }
    void Transform(const UT_Matrix& matrix) override;
    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;

    double radius_ = 0;
    double strength_ = 0;
    double low_tolerance_ = 0;
    double high_tolerance_ = 0;
};
