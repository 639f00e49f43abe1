#include "albumist/gob/colour_adjustments.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"

namespace {

constexpr size_t coefficients_of_a_piece = 4;

constexpr std::string_view curve_function = R"(static coladjfunc(arg, inp, outp)
{
    auto chan, it, inval, last, piece, k;
    for (chan = 0; chan < 4; ++chan)
    {
        if ((it = arg[chan]) == NULL)
            continue;
        inval = float(inp[it.inchan]);
        last = nels(it.x_cutoffs) - 1;
        if (inval <= it.x_start)
            outp[chan] = it.y_start;
        else if (last < 0 || inval >= it.x_cutoffs[last])
            outp[chan] = it.y_end;
        else
        {
            for (piece = 0; inval > it.x_cutoffs[piece]; ++piece)
                ;
            k = it.coeffs;
            piece *= 4;
            outp[chan] = ((k[piece + 3] * inval + k[piece + 2]) * inval + k[piece + 1]) * inval
                + k[piece];
        }
    }
}
)";

// A kit has three sets of arrays, which go to the channels that it enables, in their order.
O_ChannelCurve ReadCurve(const ici::Value& structure, int set, O_KitReader& reader) {
    constexpr const char* bad_fields = "Colour adjustment contains bad fields";
    constexpr int set_count = 3;
    if (set >= set_count)
        ThrowGobError(bad_fields);
    const auto array = [&](const char* name) {
        const ici::Value key = Scripting().make_string(name + std::to_string(set));
        return description::Array(structure, key, bad_fields);
    };
    const ici::Value cutoffs = array("cutoffs"), coeffs = array("coeffs"), ends = array("yends");
    reader.Spend(cutoffs.size());

    O_ChannelCurve curve;
    curve.x_start = description::RealAt(cutoffs, 0);
    for (size_t i = 1; i < cutoffs.size(); i++)
        curve.x_cutoffs.push_back(description::RealAt(cutoffs, i));
    for (size_t i = 0; i < coefficients_of_a_piece * curve.x_cutoffs.size(); i++)
        curve.coeffs.push_back(description::RealAt(coeffs, i));
    curve.y_start = description::RealAt(ends, 0);
    curve.y_end = description::RealAt(ends, 1);
    return curve;
}

// A slider turns a straight curve: flat at −1, unchanged at 0, and steep, but not upright, at 1.
double GradientOfSlider(double value) {
    constexpr double pi = std::numbers::pi;
    return std::tan(value <= 0 ? (value + 1) * pi / 4 : pi / 4 + value * pi / 5);
}

O_ChannelCurve LightnessCurve(double brightness, double contrast) {
    constexpr double white = 100, grey = 50, brightest_shift = 80;
    const double gradient = GradientOfSlider(contrast);
    const double at_black = brightness * brightest_shift + grey - gradient * grey;
    const auto within = [&](double lightness) { return std::clamp(lightness, 0.0, white); };
    return {.input_channel = 0,
            .y_start = within(at_black),
            .y_end = within(gradient * white + at_black),
            .x_start = gradient == 0 ? 0 : within(-at_black / gradient),
            .x_cutoffs = {gradient == 0 ? white : within((white - at_black) / gradient)},
            .coeffs = {at_black, gradient, 0, 0}};
}

O_ChannelCurve StrengthCurve(int channel, double colour) {
    constexpr double strongest = 127;
    const double gradient = GradientOfSlider(colour);
    const double input = gradient <= 1 ? strongest : strongest / gradient;
    const double output = gradient >= 1 ? strongest : strongest * gradient;
    return {.input_channel = channel,
            .y_start = -output,
            .y_end = output,
            .x_start = -input,
            .x_cutoffs = {input},
            .coeffs = {0, gradient, 0, 0}};
}

