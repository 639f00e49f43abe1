// The controls with which artwork is recoloured: four swatches with the colours that it recommends,
// a larger one with the colour that it has, and a button for any other.
#pragma once

#include <array>
#include <optional>

#include "albumist/artwork/orchestrator/artwork.h"
#include "platform/windows/types.h"

class VQK_ColourButton;
class VQK_Root;

struct PAR_ColourControls {
    unsigned heading;
    std::array<unsigned, 4> swatches;
    unsigned chosen;
    unsigned more;
};

class PAR_ColourChoice {
public:
    explicit PAR_ColourChoice(const PAR_ColourControls& ids) : ids_(ids) {}

    void Skin(VQK_Root& root, platform::WindowHandle dialog);
    void Show(const AO_Artwork* artwork); // Disabled for none, or one that cannot be recoloured.
    void HideDisabled() const;
    // The colour that a click on one of the controls asks for; none when it stays as it is.
    std::optional<uint32_t> Choose(unsigned button);

private:
    const PAR_ColourControls ids_;
    platform::WindowHandle dialog_ = 0;
    std::array<VQK_ColourButton*, 4> swatches_ = {};
    VQK_ColourButton* chosen_ = nullptr;
};
