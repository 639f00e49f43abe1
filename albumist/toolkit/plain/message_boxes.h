// Message boxes from a text of the language module, whose %1, %2 and so on are the inserts.
#pragma once

#include "albumist/foundation/text.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

template <class... Texts>
int ShowErrorMessage(unsigned id, const Texts&... inserts) {
    return platform::AfxMessageBox(UT_SubstituteParams(platform::LoadText(id), inserts...),
                                   platform::MB_ICONERROR);
}

// IDYES or IDNO.
template <class... Texts>
int AskYesNo(unsigned id, const Texts&... inserts) {
    return platform::AfxMessageBox(UT_SubstituteParams(platform::LoadText(id), inserts...),
                                   platform::MB_ICONQUESTION | platform::MB_YESNO);
}