void EmitCurve(O_GCCallCache& out, int channel, const O_ChannelCurve& curve) {
    out.Write("arg[", channel, "] = [struct\n    inchan = ", curve.input_channel);
    out.Write(",\n    y_start = ", curve.y_start, ",\n    y_end = ", curve.y_end);
    out.Write(",\n    x_start = ", curve.x_start, ",\n    x_cutoffs = [array ");
    for (const double cutoff : curve.x_cutoffs)
        out.Write(cutoff, ", ");
    out.Write("],\n    coeffs = [array ");
    for (const double coefficient : curve.coeffs)
        out.Write(coefficient, ", ");
    out.Write("]\n];\noutset[", channel, "] = 1;\ninset[", curve.input_channel, "] = 1;\n\n");
}

} // namespace

RC_Ptr<O_AdjustmentGob> O_ColourAdjustmentGob::FromScript(const ici::Value& structure,
                                                          O_KitReader& reader) {
    constexpr const char* bad_fields = "Colour adjustment contains bad fields.";
    const ici::Value enabled = description::Array(structure, "en_flags"_key, bad_fields);
    const ici::Value outputs = description::Array(structure, "swap_flags"_key, bad_fields);
    const RC_Ptr<O_ColourAdjustmentGob> adjustment = RC_Make<O_ColourAdjustmentGob>();
    adjustment->colour_space_ = reader.Text(ICI_Fetch(structure, "cspace"_key));
    for (int input = 0, set = 0; input < channel_count; input++) {
        if (!ICI_Fetch(enabled, input).is_true())
            continue;
        O_ChannelCurve curve = ReadCurve(structure, set++, reader);
        curve.input_channel = input;
        const int output = ICI_2int(ICI_Fetch(outputs, input));
        if (output < 0 || output >= channel_count)
            ThrowGobError(bad_fields);
        adjustment->curves_[static_cast<size_t>(output)] = std::move(curve);
    }
    return adjustment;
}

void O_ColourAdjustmentGob::SetBrightnessContrastColour(double brightness, double contrast,
                                                        double colour) {
    colour_space_ = "Lab";
    curves_ = {};
    if (brightness != 0 || contrast != 0)
        curves_[0] = LightnessCurve(brightness, contrast);
    if (colour != 0) {
        curves_[1] = StrengthCurve(1, colour);
        curves_[2] = StrengthCurve(2, colour);
    }
    Invalidate();
}

bool O_ColourAdjustmentGob::DoesNothing() const {
    return std::ranges::none_of(curves_, [](const auto& curve) { return curve.has_value(); });
}

bool O_ColourAdjustmentGob::MakesOpacityFromColour() const {
    constexpr int opacity = channel_count - 1;
    const auto reads_opacity = [](const std::optional<O_ChannelCurve>& curve) {
        return curve && curve->input_channel == opacity;
    };
    return curves_[opacity] && std::ranges::none_of(curves_, reads_opacity);
}

void O_ColourAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    if (out.IsNewFunction("coladjfunc"))
        out.Write(curve_function);
    out.Write("auto arg, inset, outset;\narg = [array ];\ninset = [set ];\noutset = [set ];\n");
    for (int channel = 0; channel < channel_count; channel++)
        if (const auto& curve = curves_[static_cast<size_t>(channel)])
            EmitCurve(out, channel, *curve);
    const O_Quoted space = {colour_space_};
    out.Write("auto map;\nmap=make_cmap(", space, ", NULL,", space,
              ", NULL, coladjfunc, arg,inset, outset);\n");
    out.Write(slot, " = cmap(", slot, ", map, ", int{MakesOpacityFromColour()}, ");\n");
    out.Write("arg=NULL;\ninset=NULL;\noutset=NULL;\nmap=NULL;\n");
}

// Each table is made into a map as soon as it is loaded, so all can go by the same name.
void O_CscAdjustmentGob::EmitFilterFunction(O_GCCallCache& out, O_Slot slot) const {
    constexpr O_Quoted file = {"abcsc0.csc"};
    out.Write("auto tf = read_data_init();\nload_local_file(", file, ", read_data, tf);\n\n");
    out.Write("#data ", std::to_string(table_->size()), "\n*");
    out.WriteShared(table_);
    out.Write("\n#end_data\n\n");
    out.Write("auto csc_map;\ncsc_map = make_cmap(", file, ");\n");
    out.Write(slot, " = cmap(", slot, ", csc_map, 0);\ncsc_map = NULL;\n");
}
