#include "albumist/LustraEffects/Lfx/generation.h"

#include <algorithm>

#include "albumist/LustraEffects/Lfx/fill.h"
#include "platform/base/number.h"

namespace {

constexpr size_t longest_argument = 9999;
constexpr size_t longest_array = 9980;
constexpr double smallest_rotation = 5e-9;

constexpr std::string_view operator_names[] = {"over",  "in",    "out", "atop", "xor",  "plusc",
                                               "plusw", "rover", "rin", "rout", "ratop"};
constexpr std::string_view draw_style_names[] = {"odd_even", "nonzero_winding", "winding_counting",
                                                 "stroked"};
static_assert(std::size(draw_style_names) == LFX_FillStyle::style_count);

// A string literal that nothing in the text can end early.
std::string Quoted(std::string_view text) {
    std::string literal = "\"";
    for (const unsigned char byte : text) {
        if (byte < ' ')
            literal.append({'\\', '0', char('0' + byte / 8), char('0' + byte % 8)});
        else if (byte == '"' || byte == '\\')
            literal.append({'\\', char(byte)});
        else
            literal += char(byte);
    }
    return literal + '"';
}

std::string QuotedPath(std::string path) {
    std::ranges::replace(path, '\\', '/');
    return Quoted(path);
}

template <class Pointer>
LFX_Value Made(Pointer pointer) {
    return pointer ? LFX_Value{pointer} : LFX_Value{};
}

} // namespace

void LFX_RendrixGeneration::BeginMemory() {
    error_ = 0;
    last_rendered_ = -1;
    expressions_ = {};
}

RC_Ptr<LFX_TextBuffer> LFX_RendrixGeneration::EndMemory() {
    const LFX_Expressions expressions = std::exchange(expressions_, {});
    if (error_)
        return nullptr;
    auto buffer = RC_Make<LFX_TextBuffer>(expressions.Print());
    buffer->result = last_rendered_;
    return buffer;
}

bool LFX_RendrixGeneration::BeginFile(std::string_view path, const char* mode) {
    BeginMemory();
    std::error_code error;
    file_ = platform::OpenStdio(path, mode, error);
    if (!file_)
        SetError();
    return !error_;
}

bool LFX_RendrixGeneration::EndFile() {
    const RC_Ptr<LFX_TextBuffer> buffer = EndMemory();
    const platform::StdioFile file = std::move(file_);
    if (!buffer || !file || fputs(buffer->text.c_str(), file.get()) < 0 || fflush(file.get()) != 0)
        SetError();
    return !error_;
}

void LFX_RendrixGeneration::SetError(LFX_ErrorCode code) {
    if (!error_)
        error_ = code;
}

LFX_Value LFX_RendrixGeneration::Record(LFX_Expressions::Form form, std::string_view name,
                                        Arguments arguments) {
    for (const auto& argument : arguments) {
        const auto* text = std::get_if<std::string>(&argument);
        if (text && text->size() > longest_argument)
            SetError(LFX_error_generation_overflow);
        if (!text && !expressions_.Has(std::get<int>(argument)))
            SetError(LFX_error_generation_argument);
    }
    if (error_ || direct_)
        return {};
    return {expressions_.Add(form, name, std::move(arguments))};
}

std::string LFX_RendrixGeneration::Reals(std::initializer_list<double> numbers, int decimals) {
    std::string text;
    for (const double number : numbers) {
        if (!std::isfinite(number))
            SetError(LFX_error_generation_value);
        text.append(text.empty() ? "" : ",").append(platform::NumberF(number, decimals));
    }
    return text;
}

// The graphics state.

bool LFX_RendrixGeneration::GcSave() {
    return direct_ ? RX_gc_save() : Statement("gc_save");
}

bool LFX_RendrixGeneration::GcRestore() {
    return direct_ ? RX_gc_restore() : Statement("gc_restore");
}

bool LFX_RendrixGeneration::GcColor(const LFX_Components& colour) {
    const auto [r, g, b] = colour;
    return direct_ ? RX_gc_color_flat(r, g, b) : Statement("gc_color", {Reals({r, g, b})});
}

bool LFX_RendrixGeneration::GcColorEdgeBlend(const LFX_Components& edge,
                                             const LFX_Components& inside) {
    const auto [r0, g0, b0] = edge;
    const auto [r1, g1, b1] = inside;
    return direct_ ? RX_gc_color_edge_blend(r0, g0, b0, r1, g1, b1)
                   : Statement("gc_color", {Reals({r0, g0, b0, r1, g1, b1})});
}

