#include "albumist/toolkit/program_frame.h"

#include "albumist/toolkit/look/services.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"
#include "platform/shell/execute.h"

using namespace platform;

const RuntimeClass& AB_FrameWnd::GetRuntimeClass() const {
    return RuntimeClassOf<AB_FrameWnd>();
}

const MessageMap& AB_FrameWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_HELP, &AB_FrameWnd::OnHelpInfo>(),
        OnCommand<&AB_FrameWnd::OnContextHelp>(ID_CONTEXT_HELP),
    };
    static const MessageMap map = {entries, &VQK_FrameWnd::GetMessageMap()};
    return map;
}

bool AB_FrameWnd::OnHelpInfo() {
    // This window of a scanner's software passes its F1 on, and the program has nothing on it.
    if (GetWindowText(GetActiveWindow()) == "About Twain_32")
        return true;
    const CWinApp* application = CWinApp::Get();
    const uint32_t topic =
        prompt_context == 0 && application ? application->prompt_context : prompt_context;
    VQK_GetServices().ShowHelp(topic, HH_HELP_CONTEXT);
    return true;
}
