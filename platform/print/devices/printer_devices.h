// Lends printers and windows to the composition library:
//
//     RX_set_host(platform::HostForDevices(platform::PrintDialogs::shown));
//
// The device context of an RX_WindowTarget is then a platform::DeviceContext.
#pragma once

#include "rxapi11/rxapi11.h"

namespace platform {

// What becomes of a job that asks for the print dialog, or has a message to show.
enum class PrintDialogs { shown, refused };

const RX_Host* HostForDevices(PrintDialogs dialogs);

// Two of its tables.
const RX_RawPrinters* RawPrintersForDevices(PrintDialogs dialogs);
const RX_Windows* WindowsForDevices();

} // namespace platform
