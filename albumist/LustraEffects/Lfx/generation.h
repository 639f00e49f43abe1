// How effects draw. Each operation is one of the composition library's (see rxapi11.h). In text
// mode, between a Begin and its End, it is written down as page text; in direct mode it is done at
// once, on the device that this thread has open.
//
// After the first failure in text mode nothing more is written, and the End tells of it. A number
// that is not finite is such a failure.
#pragma once

#include <initializer_list>
#include <span>

#include "albumist/LustraEffects/Lfx/error_state.h"
#include "albumist/LustraEffects/Lfx/expressions.h"
#include "albumist/LustraEffects/Lfx/geometry/geometry.h"
#include "albumist/LustraEffects/Lfx/text_buffer.h"
#include "platform/base/file.h"
#include "rxapi11/rxapi11.h"

// What an operation made: an expression in text mode, the library's own thing in direct mode, and
// nothing when it failed.
struct LFX_Value {
    std::variant<std::monostate, int, RX_Gob*, RX_Cmap*, tile_image*, const double*, const float*,
                 RX_ConvertColour>
        made;

    // Null when it is something else.
    template <class Pointer>
    Pointer As() const {
        const Pointer* pointer = std::get_if<Pointer>(&made);
        return pointer ? *pointer : nullptr;
    }
    RX_Gob* gob() const { return As<RX_Gob*>(); }
    int number() const { return std::holds_alternative<int>(made) ? std::get<int>(made) : -1; }
    explicit operator bool() const { return made.index() != 0; }
};

using LFX_Components = std::array<double, 3>; // Of a colour, from 0 to 1.

class LFX_RendrixGeneration {
public:
    void SetDirect() { direct_ = true; }
    void SetText() { direct_ = false; }
    void BeginMemory();
    RC_Ptr<LFX_TextBuffer> EndMemory(); // Null after a failure.
    bool BeginFile(std::string_view path, const char* mode);
    bool EndFile(); // Whether all went well.
    bool HasError() const { return direct_ ? RX_errored() : error_ != 0; }
    void SetError(LFX_ErrorCode code = LFX_error_generation);
    int error() const { return error_; }

    bool GcSave();
    bool GcRestore();
    bool GcColor(const LFX_Components& colour);
    bool GcColorEdgeBlend(const LFX_Components& edge, const LFX_Components& inside);
    bool GcTile(const LFX_Value& tile, LFX_Point at);
    bool GcCspace(const std::string& name);
    bool GcOpacity(double opacity);
    bool GcOpacityEdgeBlend(double edge, double inside);
    bool GcDrawStyle(int style);
    bool GcStrokeWidth(double width);
    bool GcSetAntialiasing(bool on);

    bool SaveMatrix();
    bool RestoreMatrix();
    bool ConcatMatrix(const RX_Matrix& matrix);
    bool CurrentMatrix(RX_Matrix& matrix); // Only in direct mode.
    bool Translate(LFX_Vector by);
    bool Scale(double sx, double sy);
    bool Rotate(double angle);

    bool Move(LFX_Point to);
    bool Line(LFX_Point to);
    bool Rline(LFX_Vector by);
    bool Curve(LFX_Point out, LFX_Point in, LFX_Point to);
    bool Arc(const LFX_Circle& circle, double start, double end, bool clockwise);
    bool Rect(LFX_Point corner, double width, double height);
    bool EndEdge(bool open);
    LFX_Value Path();

    LFX_Value PageFill();
    LFX_Value Image(const std::string& path);
    LFX_Value ImageCmap(const std::string& path, const std::string& profile);
    LFX_Value Draw(const LFX_Value& gob);
    LFX_Value Composite(const LFX_Value& a, int operation, const LFX_Value& b);
    LFX_Value CompositeTernary(int code, const LFX_Value& a, const LFX_Value& b,
                               const LFX_Value& c);
    LFX_Value ConcatGobs(const LFX_Value& a, const LFX_Value& b);
    bool Render(const LFX_Value& gob); // As text: it becomes the layer's result.
    bool NewTile(double width, double height);
    LFX_Value RenderTile(const LFX_Value& gob);
    void IncRef(const LFX_Value& gob); // These two only in direct mode.
    void DecRef(const LFX_Value& gob_or_tile);

    LFX_Value DoubleArray(std::span<const double> values); // In direct mode they must last.
    LFX_Value FloatArray(std::span<const float> values);
    LFX_Value Func(const std::string& name, RX_ConvertColour same_for_direct_mode = nullptr);
    LFX_Value MakeCmap(const std::string& space, const LFX_Value& function, const LFX_Value& table,
                       int input_channels, int output_channels);
    LFX_Value Cmap(const LFX_Value& gob, const LFX_Value& map, int flag);
    LFX_Value MatrixCmap(const LFX_Value& gob, const LFX_Value& matrix, int flag);
    LFX_Value UnsharpMask(const LFX_Value& gob, int in_device_space, double radius, double amount,
                          double low, double high, int channels, int flag);

    // Only in text mode.
    LFX_Value Scope();
    LFX_Value Scope(const LFX_Value& scope);
    LFX_Value Struct();
    void Comment(const std::string& text);
    // %O stands for the name of an expression, %d, %f and %s for the other kinds of insert.
    using Insert = std::variant<LFX_Value, int, double, std::string>;
    void FreeText(std::string_view format, std::initializer_list<Insert> inserts = {});

private:
    using Arguments = std::vector<LFX_Expressions::Argument>;

    LFX_Value Record(LFX_Expressions::Form form, std::string_view name, Arguments arguments);
    LFX_Value Call(std::string_view name, Arguments arguments = {}) {
        return Record(LFX_Expressions::call, name, std::move(arguments));
    }
    bool Statement(std::string_view name, Arguments arguments = {}) {
        return bool(Call(name, std::move(arguments)));
    }
    std::string Reals(std::initializer_list<double> numbers, int decimals = 6);
    std::string Coordinates(std::initializer_list<double> numbers) { return Reals(numbers, 3); }
    std::string InsertText(char letter, const Insert* insert);

    bool direct_ = false;
    int error_ = 0;
    int last_rendered_ = -1;
    LFX_Expressions expressions_;
    platform::StdioFile file_;
};
