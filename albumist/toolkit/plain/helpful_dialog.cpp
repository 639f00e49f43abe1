#include "albumist/toolkit/plain/helpful_dialog.h"

#include "albumist/toolkit/look/services.h"
#include "platform/shell/execute.h"

using namespace platform;

const MessageMap& UT_HelpfulDialog::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_HELP, &UT_HelpfulDialog::OnHelpInfo>(),
        OnCommand<&UT_HelpfulDialog::OnHelpCommand>(IDHELP),
    };
    static const MessageMap map = {entries, &CDialog::GetMessageMap()};
    return map;
}

bool UT_HelpfulDialog::OnHelpInfo() {
    OnHelpCommand();
    return true;
}

void UT_HelpfulDialog::OnHelpCommand() {
    VQK_GetServices().ShowHelp(GetHelpContextId(), HH_HELP_CONTEXT);
}
