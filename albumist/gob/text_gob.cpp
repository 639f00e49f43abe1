#include "albumist/gob/text_gob.h"

#include <algorithm>

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"

namespace {

// The characters go in as numbers, so that no text can end a string.
void EmitCharacters(O_GCCallCache& out, const O_TextRun& run) {
    constexpr int first_of_two_units = 0x10000;
    out.Write("text(utf([array ");
    for (const char32_t character : run.codes) {
        const int code = static_cast<int>(character), beyond = code - first_of_two_units;
        if (beyond < 0)
            out.Write(code, ", ");
        else
            out.Write(0xD800 + (beyond >> 10), ", ", 0xDC00 + (beyond & 0x3FF), ", ");
    }
    out.Write("], \"Unicode\"), [array ");
    for (const double advance : run.advances)
        out.Write(advance, ", ");
    out.Write("]);\n");
}

void EmitRunStart(O_GCCallCache& out, const O_TextRun& run) {
    out.Write("m(", UT_Point{run.x_start, -run.baseline}, ");\n");
}

// A face without a bold font is drawn twice, filled and with a line round its letters.
void EmitEmphasisedRun(O_GCCallCache& out, const O_TextRun& run, O_Slot slot, const char* join) {
    constexpr double points_in_a_millimetre = 72 / 25.4, share_of_size = 0.0125;
    out.SetDrawStyle("stroked");
    out.SetStrokeWidth(std::min(1.0, run.size * points_in_a_millimetre * share_of_size));
    out.SetDash(0); // The frame round the text may have been stitched.
    out.SetFontDrawStyle(true);
    EmitRunStart(out, run);
    out.Write("auto first_draw;\nfirst_draw=");
    EmitCharacters(out, run);
    out.Write(slot, join, "draw(first_draw);\n");
    out.SetFontDrawStyle(false);
    EmitRunStart(out, run);
    out.Write(slot, ":=");
    EmitCharacters(out, run);
    out.SetFontDrawStyle(true);
    out.SetDrawStyle("odd_even");
}

void EmitRun(O_GCCallCache& out, const O_TextRun& run, O_Slot slot, const char* join) {
    // What stands in for a face that is not installed is bold by itself.
    const bool is_emphasised =
        run.bold && run.is_installed && !Typeset_FontExists(run.face_in_use, /*need_bold=*/true);
    // Asked for bold, the library would thicken such a face too, and the letters would clog.
    out.SetFont(run.face_in_use, run.requested_face, run.bold && !is_emphasised, run.italic,
                run.size);
    if (is_emphasised)
        return EmitEmphasisedRun(out, run, slot, join);
    EmitRunStart(out, run);
    out.Write(slot, join);
    EmitCharacters(out, run);
}

} // namespace

O_TextGob::O_TextGob(const O_TextGob& other)
    : O_DrawableGob(other), placement_(other.placement_), box_(other.box_),
      results_(other.results_) {
    if (other.outline_)
        outline_ = RC_Make<O_ShapeGob>(*other.outline_);
}

const O_TypesetResults& O_TextGob::GetTypesetResults() const {
    if (!results_)
        results_ = O_TypesetResults::FromEngineLists(Typeset());
    return *results_;
}

UT_Matrix O_TextGob::GetTextRegion() const {
    return UT_Matrix::UnitSquareTo(GetTypesetResults().GetExtents()).Multiply(placement_);
}

UT_Rect O_TextGob::GetShapeBounds(const UT_Matrix& matrix) const {
    return GetTextRegion().Multiply(matrix).GetUnitSquareBounds();
}

std::span<const O_Edge> O_TextGob::GetEdges() const {
    if (!outline_) {
        outline_ = GetTypesetResults().MakeOutlineShape();
        outline_->TransformAndNotify(placement_);
    }
    return outline_->GetEdges();
}

int O_TextGob::CountLines() const {
    int count = 0;
    double last_baseline = 0;
    for (const O_TextRun& run : GetTypesetResults().runs()) {
        if (!UT_ApproxLessOrEqual(run.baseline, last_baseline)) {
            count++;
            last_baseline = run.baseline;
        }
    }
    return count;
}

double O_TextGob::GetBaselineSpan() const {
    const std::vector<O_TextRun>& runs = GetTypesetResults().runs();
    if (runs.empty())
        return 0;
    return (runs.back().baseline - runs.front().baseline) * placement_.UnitSquareHeight();
}

bool O_TextGob::EmitPath(O_GCCallCache& out, O_Slot slot) const {
    const O_TypesetResults& results = GetTypesetResults();
    if (results.runs().empty())
        return false; // Rules only come with runs.
    out.Write("save_matrix();\nconcat_matrix(", placement_, ");\n");
    for (const O_TextRun& run : results.runs())
        EmitRun(out, run, slot, &run == &results.runs().front() ? "=" : ":=");
    for (const O_TextRule& rule : results.rules()) {
        const auto [a, b, c, d] = rule.GetQuad();
        out.Write("m(", a, ");\nl(", b, ");\nl(", c, ");\nl(", d, ");\nclose_edge();\n");
        out.Write(slot, ":=path();\n");
    }
    out.Write("restore_matrix();\n");
    return true;
}

