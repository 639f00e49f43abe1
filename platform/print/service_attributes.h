// Between the print service's words and ours: a printer's attributes become its description, and a
// device mode becomes the options of a job.
#pragma once

#include <map>
#include <string>

#include "platform/print/description.h"

namespace platform {

class ServiceConnection;
class ServiceDestination;

PrinterDescription ReadAttributes(ServiceConnection& connection,
                                  const ServiceDestination& destination);

using ServiceOptions = std::map<std::string, std::string>;
// `mode` is one that the printer has accepted.
ServiceOptions JobOptions(const PrinterDescription& printer, const DEVMODE& mode);

} // namespace platform
