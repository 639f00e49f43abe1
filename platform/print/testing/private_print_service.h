// A print service of the test's own, with one printer, "Office", that takes PDF and stands at a
// port of this process. Make it after `TestPrinters`; it needs no rights and no other service.
#pragma once

#include <string>
#include <sys/types.h>

#include "platform/base/file.h"

namespace platform {

class PrivatePrintService {
public:
    // Its margins: 3 mm at the top, 14 at the bottom, 4 left and 8 right. A4 and A5, and A4 to the
    // edge; both sides, two trays, two media types.
    static constexpr const char* printer = "Office";

    PrivatePrintService();
    PrivatePrintService(const PrivatePrintService&) = delete;
    ~PrivatePrintService();

    // The service goes away, and comes back with what it had.
    void Stop();
    void Start();

    // Waits for the next job at the port and answers a file with what arrived; empty after a
    // minute.
    std::string Receive();
    // The options of a job as the service hands them to its filters.
    std::string OptionsOfLastJob() const;

private:
    void WriteSettings() const;
    int Listen();

    std::string folder_ = "/tmp/print-service-XXXXXX";
    File port_;
    pid_t service_ = 0;
    int received_ = 0;
};

// Takes connections at this path in their service's place, and never answers.
File SilentPrintService(const std::string& socket_path);

} // namespace platform
