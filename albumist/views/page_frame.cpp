#include "albumist/views/page_frame.h"

#include <cmath>

#include "albumist/language/application.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/views/nodes.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

constexpr Colour marks_colour = RGB(140, 150, 168);

VWDX_Quad QuadOf(double left, double top, double right, double bottom) {
    return {{{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
}

struct ShadowPiece {
    VWDX_Quad corners;
    vwd_point dark;
    vwd_point clear;
};

// A band along the right and the bottom edge that fades outwards, and a triangle at each end.
std::array<ShadowPiece, 4> ShadowOf(const Rect& sheet) {
    constexpr double width = 4;
    const double left = sheet.left + width, top = sheet.top + width;
    const double right = sheet.right + 1, bottom = sheet.bottom + 1;
    const double far_right = right + width, far_bottom = bottom + width;
    return {{
        {{{{right, top}, {far_right, top}, {right, top + width}, {right, top}}},
         {0, top + width},
         {0, top}},
        {{{{right, top + width}, {far_right, top}, {far_right, far_bottom}, {right, bottom}}},
         {right, 0},
         {far_right, 0}},
        {{{{left, far_bottom}, {left + width, bottom}, {right, bottom}, {far_right, far_bottom}}},
         {0, bottom},
         {0, far_bottom}},
        {{{{left, bottom}, {left + width, bottom}, {left, far_bottom}, {left, bottom}}},
         {left + width, 0},
         {left, 0}},
    }};
}

} // namespace

AV_PageFrame::AV_PageFrame(const VWDX_Node& picture, bool small) {
    InitNameFont(small);
    const VWDX_Display& display = picture.display();
    name_text_ = VWDX_Node(display, vwd_create_text_node(display, 0, nullptr));
    VWDX_Check(display, vwd_set_antialias(display, name_text_, VWD_RENDER_ANTIALIAS));
    marks_ = AV_MakeLine(display, marks_colour, 1);
    outline_ = VWDX_Node(display, VWDX_CreateQuadOutlineNode(display, {}, 1, black));
    frame_group_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {name_text_, marks_, outline_});
    for (VWDX_Node& shadow : shadows_) {
        shadow = VWDX_Node(display, VWDX_CreateQuadNode(display, {}, black));
        frame_group_.AppendChild(shadow);
    }
    picture_clip_ = VWDX_Node::Rectangle(display);
    clipped_picture_ = VWDX_Node::Group(display, VWD_GROUP_IN, {picture, picture_clip_});
    sheet_ = VWDX_Node::Rectangle(display, white);
    page_group_ =
        VWDX_Node::Group(display, VWD_GROUP_OVER, {frame_group_, clipped_picture_, sheet_});
    perforation_group_ = VWDX_Node::Group(display);
}

void AV_PageFrame::Place(const AV_Cell& cell, const AV_PagePlace& place, const std::string& name) {
    const bool reshaped = place.sheet != place_.sheet || cell.marks != cell_.marks;
    const bool moved = reshaped || cell != cell_;
    const bool renamed = name != name_;
    cell_ = cell;
    place_ = place;
    name_ = name;
    if (reshaped)
        DrawFrame();
    if (reshaped || renamed)
        SetNameText();
    if (moved)
        MoveNodes();
    if (!perforations_.empty())
        VWDX_SetTransform(perforation_group_, AV_view_level, place.view_matrix);
}

void AV_PageFrame::Shift(UT_Point pixels) {
    shift_ = pixels;
    MoveNodes();
}

void AV_PageFrame::MoveNodes() {
    const Point corner = cell_.corner + Point{static_cast<int>(std::lround(shift_.x)),
                                              static_cast<int>(std::lround(shift_.y))};
    frame_group_.MoveTo(corner);
    sheet_.Cover(Move(place_.sheet, corner));
    picture_clip_.Cover(Move(place_.sheet, corner));
}

void AV_PageFrame::DrawFrame() {
    constexpr int shadow_alpha = 64;
    constexpr double to_middle = 0.5; // Lines run through the middles of pixels.
    vwd_context* context = outline_.display();
    const Rect& sheet = place_.sheet;

    std::vector<UT_Point> wave;
    for (const Point corner : AV_BindingMarks(place_, cell_.marks))
        wave.push_back({corner.x + to_middle, corner.y + to_middle});
    AV_SetPath(marks_, wave, VWD_CONTOUR_OPEN);
    VWDX_SetQuadOutline(context, outline_,
                        QuadOf(sheet.left - to_middle, sheet.top - to_middle,
                               sheet.right + to_middle, sheet.bottom + to_middle));
    const std::array<ShadowPiece, 4> pieces = ShadowOf(sheet);
    for (size_t i = 0; i < pieces.size(); ++i)
        VWDX_SetQuadWithAlphaGradient(context, shadows_[i], pieces[i].corners,
                                      {shadow_alpha, pieces[i].dark, 0, pieces[i].clear});
}

void AV_PageFrame::InitNameFont(bool small) {
    const double size = small ? 9 : 10;
    font_face_ = LoadText(IDS_WINDOW_FONT);
    name_font_.face = font_face_.c_str();
    name_font_.matrix = {size, 0, 0, -size};
    name_font_.style = small ? 0 : VWD_FONT_ITALIC;
}

// It ends at the sheet's right edge and stands on the cell's bottom.
void AV_PageFrame::SetNameText() {
    std::vector<vwd_char> characters;
    for (size_t at = 0; at < name_.size();)
        characters.push_back({static_cast<int>(NextCharacter(name_, at)), {}, {}, &name_font_});
    vwd_context* context = name_text_.display();
    const int count = static_cast<int>(characters.size());
    VWDX_Check(context, vwd_layout_chars(context, count, characters.data(), true));
    double x = place_.sheet.right;
    for (auto character = characters.rbegin(); character != characters.rend(); ++character) {
        x -= character->advance.x;
        character->position = {x, double(place_.cell_size.height)};
    }
    VWDX_Check(context, vwd_set_text(context, name_text_, count, characters.data()));
}

void AV_PageFrame::SetPerforationLines(const std::vector<UT_Line>& lines) {
    const auto same = [](const UT_Line& a, const UT_Line& b) {
        return a.x0 == b.x0 && a.y0 == b.y0 && a.x1 == b.x1 && a.y1 == b.y1;
    };
    if (std::ranges::equal(lines, lines_, same))
        return;
    lines_ = lines;
    SetLayerNodes(perforation_group_, {});
    perforations_.clear();
    for (const UT_Line& line : lines)
        MakePerforationNode(line);
}

// Black and white dots by turns show on any photo.
void AV_PageFrame::MakePerforationNode(const UT_Line& line) {
    constexpr double dots[] = {1, 1};
    constexpr int half_opaque = 128;
    const UT_Point ends[] = {{line.x0, line.y0}, {line.x1, line.y1}};
    for (const Colour colour : {black, white}) {
        VWDX_Node& dotted = perforations_.emplace_back(
            AV_MakeLine(perforation_group_.display(), colour, 1, dots, colour == white ? 1 : 0));
        dotted.SetAlpha(half_opaque);
        AV_SetPath(dotted, ends, VWD_CONTOUR_OPEN);
        perforation_group_.AppendChild(dotted);
    }
}
