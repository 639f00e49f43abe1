#include "albumist/artwork/dialogs/colour_choice.h"

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/controls/colour_button.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/classes/colour_dialog.h"

using namespace platform;

void PAR_ColourChoice::Skin(VQK_Root& root, WindowHandle dialog) {
    const auto skin = [&](unsigned id, Size size) {
        return VQK_SkinControl<VQK_ColourButton>(root, dialog, id, skins::swatch_frame, black, true,
                                                 VQK_SizeHint{size});
    };
    dialog_ = dialog;
    for (size_t i = 0; i < swatches_.size(); i++)
        swatches_[i] = skin(ids_.swatches[i], {30, 20});
    chosen_ = skin(ids_.chosen, {50, 20});
    VQK_SkinControl<VQK_Static>(root, dialog, ids_.heading, GetUIFontDesc());
    VQK_SkinControl<VQK_Button>(root, dialog, ids_.more, GetUIFontDesc(), VQK_push_button);
}

void PAR_ColourChoice::Show(const AO_Artwork* artwork) {
    const size_t count = artwork ? artwork->recommended_colours.size() : 0;
    for (size_t i = 0; i < swatches_.size(); i++) {
        if (i < count)
            swatches_[i]->SetColour(artwork->recommended_colours[i]);
        EnableWindow(*swatches_[i], i < count);
    }
    if (count > 0)
        chosen_->SetColour(artwork->colour);
    for (const unsigned id : {ids_.heading, ids_.chosen, ids_.more})
        EnableWindow(GetDlgItem(dialog_, id), count > 0);
}

void PAR_ColourChoice::HideDisabled() const {
    const auto& [first, second, third, fourth] = ids_.swatches;
    for (const unsigned id : {ids_.heading, first, second, third, fourth, ids_.chosen, ids_.more})
        if (const WindowHandle control = GetDlgItem(dialog_, id); !IsWindowEnabled(control))
            ShowWindow(control, SW_HIDE);
}

std::optional<uint32_t> PAR_ColourChoice::Choose(unsigned button) {
    Colour colour = chosen_->colour();
    for (size_t i = 0; i < swatches_.size(); i++)
        if (button == ids_.swatches[i])
            colour = swatches_[i]->colour();
    if (button == ids_.more)
        if (CColorDialog dialog(colour, CC_FULLOPEN, dialog_); dialog.DoModal() == IDOK)
            colour = dialog.GetColor();
    if (colour == chosen_->colour())
        return std::nullopt;
    chosen_->SetColour(colour);
    return colour;
}