// ---- Change

size_t O_TextGob::MemorySize() const {
    size_t bytes = O_DrawableGob::MemorySize() + (outline_ ? outline_->MemorySize() : 0);
    if (results_)
        for (const O_TextRun& run : results_->runs())
            bytes += sizeof(run) + run.codes.size() * (sizeof(char32_t) + sizeof(double));
    return bytes;
}

void O_TextGob::Invalidate() {
    outline_ = nullptr;
    O_DrawableGob::Invalidate();
}

void O_TextGob::MoveText(const UT_Matrix& matrix) {
    placement_ *= matrix;
    if (outline_)
        outline_->TransformAndNotify(matrix);
}

void O_TextGob::Transform(const UT_Matrix& matrix) {
    MoveText(matrix);
    O_DrawableGob::Transform(matrix);
}

void O_TextGob::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    const UT_Rect extents = GetTypesetResults().GetExtents();
    const UT_Rect block = {.xmax = extents.Width(), .ymin = -extents.Height()};
    box_.emplace();
    box_->SetFromMatrix(UT_Matrix::UnitSquareTo(block).Multiply(placement_));
    box_->PrepareReshape(rect, rules);
    O_DrawableGob::PrepareReshape(rect, rules);
}

void O_TextGob::Reshape(double t) {
    if (!box_)
        ThrowGobError("Text not prepared for reshaping");
    MoveText(box_->Reshape(t));
    box_.reset();
    O_DrawableGob::Reshape(t);
}

O_ReshapeMapFuncBounds O_TextGob::GetReshapeBounds() const {
    if (!box_)
        ThrowGobError("Text not prepared for reshape bounds.");
    return box_->GetReshapeMapBounds();
}

// ---- Rich text

O_RTFGob::O_RTFGob(std::string rtf, double width, double line_spacing, double tab_interval)
    : rtf_(std::make_shared<std::string>(std::move(rtf))), width_(width),
      line_spacing_(line_spacing), tab_interval_(tab_interval) {}

RC_Ptr<O_RTFGob> O_RTFGob::Create(std::string rtf, double width, double line_spacing,
                                  double tab_interval) {
    if (width < 0 || UT_ApproxLessOrEqual(line_spacing, 0))
        ThrowGobError("Bad input to RTF object creation");
    return RC_Make<O_RTFGob>(std::move(rtf), width, line_spacing, tab_interval);
}

RC_Ptr<O_RTFGob> O_RTFGob::FromScript(const ici::Value& structure, O_KitReader& reader) {
    using description::Real;
    std::string rtf(ICI_2string(ICI_Fetch(structure, "rtf"_key)));
    constexpr size_t points_of_a_letter = 10;
    reader.Spend(points_of_a_letter * rtf.size());
    const double width = Real(structure, "dh"_key), height = Real(structure, "dv"_key);
    const double tab_interval = Real(structure, "default_tabs"_key);
    RC_Ptr<O_RTFGob> text = RC_Make<O_RTFGob>(std::move(rtf), width, 1, tab_interval);
    text->fixed_height_ = height;
    text->GetTypesetResults(); // A damaged text is the kit's failure, not that of its first use.
    // A kit places the lower corner of the box, and text hangs from the upper one.
    text->Transform(UT_Matrix::Translation(0, height).Multiply(description::Matrix(structure)));
    text->ReadDrawEffect(structure, reader);
    return text;
}

UT_Rect O_RTFGob::GetBounds() const {
    if (fixed_height_ <= 0)
        return O_TextGob::GetBounds();
    const UT_Rect box = {.xmax = width_, .ymin = -fixed_height_};
    return UT_Matrix::UnitSquareTo(box).Multiply(placement()).GetUnitSquareBounds();
}

typeset::Setting O_RTFGob::Typeset() const {
    auto setting = Typeset_TypesetRTF(*rtf_, width_, tab_interval_, line_spacing_);
    if (!setting)
        ThrowGobError("%s", Typeset_TellTooLong(*rtf_).value_or("Typesetting failure").c_str());
    return std::move(*setting);
}

// ---- Plain text

RC_Ptr<O_SimpleTextGob> O_SimpleTextGob::Create(std::string text, typeset::PlainFont font) {
    if (font.half_points < 1)
        ThrowGobError("Bad input for simple text creation");
    return RC_Make<O_SimpleTextGob>(std::move(text), std::move(font));
}

typeset::Setting O_SimpleTextGob::Typeset() const {
    auto setting = Typeset_TypesetSimpleText(text_, font_, /*width=*/-1);
    if (!setting)
        ThrowGobError("Simple typesetting failure");
    return std::move(*setting);
}