bool LFX_RendrixGeneration::GcTile(const LFX_Value& tile, LFX_Point at) {
    return direct_ ? RX_gc_tile(tile.As<tile_image*>(), at.x, at.y)
                   : Statement("gc_color", {tile.number(), Reals({at.x, at.y})});
}

bool LFX_RendrixGeneration::GcCspace(const std::string& name) {
    return direct_ ? RX_gc_cspace(name.c_str()) : Statement("gc_cspace", {Quoted(name)});
}

bool LFX_RendrixGeneration::GcOpacity(double opacity) {
    return direct_ ? RX_gc_opacity_flat(opacity) : Statement("gc_opacity", {Reals({opacity})});
}

bool LFX_RendrixGeneration::GcOpacityEdgeBlend(double edge, double inside) {
    return direct_ ? RX_gc_opacity_edge_blend(edge, inside)
                   : Statement("gc_opacity", {Reals({edge, inside})});
}

bool LFX_RendrixGeneration::GcDrawStyle(int style) {
    if (direct_)
        return RX_gc_draw_style(style);
    if (style < 0 || style >= std::ssize(draw_style_names))
        SetError(LFX_error_generation_value);
    return !error_ && Statement("gc_draw_style", {Quoted(draw_style_names[style])});
}

bool LFX_RendrixGeneration::GcStrokeWidth(double width) {
    return direct_ ? RX_gc_stroke_width(width) : Statement("gc_stroke_width", {Reals({width})});
}

bool LFX_RendrixGeneration::GcSetAntialiasing(bool on) {
    return direct_ ? RX_gc_set_antialiasing(on)
                   : Statement("gc_set_antialiasing", {std::to_string(on)});
}

// The matrix.

bool LFX_RendrixGeneration::SaveMatrix() {
    return direct_ ? RX_save_matrix() : Statement("save_matrix");
}

bool LFX_RendrixGeneration::RestoreMatrix() {
    return direct_ ? RX_restore_matrix() : Statement("restore_matrix");
}

bool LFX_RendrixGeneration::ConcatMatrix(const RX_Matrix& m) {
    if (direct_)
        return RX_concat_matrix(m.a, m.b, m.c, m.d, m.e, m.f);
    return Statement("concat_matrix",
                     {"[struct a=" + Reals({m.a}) + ",b=" + Reals({m.b}) + ",c=" + Reals({m.c}) +
                      ",d=" + Reals({m.d}) + ",tx=" + Reals({m.e}) + ",ty=" + Reals({m.f}) + "]"});
}

bool LFX_RendrixGeneration::CurrentMatrix(RX_Matrix& matrix) {
    return direct_ && RX_current_matrix(&matrix);
}

bool LFX_RendrixGeneration::Translate(LFX_Vector by) {
    return direct_ ? RX_translate(by.x, by.y) : Statement("translate", {Coordinates({by.x, by.y})});
}

bool LFX_RendrixGeneration::Scale(double sx, double sy) {
    return direct_ ? RX_scale(sx, sy) : Statement("scale", {Reals({sx, sy})});
}

bool LFX_RendrixGeneration::Rotate(double angle) {
    if (std::abs(angle) < smallest_rotation)
        return true;
    return direct_ ? RX_rotate(angle) : Statement("rotate", {Reals({angle})});
}

// Paths.

bool LFX_RendrixGeneration::Move(LFX_Point to) {
    return direct_ ? RX_move(to.x, to.y) : Statement("move", {Coordinates({to.x, to.y})});
}

bool LFX_RendrixGeneration::Line(LFX_Point to) {
    return direct_ ? RX_line(to.x, to.y) : Statement("line", {Coordinates({to.x, to.y})});
}

bool LFX_RendrixGeneration::Rline(LFX_Vector by) {
    return direct_ ? RX_rline(by.x, by.y) : Statement("rline", {Coordinates({by.x, by.y})});
}

bool LFX_RendrixGeneration::Curve(LFX_Point out, LFX_Point in, LFX_Point to) {
    return direct_ ? RX_curve(out.x, out.y, in.x, in.y, to.x, to.y)
                   : Statement("curve", {Coordinates({out.x, out.y, in.x, in.y, to.x, to.y})});
}

