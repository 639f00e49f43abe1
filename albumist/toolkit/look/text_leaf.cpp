#include "albumist/toolkit/look/text_leaf.h"

using namespace platform;

VQK_TextLeaf::VQK_TextLeaf(const VWDX_Display& display)
    : node_(display, vwd_create_text_node(display, 0, nullptr)) {
    VWDX_Check(display, vwd_set_antialias(display, node_, VWD_RENDER_ANTIALIAS));
}

void VQK_TextLeaf::Set(std::string_view text, FontHandle font, Colour colour,
                       const VQK_TextFormat& format, const Rect& rect) {
    font = font ? font : GetDefaultGuiFont();
    if (font == font_ && text == text_ && format == format_ && rect == rect_)
        return SetColour(colour);
    SetRun(VQK_LayoutText(node_.display(), text, *font, colour, format, rect));
    text_ = text;
    font_ = font;
    colour_ = colour;
    format_ = format;
    rect_ = rect;
}

void VQK_TextLeaf::SetColour(Colour colour) {
    if (colour != colour_ || !font_)
        node_.SetColour(colour);
    colour_ = colour;
}

void VQK_TextLeaf::SetRun(const VQK_TextRun& run) {
    const VWDX_Display& display = node_.display();
    VWDX_Check(display, vwd_set_text(display, node_, static_cast<int>(run.characters.size()),
                                     run.characters.data()));
    font_ = nullptr;
    width_ = run.Width();
}
