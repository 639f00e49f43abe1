// A job of the print service. It stands in the queue from its start, so that a person sees it there
// and can cancel it, and its bytes go to the service as they are written.
#pragma once

#include <optional>
#include <stop_token>

#include "platform/print/printer.h"
#include "platform/print/service_attributes.h"

namespace platform {

std::unique_ptr<SpoolJob> StartServiceJob(const std::string& printer_name, const JobTicket& ticket,
                                          const ServiceOptions& options);

// Whether the service has a job of this process's that no printer has finished. Nothing when it
// does not answer.
std::optional<bool> HasServiceJobs(std::stop_token stop);
// Takes them all back. False when the service does not answer, for which it waits a few seconds.
bool CancelServiceJobs();

} // namespace platform
