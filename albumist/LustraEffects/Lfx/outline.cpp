#include "albumist/LustraEffects/Lfx/outline.h"

#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"
#include "albumist/LustraEffects/Lfx/library.h"
#include "platform/classes/application.h"
#include "platform/fonts/font_cache.h"

namespace {

constexpr double text_points = 100;
constexpr double millimetres_per_point = 0.35277777777778;

LFX_EdgeShape PlaceholderCircle() {
    LFX_EdgeShape shape;
    LFX_StockShapes::BuildOutline(shape, LFX_StockShapes::circle, 1, 1, false, 0);
    return shape;
}

LFX_EdgeShape PlaceholderStar() {
    LFX_EdgeShape shape;
    LFX_StockShapes::BuildOutline(shape, LFX_StockShapes::five_pointed_star, 1, 1, false, 0);
    shape.Normalise();
    return shape;
}

} // namespace

LFX_OutlineView::LFX_OutlineView(LFX_EdgeShape shape, std::string name, int size)
    : shape_(std::move(shape)) {
    SetPicture(LFX_ImageData());
    GetPicture()->PrepareOutlinePreview(size);
    GetPicture()->SetFileName(std::move(name));
}

void LFX_Outline::SetKind(int kind) {
    if (std::exchange(kind_, kind) != kind)
        LFX_Modules().NotifyOutlineChanged(LFX_outline_changed);
}

bool LFX_Outline::SetSource(int kind, LFX_EdgeShape shape, std::string name) {
    if (kind < 0 || kind >= kind_count)
        return false;
    Install(kind, std::move(shape), 1, std::move(name));
    return true;
}

bool LFX_Outline::SetKindAspect(int kind, double aspect) {
    const Source* source = FindSource(kind);
    if (!source || source->aspect == aspect)
        return false;
    Install(kind, source->shape, aspect, source->view.name());
    return true;
}

void LFX_Outline::Install(int kind, LFX_EdgeShape shape, double aspect, std::string name) {
    LFX_EdgeShape prepared = LFX_EdgeShape::CopyFrom(shape);
    prepared.ApplyAspect(aspect);
    sources_[kind] = {std::move(shape),
                      LFX_OutlineView(std::move(prepared), std::move(name), LFX_preview_size),
                      aspect};
    LFX_Modules().NotifyOutlineChanged(LFX_outline_changed);
}

const LFX_Outline::Source* LFX_Outline::FindSource(int kind) const {
    return kind >= 0 && kind < kind_count && sources_[kind] ? &*sources_[kind] : nullptr;
}

const LFX_EdgeShape* LFX_Outline::GetSource(int kind) const {
    const Source* source = FindSource(kind);
    return source ? &source->shape : nullptr;
}

const LFX_OutlineView* LFX_Outline::GetView(int kind) const {
    const Source* source = FindSource(kind);
    return source ? &source->view : nullptr;
}

const LFX_EdgeShape* LFX_Outline::GetShape(int kind) const {
    const Source* source = FindSource(kind);
    return source ? &source->view.shape() : nullptr;
}

double LFX_Outline::GetAspect(int kind) const {
    if (kind < 0 || kind >= kind_count)
        return -1;
    return sources_[kind] ? sources_[kind]->aspect : 1;
}

bool LFX_Outline::SetText(std::string words) {
    std::swap(text_, words);
    if (BuildText(GetAspect(text)))
        return true;
    text_ = std::move(words);
    return false;
}

bool LFX_Outline::SetFont(const platform::LogFont& font) {
    font_description_ = font;
    MakeFont();
    return BuildText(1);
}

void LFX_Outline::SetBold(bool bold) {
    bold_ = bold;
    MakeFont();
}

void LFX_Outline::SetItalic(bool italic) {
    italic_ = italic;
    MakeFont();
}

void LFX_Outline::MakeFont() {
    if (font_description_)
        font_ = platform::OpenFontOrSubstitute({font_description_->face, bold_ ? 700 : 400, italic_,
                                                font_description_->character_set});
}

bool LFX_Outline::BuildText(double aspect) {
    if (!font_) {
        platform::AfxMessageBox("No font loaded yet.");
        return false;
    }
    if (text_.empty())
        text_ = "Text";
    auto shape = LFX_TextShape(*font_, text_);
    if (!shape)
        return false;
    if (alignment_ != LFX_Alignment::none && text_.find_first_of("\n\r") != text_.npos)
        shape->AlignLines(alignment_, font_->metrics().units_per_em);
    shape->Normalise();
    shape->Scale(text_points * millimetres_per_point, text_points * millimetres_per_point);
    Install(text, std::move(*shape), aspect, font_description_->face);
    return true;
}

bool LFX_Outline::SetStockType(int type) {
    if (type == stock_type_)
        return false;
    const int old_type = std::exchange(stock_type_, type);
    if (BuildStock(1))
        return true;
    stock_type_ = old_type;
    return false;
}

bool LFX_Outline::SetHollow(bool hollow) {
    return std::exchange(hollow_, hollow) != hollow && BuildStock(GetAspect(stock));
}

bool LFX_Outline::SetInnerSize(double percent) {
    return std::exchange(inner_size_, percent) != percent && BuildStock(GetAspect(stock));
}

bool LFX_Outline::BuildStock(double aspect) {
    if (stock_type_ < 0 || stock_type_ >= LFX_StockShapes::outline_count) {
        platform::AfxMessageBox("Invalid stock outline type " + std::to_string(stock_type_) + ".");
        return false;
    }
    LFX_EdgeShape shape;
    LFX_StockShapes::BuildOutline(shape, stock_type_, 1, 1, hollow_, inner_size_);
    shape.Normalise();
    Install(stock, std::move(shape), aspect,
            std::string(LFX_StockShapes::OutlineName(stock_type_)));
    return true;
}

bool LFX_Outline::IsLoaded(Kind kind, const std::string& path) const {
    return sources_[kind] && sources_[kind]->view.name() == path;
}

bool LFX_Outline::LoadPostScriptOutline(const std::string& path) {
    return !IsLoaded(postscript, path) && SetSource(postscript, PlaceholderCircle(), path);
}

bool LFX_Outline::LoadKitOutline(const std::string& path) {
    return !IsLoaded(kit, path) && SetSource(kit, PlaceholderStar(), path);
}

bool LFX_Outline::ReadShapeText(const std::string& path) {
    LFX_EdgeShape shape;
    if (!shape.ReadShapeText(path))
        return false;
    shape.Normalise();
    return SetSource(kit, std::move(shape), path);
}

void LFX_Outline::LoadDefaults() {
    const std::string& folder = LFX_Library::Instance()->folders().outlines;
    Install(postscript, PlaceholderCircle(), GetAspect(postscript), folder + "\\default.ps");
    Install(kit, PlaceholderStar(), GetAspect(kit), folder + "\\default.kit");
    font_description_ = {.face = "Arial", .height = 12, .character_set = platform::ansi_charset};
    MakeFont();
    if (!BuildText(GetAspect(text)))
        LFX_Errors().Set(LFX_error_loading, "default text string " + text_);
    BuildStock(GetAspect(stock));
}