bool LFX_RendrixGeneration::Arc(const LFX_Circle& circle, double start, double end,
                                bool clockwise) {
    const auto [x, y] = circle.centre;
    return direct_ ? RX_arc(x, y, circle.radius, start, end, clockwise)
                   : Statement(clockwise ? "arc_cw" : "arc_acw",
                               {Coordinates({x, y, circle.radius, start, end})});
}

bool LFX_RendrixGeneration::Rect(LFX_Point corner, double width, double height) {
    return direct_ ? RX_rect(corner.x, corner.y, width, height)
                   : Statement("rect", {Coordinates({corner.x, corner.y, width, height})});
}

bool LFX_RendrixGeneration::EndEdge(bool open) {
    return direct_ ? RX_end_edge(open) : Statement(open ? "finish_edge" : "close_edge");
}

LFX_Value LFX_RendrixGeneration::Path() {
    return direct_ ? Made(RX_path()) : Call("path");
}

// Drawing and composing. The library answers null, without an error, to a gob that is null.

LFX_Value LFX_RendrixGeneration::PageFill() {
    return direct_ ? Made(RX_page_fill()) : Call("page_fill");
}

LFX_Value LFX_RendrixGeneration::Image(const std::string& path) {
    return direct_ ? Made(RX_image(path.c_str())) : Call("image", {QuotedPath(path)});
}

LFX_Value LFX_RendrixGeneration::ImageCmap(const std::string& path, const std::string& profile) {
    if (!direct_)
        return Call("image", {QuotedPath(path), "make_cmap(" + QuotedPath(profile) + ")"});
    RX_Cmap* map = RX_load_cmap(profile.c_str());
    return Made(map ? RX_image_cmap(path.c_str(), map) : nullptr);
}

LFX_Value LFX_RendrixGeneration::Draw(const LFX_Value& gob) {
    return direct_ ? Made(RX_draw(gob.gob())) : Call("draw", {gob.number()});
}

LFX_Value LFX_RendrixGeneration::Composite(const LFX_Value& a, int operation, const LFX_Value& b) {
    if (direct_)
        return Made(a && b ? RX_composite(a.gob(), operation, b.gob()) : nullptr);
    if (operation >= 0 && operation < std::ssize(operator_names))
        return Record(LFX_Expressions::infix, operator_names[operation], {a.number(), b.number()});
    SetError(LFX_error_generation_value);
    return {};
}

LFX_Value LFX_RendrixGeneration::CompositeTernary(int code, const LFX_Value& a, const LFX_Value& b,
                                                  const LFX_Value& c) {
    if (direct_)
        return Made(a && b && c ? RX_composite_ternary(code, a.gob(), b.gob(), c.gob()) : nullptr);
    return Call("composite_ternary", {std::to_string(code), a.number(), b.number(), c.number()});
}

LFX_Value LFX_RendrixGeneration::ConcatGobs(const LFX_Value& a, const LFX_Value& b) {
    return direct_ ? Made(a && b ? RX_concat_gobs(a.gob(), b.gob()) : nullptr)
                   : Record(LFX_Expressions::infix, "+", {a.number(), b.number()});
}

bool LFX_RendrixGeneration::Render(const LFX_Value& gob) {
    last_rendered_ = gob.number();
    return direct_ ? RX_render(gob.gob()) : Statement("objs[\"layer\"]=", {gob.number()});
}

bool LFX_RendrixGeneration::NewTile(double width, double height) {
    return direct_ ? RX_new_tile(width, height) : Statement("new_tile", {Reals({width, height})});
}

LFX_Value LFX_RendrixGeneration::RenderTile(const LFX_Value& gob) {
    return direct_ ? Made(RX_render_tile(gob.gob())) : Call("render_tile", {gob.number()});
}

void LFX_RendrixGeneration::IncRef(const LFX_Value& gob) {
    if (gob.gob())
        RX_inc_ref_gob(gob.gob());
}

void LFX_RendrixGeneration::DecRef(const LFX_Value& gob_or_tile) {
    if (gob_or_tile.gob())
        RX_dec_ref_gob(gob_or_tile.gob());
    else if (tile_image* tile = gob_or_tile.As<tile_image*>())
        RX_drop_tile(tile);
}

// Colour maps and filters.

