#include "albumist/gob/image_gob.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"

UT_Rect O_PlacedGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    return UnitSquare().Multiply(matrix).GetUnitSquareBounds();
}

void O_PlacedGob::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    box_.emplace();
    box_->SetFromMatrix(UnitSquare());
    box_->PrepareReshape(rect, rules);
}

void O_PlacedGob::Reshape(double t) {
    if (!box_)
        ThrowGobError("%s not prepared for reshaping", kind_);
    Transform(box_->Reshape(t));
    box_.reset();
}

O_ReshapeMapFuncBounds O_PlacedGob::GetReshapeBounds() const {
    if (!box_)
        ThrowGobError("%s not prepared for reshape bounds.", kind_);
    return box_->GetReshapeMapBounds();
}

// ---- Pictures

O_ImageGob::O_ImageGob(std::string path, double width, double height, const UT_Matrix& placement)
    : O_PlacedGob("Image", {.xmax = width, .ymax = height}, placement), path_(std::move(path)) {}

RC_Ptr<O_ImageGob> O_ImageGob::Create(std::string path, double width, double height,
                                      const UT_Matrix& place) {
    // A photo whose size is not known still has its place.
    width = UT_NonZero(width);
    height = UT_NonZero(height);
    const UT_Matrix placement = UT_Matrix::Scale(1 / width, 1 / height).Multiply(place);
    return RC_Make<O_ImageGob>(std::move(path), width, height, placement);
}

RC_Ptr<O_ImageGob> O_ImageGob::FromScript(const ici::Value& structure, O_KitReader& reader) {
    const double width = description::Real(structure, "dh"_key);
    const double height = description::Real(structure, "dv"_key);
    std::string path = reader.MovedPath(ICI_Fetch(structure, "fname"_key));
    return RC_Make<O_ImageGob>(std::move(path), width, height, description::Matrix(structure));
}

void O_ImageGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    out.Write("save_matrix();\nconcat_matrix(", placement(), ");\n");
    if (!path_.empty())
        EmbedFile(out, path_);
    out.SetImageTransformStyle("box", 1, 1, true);
    if (path_.empty())
        out.Write(slot, " = ng;\n");
    else
        out.Write(slot, " = draw(image(", O_Quoted{path_}, "));\n");
    out.Write("restore_matrix();\n");
}

// ---- Pieces of page text

O_ScriptSegmentGob::O_ScriptSegmentGob(std::string text, std::string result_name,
                                       const UT_Rect& rect)
    : O_PlacedGob("Script", rect, {}), text_(std::make_shared<std::string>(std::move(text))),
      result_name_(std::move(result_name)) {}

RC_Ptr<O_ScriptSegmentGob> O_ScriptSegmentGob::Create(std::string text, std::string result_name,
                                                      const UT_Rect& rect) {
    if (result_name.empty() || rect == UT_Rect())
        ThrowGobError("Required parameter not received.\n");
    return RC_Make<O_ScriptSegmentGob>(std::move(text), std::move(result_name), rect);
}

void O_ScriptSegmentGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    out.Write("save_matrix();\nconcat_matrix(", placement(), ");\n{\n", *text_, "\n");
    out.Write(slot, " = ", result_name_, ";\n}\nrestore_matrix();\n");
    out.Reset();
    out.SetColourSpace("Lab");
}
