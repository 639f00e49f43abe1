#include "albumist/gob/gob.h"

#include "albumist/foundation/exception.h"
#include "albumist/gob/art_gob.h"
#include "albumist/gob/call_cache.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/gob/services.h"
#include "platform/base/file.h"

O_Services& O_GetServices() {
    static O_Services services;
    return services;
}

O_Gob::O_Gob() = default;

O_Gob::O_Gob(const O_Gob& other) : ICI_Handle(), settings_(other.settings_) {
    if (other.tag_)
        tag_ = RC_Make<O_GodTag>(*this, &other.tag_->record(), other.tag_->display_matrix());
    if (other.rigid_box_)
        rigid_box_ = std::make_unique<O_ReshapeableBox>(*other.rigid_box_);
}

O_Gob::~O_Gob() {
    DropGodTag();
}

// ---- The tree

RC_Ptr<O_Gob> O_Gob::CloneFor(O_CompositeGob* parent) const {
    RC_Ptr<O_Gob> copy = Clone();
    copy->SetParent(parent);
    return copy;
}

ici::Value O_Gob::DeepCopy() {
    return Clone()->GetScriptObject();
}

size_t O_Gob::MemorySize() const {
    return sizeof(O_Gob) + (tag_ ? tag_->record().MemorySize() : 0);
}

void O_Gob::RemoveFromParent() {
    if (parent_)
        parent_->RemoveChild(this);
}

void O_Gob::ReplaceInParent(O_Gob* old_gob, O_Gob* new_gob) {
    if (!new_gob || !old_gob || !old_gob->parent_)
        ThrowGobError("The VWD node representation is invalid. \n");
    const O_ArtSettings settings = old_gob->settings_;
    old_gob->parent_->ReplaceChild(old_gob, new_gob);
    new_gob->settings_ = settings;
}

void O_Gob::ReportSpecialNodes(O_ArtGob& artwork, bool declare) {
    using Declaration = void (O_ArtGob::*)(O_Gob&, bool);
    static constexpr Declaration declarations[] = {
        &O_ArtGob::DeclareBoundingBox,    &O_ArtGob::DeclareThumbRegion, &O_ArtGob::DeclareHotspot,
        &O_ArtGob::DeclareAutolayoutArea, &O_ArtGob::DeclareUserPhoto,   &O_ArtGob::DeclareUserText,
        &O_ArtGob::DeclareLustraNode};
    static_assert(std::size(declarations) == O_ArtSettings::role_count);
    for (size_t role = 0; role < settings_.roles.size(); role++) {
        const Declaration declaration = declarations[role];
        if (settings_.roles[role])
            (artwork.*declaration)(*this, declare);
    }
}

// ---- Change

void O_Gob::TransformAndNotify(const UT_Matrix& matrix, bool quiet) {
    if (matrix.ApproxEqual({}))
        return;
    Transform(matrix);
    MoveGodTag(matrix);
    if (!quiet && parent_)
        parent_->ChildChanged(matrix);
}

void O_Gob::ApplyColourDiff(const O_ColourDiff& difference, bool apply, bool quiet) {
    if (settings_.recolouring != O_ArtSettings::Recolouring::inherit)
        apply = settings_.recolouring == O_ArtSettings::Recolouring::always;
    ApplyColourDiffToParts(difference, apply);
    DropGodTag();
    if (!quiet && parent_)
        parent_->Invalidate();
}

void O_Gob::Invalidate() {
    DropGodTag();
    if (parent_)
        parent_->Invalidate();
}

// ---- Reshaping

void O_Gob::PrepareReshapeWithSettings(const UT_Rect& rect, O_ReshapeRules inherited) {
    O_ReshapeRules rules = settings_.reshape.rules;
    if (rules.horizontal == O_ReshapeRule::inherit)
        rules.horizontal = inherited.horizontal;
    if (rules.vertical == O_ReshapeRule::inherit)
        rules.vertical = inherited.vertical;

    rigid_box_.reset();
    if (settings_.reshape.restriction == O_ReshapeRestriction::none)
        return PrepareReshape(rect, rules);
    const UT_Rect bounds = GetBoundsUnder({});
    rigid_box_ = std::make_unique<O_ReshapeableBox>();
    rigid_box_->SetFromRect(bounds);
    rigid_box_->PrepareReshape(rect, rules);
}

void O_Gob::ReshapeWithSettings(double t) {
    DropGodTag();
    if (rigid_box_)
        TransformAndNotify(rigid_box_->Reshape(t, settings_.reshape));
    else
        Reshape(t);
}

O_ReshapeMapFuncBounds O_Gob::GetReshapeMapBounds() const {
    return rigid_box_ ? rigid_box_->GetReshapeMapBounds(settings_.reshape) : GetReshapeBounds();
}

// ---- Pictures

void O_Gob::EnsureGodTag() {
    if (!tag_)
        tag_ = O_GodTag::Create(*this);
}

RC_Ptr<O_GodTag> O_Gob::GetGodTag() {
    EnsureGodTag();
    return tag_;
}

void O_Gob::DropGodTag() {
    if (tag_)
        tag_->ForgetGob();
    tag_ = nullptr;
}

void O_Gob::MoveGodTag(const UT_Matrix& matrix) {
    if (tag_)
        tag_->Transform(matrix);
}

void O_Gob::ReportRenderError(std::string_view text) {
    O_RenderErrorListener* albums = O_GetServices().albums;
    if (!albums || !IsScripting())
        return;
    O_Gob* root = this;
    while (root->parent_)
        root = root->parent_;
    try {
        albums->RenderError(static_cast<int32_t>(root->GetScriptObject().serial()), text);
    } catch (const platform::CMemoryException&) {
        throw;
    } catch (const platform::CException&) {
        // The report of one failure must not become a second one.
    }
}

// ---- Page text

UT_Rect O_Gob::GetDrawnBounds() const {
    const platform::ScopedValue whole = O_LustraEffect::WithWholeBounds();
    return GetBoundsUnder({});
}

RC_Ptr<UT_StringBuffer> O_Gob::GenerateScript(bool opaque, bool embed_files,
                                              std::string_view result) const {
    constexpr int first_capacity = 2048;
    RC_Ptr<UT_StringBuffer> text = RC_Make<UT_StringBuffer>(first_capacity);
    O_GCCallCache out(*text, embed_files);
    out.Write("auto m=move, l=line, c=curve;\n");
    out.SetColourSpace("Lab");
    out.SetColour({100, 0, 0});
    // `ng` is the drawing of nothing.
    out.Write("rect(0,0,0,0);\nauto ng;\nng=draw(path());\n");
    out.Write("auto s;\ns = array(ng);\n");
    EmitScript(out, O_Slot{});
    out.Write(result, opaque ? " = " : " := ", O_Slot{}, ";\ns = NULL;\n");
    return text;
}

void O_Gob::EmbedFile(O_GCCallCache& out, std::string_view name) {
    if (!out.embeds_files() || !out.IsNewFile(name))
        return;
    std::error_code error;
    const std::optional<std::string> bytes = platform::ReadFile(name, error);
    if (!bytes)
        ThrowGobError("File error.\n");
    out.Write("auto tf = read_data_init();\n");
    out.Write("load_local_file(", O_Quoted{name}, ", read_data, tf);\n");
    out.Write("#data ", std::to_string(bytes->size()), "\n*", *bytes, "\n#end_data\n");
}
