// The display of a program that nobody watches: it lies in memory, and answers each message box
// with its default button. The boxes are kept in `message_boxes`.
#pragma once

#include "platform/windows/memory_host.h"

class UnattendedHost : public platform::MemoryHost {
public:
    static UnattendedHost& Install(); // Replaces the host of the process.

    using MemoryHost::MemoryHost;
    std::optional<int> AnswerMessageBox(const std::string& text, const std::string& caption,
                                        uint32_t flags) override;
    bool Idle() override { return (when_waiting && when_waiting()) || MemoryHost::Idle(); }

    // Called by each thread that is about to wait for a message. True when it has done something.
    std::function<bool()> when_waiting;
};
