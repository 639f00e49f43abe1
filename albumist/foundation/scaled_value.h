// A measure behind an edit control: kept in millimetres, shown and typed in the units of a scale
// with a few decimals and the user's decimal mark.
//
// What is shown always fits together: the limits are rounded inwards, so each number that a person
// reads as allowed is.
#pragma once

#include <optional>
#include <string>
#include <string_view>

class UT_ScaledValue {
public:
    enum Reading { taken, no_number, below_minimum, above_maximum };

    explicit UT_ScaledValue(int decimals = 2) : decimals_(decimals) {}

    double GetValue() const { return value_; }
    std::string GetValueText() const { return Text(ShownValue()); }
    std::string GetMinimumText() const { return Text(ShownMinimum()); }
    std::string GetMaximumText() const { return Text(ShownMaximum()); }

    void SetScale(double factor) { scale_ = factor; } // Shown units in a millimetre.
    void SetValue(double value);                      // Within the limits in force.
    // A limit is in force from then on; the value and the other limit follow it.
    void SetMinimum(double minimum);
    void SetMaximum(double maximum);
    // Only `taken` changes the value.
    Reading SetFromText(std::string_view text);

private:
    double ShownValue() const;
    double ShownMinimum() const;
    double ShownMaximum() const;
    std::string Text(double shown) const;

    double value_ = 0;
    std::optional<double> minimum_;
    std::optional<double> maximum_;
    double scale_ = 1;
    int decimals_;
};
