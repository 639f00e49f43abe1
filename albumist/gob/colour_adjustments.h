// The filters that change each pixel by itself: curves for single channels, and a table for whole
// colours, which is how a photo gets its automatic correction.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "albumist/gob/adjustment_gob.h"

// Cubic pieces, one after the other from `x_start` on, and level before and behind them.
struct O_ChannelCurve {
    int input_channel = 0;
    double y_start = 0;
    double y_end = 0;
    double x_start = 0;
    std::vector<double> x_cutoffs; // Where each piece ends.
    std::vector<double> coeffs;    // Four for each: c0 + c1 x + c2 x² + c3 x³.
};

class O_ColourAdjustmentGob : public O_AdjustmentGob {
public:
    static RC_Ptr<O_AdjustmentGob> FromScript(const ici::Value& structure, O_KitReader& reader);

    // The three sliders of a photo, each from −1 to 1, where 0 changes nothing.
    void SetBrightnessContrastColour(double brightness, double contrast, double colour);

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_ColourAdjustmentGob>(*this); }

private:
    static constexpr int channel_count = 4; // The last is the opacity.

    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;
    bool DoesNothing() const override;
    bool MakesOpacityFromColour() const;

    std::string colour_space_;
    std::array<std::optional<O_ChannelCurve>, channel_count> curves_; // By output channel.
};

class O_CscAdjustmentGob : public O_AdjustmentGob {
public:
    // The text of a colour table, as the composition library reads it from a file.
    explicit O_CscAdjustmentGob(std::string_view table)
        : table_(std::make_shared<std::string>(table)) {}

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_CscAdjustmentGob>(*this); }

private:
    void EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const override;

    std::shared_ptr<const std::string> table_;
};
