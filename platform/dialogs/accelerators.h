// Keys that give commands: "Ctrl+S saves".
#pragma once

#include <memory>
#include <vector>

#include "platform/base/resource_records.h"
#include "platform/windows/types.h"

namespace platform {

// A table is shared and never changes; a changed one is a new one.
using AcceleratorTable = std::shared_ptr<const std::vector<Accelerator>>;

AcceleratorTable LoadAccelerators(const ResourceName& id); // From the resource module, or null.
AcceleratorTable CreateAcceleratorTable(std::vector<Accelerator> entries);

// Sends the command of a key to a window as WM_COMMAND with the notice 1. True when the key is in
// the table. The menu that shows the command is brought up to date first (WM_INITMENUPOPUP), and a
// command that is disabled there uses up its key without being sent.
bool TranslateAccelerator(WindowHandle window, const AcceleratorTable& table,
                          const Message& message);

} // namespace platform
