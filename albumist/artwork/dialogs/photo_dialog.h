// The photo picker with a panel at its right, in which a part of the photo is framed and a shape
// chosen to cut it out. Each photo, shape and frame makes a particle at once; what Cancel takes
// back is for the listener to say.
#pragma once

#include "albumist/artwork/dialogs/crop_previewer.h"
#include "albumist/artwork/dialogs/particle_maker.h"
#include "albumist/toolkit/files/select_photos_dialog.h"

class PAR_FileDialog : public FD_SelectPhotosDialog, public PAR_ParInfoOp {
public:
    static constexpr std::string_view class_name = "PAR_FileDialog";

    PAR_FileDialog(int particle_index, platform::WindowHandle parent,
                   L4A_EffectChangeListener& listener);
    ~PAR_FileDialog() override;
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<PAR_FileDialog>();
    }

protected:
    bool BuildChildren() override;
    void AddLayoutElements(FD_LayoutElements& elements) override;
    platform::Rect GetContentRect() const override;
    std::string TipOf(unsigned control) const override;
    void OnSelectionCountChanged(size_t files) override;
    bool OnFileChosen() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::WindowHandle Item(unsigned id) const;
    void MakeLabel(unsigned id, unsigned text);
    void MakeMaskButton(size_t index);
    void AddPanel(CL_Container& panel) const;
    void ShowPanel(bool has_photo);

    bool LoadPhoto(const std::string& path);
    void SelectMask(uint32_t button);
    void CropChanged();
    void PreviewResized() { LayoutControls(); }

    PAR_CropPreViewer previewer_;
    std::vector<RC_Ptr<AO_Artwork>> masks_;
    PAR_MaskedImageParInfo choice_; // Without a file while no photo is shown.
};
