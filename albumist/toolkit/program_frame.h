// The base of the main window and of the photo editor's: a skinned frame that answers F1.
#pragma once

#include "albumist/toolkit/frame_wnd.h"

class AB_FrameWnd : public VQK_FrameWnd {
public:
    static constexpr std::string_view class_name = "AB_FrameWnd";
    const platform::RuntimeClass& GetRuntimeClass() const override;

protected:
    const platform::MessageMap& GetMessageMap() const override;
    bool OnHelpInfo();

private:
    void OnContextHelp() {} // There is no mode in which a click asks for help.
};
