#include "albumist/gob/natives.h"

#include "albumist/foundation/script_native.h"
#include "albumist/gob/colour_adjustments.h"
#include "albumist/gob/description.h"
#include "albumist/gob/fill_stroke_effect.h"
#include "albumist/gob/frame_gobs.h"
#include "albumist/gob/image_gob.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/gob/shape_gob.h"
#include "albumist/gob/text_gob.h"

namespace {
namespace gob_natives {

using ici::Call;
using ici::Value;

// Checks the arguments, of which those from `least` on may be left out.
void Check(Call& call, std::string_view letters, size_t least = SIZE_MAX) {
    const size_t count = std::clamp(call.count(), std::min(least, letters.size()), letters.size());
    call.take(std::string(letters.substr(0, count)).c_str());
}

// The object in a handle, which must be of that class.
template <class T>
T& As(const Value& handle, const char* refusal) {
    T* object = ICI_GetHandle<T>(handle);
    if (!object)
        ThrowGobError("%s", refusal);
    return *object;
}

// For the functions that take one handle, and those that may take a matrix after it.
template <class T>
T& Only(Call& call, const char* refusal) {
    Check(call, "h");
    return As<T>(call[0], refusal);
}
template <class T>
std::pair<T&, UT_Matrix> WithMatrix(Call& call, const char* refusal) {
    Check(call, "hd", 1);
    return {As<T>(call[0], refusal), call.count() > 1 ? description::Matrix(call[1]) : UT_Matrix()};
}

Value HandleOf(const RC_Ptr<ICI_Handle>& object) {
    return object ? object->GetScriptObject() : Value();
}

// ---- Making

Value ogob_CreateGroupGob(Call& call) {
    Check(call, "oa", 1);
    const RC_Ptr<O_GroupGob> group = O_GroupGob::Create();
    group->SetOperator(call[0]);
    for (size_t i = 0; call.count() > 1 && i < call[1].size(); i++) {
        if (!ICI_GetHandle(call[1].at(i)))
            ThrowGobError("ogob_CreateGroupGob: non-handle child");
        group->AddChild(&As<O_Gob>(call[1].at(i), "ogob_CreateGroupGob: non-gob child"));
    }
    return HandleOf(group);
}

Value ogob_CreateImageGob(std::string_view path, double width, double height, Value place) {
    return HandleOf(O_ImageGob::Create(std::string(path), description::Finite(width),
                                       description::Finite(height), description::Matrix(place)));
}

Value ogob_CreateShapeGob(Call& call) {
    Check(call, "d", 0);
    const RC_Ptr<O_ShapeGob> shape = O_ShapeGob::Create();
    if (call.count() > 0)
        shape->AddEdge(O_Edge::FromScript(call[0]));
    return HandleOf(shape);
}

Value ogob_CreateRTFGob(Call& call) {
    const bool has_effect = call.count() > 4;
    Check(call, has_effect ? "sffoi" : "sfff", 2);
    const double line_spacing = call.count() > 2 ? call[2].real() : 1.0;
    const double tab_interval = call.count() == 4 ? call[3].real() : -1.0;
    const RC_Ptr<O_RTFGob> text =
        O_RTFGob::Create(std::string(call[0].text()), call[1].real(), line_spacing, tab_interval);
    if (has_effect)
        text->SetLustraEffect(L4A_ReadLustraFile(call[3]));
    return HandleOf(text);
}

// The font is in the parameters too, as far as they give it: face, size (in half points), bold and
// italic.
Value ogob_CreateLustredTextGob(std::string_view characters, Value parameters) {
    const std::string effect_file = L4A_ReadLustraFile(parameters);
    typeset::PlainFont font;
    if (const Value face = ICI_Fetch(parameters, "face"_key); !face.is_null())
        font.face = ICI_2string(face);
    if (const Value size = ICI_Fetch(parameters, "size"_key); !size.is_null())
        font.half_points = ICI_2int(size);
    font.bold = ICI_Fetch(parameters, "bold"_key).is_true();
    font.italic = ICI_Fetch(parameters, "italic"_key).is_true();
    const RC_Ptr<O_SimpleTextGob> text = O_SimpleTextGob::Create(std::string(characters), font);
    text->SetLustraEffect(effect_file);
    return HandleOf(text);
}

Value ogob_CreateCscAdjustment(Call& call) {
    Check(call, "sh", 1);
    const auto adjustment = RC_Make<O_CscAdjustmentGob>(call[0].text());
    if (call.count() > 1)
        adjustment->SetChild(&As<O_Gob>(call[1], "ogob_CreateCscAdjustment: child not gob"));
    return HandleOf(adjustment);
}

Value ogob_CreateColourAdjustment(Call& call) {
    Check(call, "oooh", 3);
    const auto slider = [&](size_t index) {
        return call[index].is(ici::Kind::Float) ? description::Real(call[index]) : 0.0;
    };
    const auto adjustment = RC_Make<O_ColourAdjustmentGob>();
    adjustment->SetBrightnessContrastColour(slider(0), slider(1), slider(2));
    if (call.count() > 3)
        adjustment->SetChild(&As<O_Gob>(call[3], "ogob_CreateColourAdjustment: child not gob"));
    return HandleOf(adjustment);
}

Value ogob_CreateFillStrokeEffect(Call& call) {
    Check(call, "hh", 0);
    const RC_Ptr<O_FillStrokeEffect> effect = O_FillStrokeEffect::Create();
    if (call.count() > 0)
        effect->SetFill(&As<O_Fill>(call[0], "ogob_CreateFillStrokeEffect: bad fill"));
    if (call.count() > 1)
        effect->SetStroke(&As<O_Stroke>(call[1], "ogob_CreateFillStrokeEffect: bad stroke"));
    return HandleOf(effect);
}

// Here the opacity is from 0 to 1.
Value ogob_CreateFlatFill(script::Array colour) {
    return HandleOf(
        O_FlatFill::FromColour({O_LabColour::FromScript(colour), description::RealAt(colour, 3)}));
}

Value og_CreateGobFromICIStruct(Call& call) {
    Check(call, "oooh", 3);
    O_CompositeGob* parent = nullptr;
    if (call.count() > 3)
        parent = &As<O_CompositeGob>(call[3], "og_CreateFromICIStruct: bad parent");
    return HandleOf(O_Gob::FromScript(call[0], call[1], call[2], parent));
}

Value og_MakeCopy(Call& call) {
    Check(call, "hh", 1);
    if (call.count() == 1)
        return HandleOf(As<O_Gob>(call[0], "og_MakeCopy: no gob passed").Clone());
    constexpr const char* refusal = "og_GetMakeCopy: bad parameters";
    O_CompositeGob& parent = As<O_CompositeGob>(call[1], refusal);
    const RC_Ptr<O_Gob> copy = As<O_Gob>(call[0], refusal).Clone();
    parent.Watch(*copy);
    return HandleOf(copy);
}

// ---- Any gob

void og_MakeGodTag(Call& call) {
    Only<O_Gob>(call, "og_MakeGodTag: no gob passed").EnsureGodTag();
}

void og_Transform(Call& call) {
    Check(call, "hd");
    As<O_Gob>(call[0], "og_GetTransform: no gob passed")
        .TransformAndNotify(description::Matrix(call[1]));
}

UT_Rect og_GetBounds(Call& call) {
    const auto [gob, matrix] = WithMatrix<O_Gob>(call, "og_GetBounds: no gob passed");
    return gob.GetBoundsUnder(matrix);
}

UT_Rect og_GetDrawnBounds(Call& call) {
    return Only<O_Gob>(call, "og_GetDrawnBounds: no gob passed").GetDrawnBounds();
}

UT_Matrix og_GetUsqmx(Call& call) {
    const auto [artwork, matrix] = WithMatrix<O_ArtGob>(call, "og_GetUsqmx: no gob passed");
    return artwork.GetArtworkUsqmx(matrix);
}

Value og_GenerateScript(Call& call) {
    Check(call, "hiis", 3);
    const O_Gob& gob = As<O_Gob>(call[0], "og_GenerateScript: no gob passed");
    const std::string_view result = call.count() > 3 ? call[3].text() : "page";
    return call.ici.make_string(
        gob.GenerateScript(call[1].is_true(), call[2].is_true(), result)->GetText());
}

UT_Matrix oag_GetDrawnUsqmx(Call& call) {
    return Only<O_ArtGob>(call, "oag_GetDrawnUsqmx: no art gob").GetDrawnUsqmx();
}

Value og_FindPageBorderGob(Call& call) {
    return HandleOf(Only<O_Gob>(call, "og_FindPageBorderGob: not gob").FindPageBorder());
}

Value og_FindPhotoFrameGob(Call& call) {
    return HandleOf(Only<O_Gob>(call, "og_FindPhotoFrameGob: not gob").FindPhotoFrame());
}

Value og_FindTextFrameGob(Call& call) {
    return HandleOf(Only<O_Gob>(call, "og_FindTextFrameGob: not gob").FindTextFrame());
}

Value og_FindClipartGob(Call& call) {
    return HandleOf(Only<O_Gob>(call, "og_FindClipartGob: not gob").FindClipart());
}

// The number by which a render error names a gob is the serial of its handle.
bool og_IsGobPtrEqual(Call& call) {
    Check(call, "hi");
    return static_cast<int32_t>(call[0].serial()) == call[1].integer();
}

// ---- Shapes and texts

void osg_AddEdge(Call& call) {
    Check(call, "hd");
    As<O_ShapeGob>(call[0], "osg_AddEdge: not shape gob").AddEdge(O_Edge::FromScript(call[1]));
}

void odg_SetEffect(Call& call) {
    Check(call, "ho");
    O_DrawableGob& drawable = As<O_DrawableGob>(call[0], "odg_SetEffect: not drawable gob");
    if (ICI_GetHandle(call[1]))
        drawable.SetDrawEffect(&As<O_DrawEffect>(call[1], "odg_SetEffect: not effect object"));
    else
        drawable.SetDrawEffect(nullptr);
}

UT_Matrix otg_GetTextRegion(Call& call) {
    return Only<O_TextGob>(call, "otg_GetTextRegion: not text gob").GetTextRegion();
}

UT_Rect otg_GetTypesetExtents(Call& call) {
    const O_TextGob& text = Only<O_TextGob>(call, "otg_GetTypesetExtents: not text gob");
    return text.GetTypesetResults().GetExtents();
}

double otg_GetWidestWord(Call& call) {
    const O_TextGob& text = Only<O_TextGob>(call, "otg_GetWidestWord: not text gob");
    return text.GetTypesetResults().GetWidestWord();
}

// ---- Artwork

void oag_PrepareArtworkForUse(Call& call) {
    Only<O_ArtGob>(call, "oag_PrepareArtworkForUse: non-art gob").PrepareForUse();
}

void oag_RecolourGob(Call& call) {
    Check(call, "ha");
    As<O_ArtGob>(call[0], "oag_RecolourGob: non-art gob")
        .RecolourToBase(O_LabColour::FromScript(call[1]));
}

UT_Rect oag_GetArtworkBounds(Call& call) {
    const auto [artwork, matrix] = WithMatrix<O_ArtGob>(call, "oag_GetArtworkBounds: no art gob");
    return artwork.GetArtworkBounds(matrix);
}

Value oag_GetArtworkReshapeBounds(Call& call) {
    const O_ArtGob& artwork = Only<O_ArtGob>(call, "oag_GetArtworkReshapeBounds: no art gob");
    return HandleOf(RC_Make<O_ReshapeFuncBoundsHandle>(artwork.GetArtworkReshapeBounds()));
}

void ora_Reshape(Call& call) {
    Check(call, "hd");
    As<O_ReshapeableArtGob>(call[0], "ora_Reshape: unreshapeable gob")
        .ReshapeToTarget(description::Matrix(call[1]));
}

double ora_CalcTargetAspect(Call& call) {
    Check(call, "hhf");
    auto& artwork = As<O_ReshapeableArtGob>(call[0], "ora_CalcTargetAspect: unreshapeable gob");
    auto& held = As<O_ReshapeFuncBoundsHandle>(call[1], "ora_CalcTargetAspect: no reshape bounds");
    return artwork.CalcTargetAspect(held.bounds, call[2].real());
}

void oag_SetLustraParameters(Call& call) {
    Check(call, "ho");
    O_ArtGob& artwork = As<O_ArtGob>(call[0], "oag_SetLustraParameters: non-art gob");
    O_EffectGenerator* effects = O_GetServices().effects;
    artwork.SetLustraParameters(effects ? effects->ReadLayers(call[1]) : nullptr);
}

UT_Rect opb_GetAutolayoutRect(Call& call) {
    return Only<O_PageBorderGob>(call, "opb_GetAutolayoutRect: no gob passed").GetAutolayoutRect();
}

UT_Rect oag_GetThumbRect(Call& call) {
    return Only<O_ArtGob>(call, "oag_GetThumbRect: no gob passed").GetThumbRect();
}

UT_Rect oag_GetHotspotRect(Call& call) {
    const auto [artwork, matrix] = WithMatrix<O_ArtGob>(call, "oag_GetHotspotRect: no gob passed");
    return artwork.GetHotspotBounds(matrix);
}

bool oag_IsRecolourable(Call& call) {
    return Only<O_ArtGob>(call, "oag_IsRecolourable: no gob passed").IsRecolourable();
}

O_LabColour oag_GetBaseColour(Call& call) {
    return Only<O_ArtGob>(call, "oag_GetBaseColour: no gob passed").GetBaseColour();
}

Value oag_GetRecommendedColours(Call& call) {
    const O_ArtGob& artwork = Only<O_ArtGob>(call, "oag_GetRecommendedColours: no gob passed");
    const Value colours = call.ici.make_array();
    for (const O_LabColour& colour : artwork.GetRecommendedColours())
        call.ici.push(colours, colour.ToScript());
    return colours;
}

O_LabColour oag_AdjustColourForNewBase(Call& call) {
    Check(call, "haa");
    const O_ArtGob& artwork = As<O_ArtGob>(call[0], "oag_AdjustColourForNewBase: no gob passed");
    const O_ColourDiff difference(artwork.GetBaseColour(), O_LabColour::FromScript(call[1]));
    const O_LabColour colour = O_LabColour::FromScript(call[2]);
    return artwork.IsRecolourable() ? difference.Apply(colour) : colour;
}

UT_Rect oag_GetDefaultRect(Call& call) {
    return Only<O_ArtGob>(call, "oag_GetDefaultRect: no gob passed").GetDefaultRect();
}

// ---- Frames

void opf_InsertUserPhoto(Call& call) {
    constexpr const char* refusal = "opf_InsertUserPhoto: bad parameter";
    Check(call, "hh");
    As<O_PhotoFrameGob>(call[0], refusal).InsertUserPhoto(&As<O_Gob>(call[1], refusal));
}

Value opf_GetUserPhotoGob(Call& call) {
    return HandleOf(Only<O_PhotoFrameGob>(call, "opf_GetUserPhotoGob: not gob").GetUserPhotoGob());
}

void otf_InsertUserText(Call& call) {
    constexpr const char* refusal = "otf_InsertUserText: bad parameter";
    Check(call, "hh");
    As<O_TextFrameGob>(call[0], refusal).InsertUserText(&As<O_Gob>(call[1], refusal));
}

O_LabColour otf_GetDefaultTextColour(Call& call) {
    return Only<O_TextFrameGob>(call, "otf_GetDefaultTextColour: non text frame gob")
        .GetDefaultTextColour();
}

double otf_GetDefaultTypesetWidth(Call& call) {
    return Only<O_TextFrameGob>(call, "otf_GetDefaultTypesetWidth: non text frame gob")
        .GetDefaultTypesetWidth();
}

using script::Native;

constexpr ici::Native table[] = {
    Native<ogob_CreateGroupGob>("ogob_CreateGroupGob"),
    Native<ogob_CreateImageGob>("ogob_CreateImageGob"),
    Native<ogob_CreateShapeGob>("ogob_CreateShapeGob"),
    Native<ogob_CreateRTFGob>("ogob_CreateRTFGob"),
    Native<ogob_CreateLustredTextGob>("ogob_CreateLustredTextGob"),
    Native<ogob_CreateCscAdjustment>("ogob_CreateCscAdjustment"),
    Native<ogob_CreateColourAdjustment>("ogob_CreateColourAdjustment"),
    Native<ogob_CreateFillStrokeEffect>("ogob_CreateFillStrokeEffect"),
    Native<ogob_CreateFlatFill>("ogob_CreateFlatFill"),
    Native<og_CreateGobFromICIStruct>("og_CreateGobFromICIStruct"),
    Native<og_MakeCopy>("og_MakeCopy"),
    Native<og_MakeGodTag>("og_MakeGodTag"),
    Native<og_Transform>("og_Transform"),
    Native<og_GetBounds>("og_GetBounds"),
    Native<og_GetDrawnBounds>("og_GetDrawnBounds"),
    Native<og_GetUsqmx>("og_GetUsqmx"),
    Native<og_GenerateScript>("og_GenerateScript"),
    Native<og_FindPageBorderGob>("og_FindPageBorderGob"),
    Native<og_FindPhotoFrameGob>("og_FindPhotoFrameGob"),
    Native<og_FindTextFrameGob>("og_FindTextFrameGob"),
    Native<og_FindClipartGob>("og_FindClipartGob"),
    Native<og_IsGobPtrEqual>("og_IsGobPtrEqual"),
    Native<osg_AddEdge>("osg_AddEdge"),
    Native<odg_SetEffect>("odg_SetEffect"),
    Native<otg_GetTextRegion>("otg_GetTextRegion"),
    Native<otg_GetTypesetExtents>("otg_GetTypesetExtents"),
    Native<otg_GetWidestWord>("otg_GetWidestWord"),
    Native<oag_PrepareArtworkForUse>("oag_PrepareArtworkForUse"),
    Native<oag_RecolourGob>("oag_RecolourGob"),
    Native<oag_GetArtworkBounds>("oag_GetArtworkBounds"),
    Native<oag_GetDrawnUsqmx>("oag_GetDrawnUsqmx"),
    Native<oag_GetArtworkReshapeBounds>("oag_GetArtworkReshapeBounds"),
    Native<ora_Reshape>("ora_Reshape"),
    Native<ora_CalcTargetAspect>("ora_CalcTargetAspect"),
    Native<oag_SetLustraParameters>("oag_SetLustraParameters"),
    Native<opb_GetAutolayoutRect>("opb_GetAutolayoutRect"),
    Native<oag_GetThumbRect>("oag_GetThumbRect"),
    Native<oag_GetHotspotRect>("oag_GetHotspotRect"),
    Native<oag_IsRecolourable>("oag_IsRecolourable"),
    Native<oag_GetBaseColour>("oag_GetBaseColour"),
    Native<oag_GetRecommendedColours>("oag_GetRecommendedColours"),
    Native<oag_AdjustColourForNewBase>("oag_AdjustColourForNewBase"),
    Native<oag_GetDefaultRect>("oag_GetDefaultRect"),
    Native<opf_InsertUserPhoto>("opf_InsertUserPhoto"),
    Native<opf_GetUserPhotoGob>("opf_GetUserPhotoGob"),
    Native<otf_InsertUserText>("otf_InsertUserText"),
    Native<otf_GetDefaultTextColour>("otf_GetDefaultTextColour"),
    Native<otf_GetDefaultTypesetWidth>("otf_GetDefaultTypesetWidth"),
};

} // namespace gob_natives
} // namespace

void O_RegisterScriptFunctions() {
    RegisterNatives(gob_natives::table);
}