LFX_Value LFX_RendrixGeneration::DoubleArray(std::span<const double> values) {
    if (direct_)
        return Made(values.data());
    std::string text;
    for (const double value : values)
        text.append(text.empty() ? "" : ",")
            .append(Reals({value}, value == 0 || value == 1 ? 1 : 6));
    if (text.size() > longest_array)
        SetError(LFX_error_generation_overflow);
    return Record(LFX_Expressions::boxed, "array", {text});
}

LFX_Value LFX_RendrixGeneration::FloatArray(std::span<const float> values) {
    return direct_ ? Made(values.data())
                   : DoubleArray(std::vector<double>(values.begin(), values.end()));
}

LFX_Value LFX_RendrixGeneration::Func(const std::string& name,
                                      RX_ConvertColour same_for_direct_mode) {
    return direct_ ? Made(same_for_direct_mode) : Record(LFX_Expressions::boxed, "func", {name});
}

LFX_Value LFX_RendrixGeneration::MakeCmap(const std::string& space, const LFX_Value& function,
                                          const LFX_Value& table, int input_channels,
                                          int output_channels) {
    if (direct_)
        return Made(RX_make_cmap(space.c_str(), function.As<RX_ConvertColour>(),
                                 const_cast<double*>(table.As<const double*>()), input_channels,
                                 output_channels));
    const std::string side = Quoted(space) + ",NULL";
    return Call("make_cmap", {side, side, function.number(), table.number()});
}

LFX_Value LFX_RendrixGeneration::Cmap(const LFX_Value& gob, const LFX_Value& map, int flag) {
    return direct_ ? Made(RX_cmap(gob.gob(), map.As<RX_Cmap*>(), flag))
                   : Call("cmap", {gob.number(), map.number(), std::to_string(flag)});
}

LFX_Value LFX_RendrixGeneration::MatrixCmap(const LFX_Value& gob, const LFX_Value& matrix,
                                            int flag) {
    return direct_ ? Made(RX_matrix_cmap(gob.gob(), matrix.As<const double*>(), flag))
                   : Cmap(gob, matrix, flag);
}

LFX_Value LFX_RendrixGeneration::UnsharpMask(const LFX_Value& gob, int in_device_space,
                                             double radius, double amount, double low, double high,
                                             int channels, int flag) {
    if (direct_)
        return Made(
            RX_unsharp_mask(gob.gob(), in_device_space, radius, amount, low, high, channels, flag));
    std::string chosen;
    for (int channel = 0; channel < 4; channel++)
        if (channels & (8 >> channel))
            chosen.append(chosen.empty() ? "" : ",").append(std::to_string(channel));
    return Call("unsharp_mask",
                {gob.number(), std::to_string(in_device_space), Reals({radius, amount, low, high}),
                 "[set " + chosen + "]", std::to_string(flag)});
}

// What only a text can say.

LFX_Value LFX_RendrixGeneration::Scope() {
    return Call("scope");
}

LFX_Value LFX_RendrixGeneration::Scope(const LFX_Value& scope) {
    return direct_ ? LFX_Value{} : Call("scope", {scope.number()});
}

LFX_Value LFX_RendrixGeneration::Struct() {
    return Call("struct");
}

void LFX_RendrixGeneration::Comment(const std::string& text) {
    Record(LFX_Expressions::plain, {}, {"/* " + text + " */\n"});
}

void LFX_RendrixGeneration::FreeText(std::string_view format,
                                     std::initializer_list<Insert> inserts) {
    if (direct_)
        return;
    std::string text;
    const Insert* next = inserts.begin();
    for (size_t at = 0; at < format.size(); at++) {
        if (format[at] != '%' || at + 1 == format.size())
            text += format[at];
        else if (const char letter = format[++at];
                 std::string_view("Odfs").find(letter) == text.npos)
            text.append({'%', letter});
        else
            text += InsertText(letter, next == inserts.end() ? nullptr : next++);
    }
    Record(LFX_Expressions::plain, {}, {text});
}

std::string LFX_RendrixGeneration::InsertText(char letter, const Insert* insert) {
    const auto* value = std::get_if<LFX_Value>(insert);
    if (letter == 'O' && value && expressions_.Has(value->number()))
        return expressions_.UseByName(value->number());
    if (const auto* integer = std::get_if<int>(insert); letter == 'd' && integer)
        return std::to_string(*integer);
    if (const auto* real = std::get_if<double>(insert); letter == 'f' && real)
        return Reals({*real});
    if (const auto* text = std::get_if<std::string>(insert); letter == 's' && text)
        return *text;
    SetError(LFX_error_generation_argument);
    return {};
}
