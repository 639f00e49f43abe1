// The dialogs that a package describes in its tables Dialog, Control, RadioButton, ControlCondition
// and ControlEvent. Controls read and set properties, and conditions on those show and enable them.
#pragma once

#include <functional>

#include "platform/installer/session.h"

namespace platform::installer {

bool IsPackageDialog(const Session& session, const std::string& name);

// False when the person has ended the installation.
bool ShowPackageDialog(Session& session, const std::string& name);

// Shows the dialog for as long as the work runs on another thread, which has the session to itself.
// The dialog's button sets `cancelled`.
void ShowPackageDialogDuring(Session& session, const std::string& name,
                             const std::function<void()>& work);

} // namespace platform::installer
