// The photo editor's window: one photo above a status line, with the tools floating below it. While
// it is open its owner takes no input, and all that was done in it becomes one step of undo.
#pragma once

#include "albumist/photoedit/tool_bar.h"
#include "albumist/photoedit/window_places.h"
#include "albumist/toolkit/program_frame.h"
#include "albumist/toolkit/status_bar.h"
#include "ici/ici.h"

class AB_AlbumDoc;
class AB_PhotoView;

class PV_Frame : public AB_FrameWnd {
public:
    static constexpr std::string_view class_name = "PV_Frame";
    const platform::RuntimeClass& GetRuntimeClass() const override;
    ~PV_Frame() override { DestroyNow(); }

    // The window keeps the frame. Null when it cannot be made, or the photo cannot be shown.
    static PV_Frame* CreatePhotoEditor(platform::WindowHandle owner, AB_AlbumDoc& document,
                                       const ici::Value& photo, bool can_correct);

    void SetStatusText(const std::string& text) { SetMessageText(text); }
    // Once the message of the moment has been handled, and a message box has been answered.
    void RequestClose();
    bool IsSizing() const { return sizing_; }
    platform::Size LargestView() const; // What the screen has room for, above the tools.
    // Gives the view that size, about the window's centre. The person may enlarge it up to `most`.
    void FitWindowToClient(platform::Size view_size, platform::Size most);

    AB_PhotoView* view() const;
    PV_DialogBar& tool_bar() { return tool_bar_; }
    platform::AcceleratorTable GetDefaultAccelerator() override { return keys_; }
    void OnUpdateFrameTitle(bool) override {} // It keeps the photo's name.

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    int OnCreate(platform::CreateStruct& creation);
    void OnClose();
    void OnDestroy();
    void OnEnable(bool enabled);
    void OnSize(uint32_t kind, int width, int height);
    void OnMove();
    void OnSizing(uint32_t edge, platform::Rect& place);
    void OnGetMinMaxInfo(platform::MinMaxInfo& limits);
    void OnExitSizeMove();
    bool OnSetCursor(platform::WindowHandle under, int hit_code, uint32_t message);
    void OnEscape();
    void OnToggleTools();
    void OnUpdateTools(platform::CCmdUI& state);
    void OnHelp();
    platform::LResult OnIdleUpdate(platform::WParam wparam, platform::LParam lparam);
    platform::LResult OnSetMessageString(platform::WParam id, platform::LParam text);
    platform::Size Borders() const; // What the window has around its view.
    int LeastWidth() const;
    int ToolsHeight() const; // 0 while they are hidden.
    void PlaceToolBar();
    void ReleaseOwner();

    platform::WindowHandle owner_ = 0; // Until it has its input back.
    platform::AcceleratorTable keys_;
    VQK_StatusBar status_bar_;
    PV_DialogBar tool_bar_{*this};
    PV_SizeLimits limits_;
    bool sizing_ = false;
    bool close_waits_ = false; // For the end of a dialog.
};
