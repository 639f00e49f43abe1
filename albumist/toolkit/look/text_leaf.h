// A smooth text in a scene. It remembers what it shows, so that its owner may set it at every turn
// and only a change costs anything.
#pragma once

#include "albumist/screen/bridge/node.h"
#include "albumist/toolkit/look/text_run.h"

class VQK_TextLeaf {
public:
    VQK_TextLeaf() = default;
    explicit VQK_TextLeaf(const VWDX_Display& display); // Empty.

    VWDX_Node& GetNode() { return node_; }
    double width() const { return width_; } // Of all characters in one row.

    // Without a font it is that of controls.
    void Set(std::string_view text, platform::FontHandle font, platform::Colour colour,
             const VQK_TextFormat& format, const platform::Rect& rect);
    void SetColour(platform::Colour colour);
    // For characters that the owner has placed itself.
    void SetRun(const VQK_TextRun& run);

private:
    VWDX_Node node_;
    std::string text_;
    platform::FontHandle font_ = nullptr; // Null unless Set made what is shown.
    platform::Colour colour_ = 0;
    VQK_TextFormat format_;
    platform::Rect rect_;
    double width_ = 0;
};
