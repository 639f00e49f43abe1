// A job of the print service. It stands in the queue from its start, so that a person sees it there
// and can cancel it, and its bytes go to the service as they are written.
#pragma once

#include "platform/print/printer.h"
#include "platform/print/service_attributes.h"

namespace platform {

std::unique_ptr<SpoolJob> StartServiceJob(const std::string& printer_name, const JobTicket& ticket,
                                          const ServiceOptions& options);

} // namespace platform
