// Stands before a print service and hands on its answers in two pieces, with a pause between them.
// Who looks for the service finds this one while it is there.
//
//     PrivatePrintService service;
//     HaltingPrintService halting(std::chrono::milliseconds(60));
//     halting.Lose(IPP_OP_CREATE_JOB, [] { ... another job comes ... });
#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include <cups/ipp.h>

#include "platform/base/file.h"
#include "platform/base/test_folder.h"

namespace platform {

class HaltingPrintService {
public:
    explicit HaltingPrintService(std::chrono::milliseconds pause);
    HaltingPrintService(const HaltingPrintService&) = delete;
    ~HaltingPrintService();

    // The service does the next thing of this kind that it is asked for, but of its answer only a
    // piece arrives. `then` happens before the connection breaks off; while it goes on, so does the
    // waiting for the rest.
    void Lose(ipp_op_t question, std::function<void()> then = {});
    // The connection already breaks off before the question may be asked to its end.
    void BreakOff(ipp_op_t question);

private:
    void Accept();
    void Relay(File client);
    bool HandOn(const std::string& answer, int client, ipp_op_t question);
    bool Wait(int first, int second) const;

    const std::chrono::milliseconds pause_;
    const std::string service_;
    const TestFolder folder_;
    const File door_;
    File end_[2]; // Closing the one wakes all who wait at the other.
    std::mutex mutex_;
    std::map<ipp_op_t, std::function<void()>> lost_;
    std::set<ipp_op_t> broken_off_;
    std::vector<std::jthread> relays_;
    std::jthread accepting_;
};

} // namespace platform
