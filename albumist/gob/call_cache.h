// One page text while it is being written.
//
// Gobs append to it with Write, and set colours, styles and fonts through it: it remembers what the
// text has set so far and writes a call only when that changes, so a thousand leaves of one green
// say "green" once. It also knows what else a text needs only once, such as filter functions.
//
// Nothing that comes from a kit or an album can become page code: names go in as O_Quoted, and a
// number that is not finite is refused.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/colour.h"
#include "albumist/gob/slot.h"

// A text that is written as a string of the page language.
struct O_Quoted {
    std::string_view text;
};

class O_GCCallCache {
public:
    explicit O_GCCallCache(UT_StringBuffer& text, bool embed_files = false)
        : text_(text), embed_files_(embed_files) {}

    // Texts as they stand, numbers as "%d" and "%g", points and colours as lists of numbers.
    template <class... Pieces>
    void Write(const Pieces&... pieces) {
        (Put(pieces), ...);
    }

    void WriteShared(std::shared_ptr<const std::string> text) {
        text_.AppendShared(std::move(text));
    }

    bool embeds_files() const { return embed_files_; }
    // True the first time that they are asked about a name.
    bool IsNewFile(std::string_view name) { return files_.emplace(name).second; }
    bool IsNewFunction(std::string_view name) { return functions_.emplace(name).second; }

    void SetColour(const O_LabColour& colour);
    void SetColourPair(const O_LabColour& first, const O_LabColour& second);
    void SetLinearColourBlend(const O_LabColour& first, UT_Point from, const O_LabColour& second,
                              UT_Point to);
    void SetTileColour(std::string_view tile, UT_Point origin);
    void SetOpacity(double opacity);
    void SetOpacityPair(double first, double second);
    void SetLinearOpacityBlend(double first, UT_Point from, double second, UT_Point to);
    // Colour and opacity together.
    void SetPaint(const O_LaboColour& colour);
    void SetPaintPair(const O_LaboColour& first, const O_LaboColour& second);

    void SetDrawStyle(std::string_view name);
    bool IsStroking() const { return state_.draw_style == "stroked"; }
    void SetFontDrawStyle(bool filled);
    void SetStrokeWidth(double width);
    void SetLineCapStyle(std::string_view name);
    void SetLineJoinStyle(std::string_view name);
    void SetMiterLimit(double limit);
    void SetDash(double offset) { SetDashArray({&offset, 1}); }
    void SetDashArray(std::span<const double> dash); // An empty one is a solid line.
    void SetColourSpace(std::string_view name);
    void SetImageTransformStyle(std::string_view name, int first, int second, bool flag);
    // The font is sought by family and style, then by name, and at last a plain one is taken.
    void SetFont(std::string_view name, std::string_view family, bool bold, bool italic,
                 double size);

    // For after text that may have set anything.
    void Reset() { state_ = {}; }

private:
    // The arguments of a call that has several forms, which their count tells apart.
    struct Arguments {
        bool Change(std::initializer_list<double> wanted);
        std::array<double, 10> numbers{};
        size_t count = 0;
    };
    struct State {
        Arguments colour, opacity;
        std::optional<std::string> draw_style, cap, join, colour_space;
        std::optional<bool> font_draw_style;
        std::optional<double> stroke_width, miter_limit;
        std::optional<std::vector<double>> dash;
        std::optional<std::tuple<std::string, int, int, bool>> image_style;
        std::optional<std::tuple<std::string, std::string, bool, bool, double>> font;
    };

    void Put(std::string_view text) { text_.AppendBytes(text.data(), text.size()); }
    void Put(int number) { text_.AppendInt(number); }
    void Put(double number);
    void Put(UT_Point point) { Write(point.x, ", ", point.y); }
    void Put(const O_LabColour& colour) { Write(colour.L, ", ", colour.a, ", ", colour.b); }
    void Put(const UT_Matrix& matrix);
    void Put(O_Slot slot);
    void Put(O_Quoted quoted);

    void SetNamed(std::optional<std::string>& known, std::string_view call, std::string_view name);
    void WriteFontAttempt(std::string_view indent, const std::string& font, bool italic,
                          double size);

    UT_StringBuffer& text_;
    bool embed_files_;
    std::set<std::string, std::less<>> files_, functions_;
    State state_;
};
