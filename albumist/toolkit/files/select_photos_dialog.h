// The file dialog for photos. It opens in the folder that photos last came from, at first in the
// desktop's folder for pictures, with the view that was last used for them; the preferences keep
// both from one run of the program to the next.
#pragma once

#include "albumist/toolkit/files/file_dialog.h"

class FD_SelectPhotosDialog : public FD_FileDialog {
public:
    static constexpr std::string_view class_name = "FD_SelectPhotosDialog";

    // Without a help topic of the caller's it has the title and the help of adding photos.
    explicit FD_SelectPhotosDialog(FD_FileDialogParams params, platform::WindowHandle parent = 0);
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<FD_SelectPhotosDialog>();
    }

protected:
    bool BuildChildren() override;
    bool OnFileChosen() override;
    void SavePlacement() override;
};
