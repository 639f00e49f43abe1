// The list of all clip art, from which a particle is chosen. Each click makes one at once; what
// Cancel takes back is for the listener to say.
#pragma once

#include "albumist/artwork/dialogs/artwork_list.h"
#include "albumist/artwork/dialogs/particle_maker.h"
#include "albumist/toolkit/form_dialog.h"

class PAR_ClipartDialog : public VQK_FormDialog, public PAR_ParInfoOp {
public:
    PAR_ClipartDialog(int particle_index, platform::WindowHandle parent,
                      L4A_EffectChangeListener& listener);

protected:
    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void PlaceControls();
    void OnItemClicked();

    AO_ArtworkList list_{ArtKind::clipart};
};
