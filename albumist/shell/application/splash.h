// The picture and the version that a start shows, and the About box, which shows the same.
#pragma once

#include <optional>

#include "albumist/foundation/picture.h"
#include "albumist/shell/application/dialog_thread.h"
#include "albumist/toolkit/statics/url_static.h"
#include "platform/classes/dialog_object.h"

class APP_SplashDialog : public platform::CDialog {
public:
    using CDialog::CDialog;

protected:
    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void LoadPicture(const platform::Rect& place);
    void OnPaint();
    bool OnEraseBackground() { return true; }
    platform::BrushHandle OnControlColour(platform::DeviceContext& context, platform::WindowHandle);

    RC_Ptr<IM_DIBitmap> picture_;
    platform::Rect picture_rect_;
};

class APP_AboutDialog : public APP_SplashDialog {
public:
    APP_AboutDialog();

protected:
    bool OnInitDialog() override;

private:
    URLStatic link_;
};

class AB_SplashHolder {
public:
    // Shown once at most. When it goes, the main window comes to the front.
    void Show(bool show);

private:
    std::optional<DialogThread> thread_;
    bool shown_ = false;
};

void CentreWindowIn(platform::WindowHandle window, const platform::Rect& area);
