// Exceptions that a person can be told about. One that leaves a window's handler is caught there
// and given to the thread (CWinThread::ProcessWndProcException); the program goes on.
#pragma once

#include <exception>
#include <string>

#include "platform/dialogs/message_box.h"

namespace platform {

class CException : public std::exception {
public:
    explicit CException(std::string text) : text_(std::move(text)) {}
    const char* what() const noexcept override { return text_.c_str(); }
    // What went wrong.
    virtual std::string GetErrorMessage() const { return text_; }
    // Sends what only a developer understands to the error output.
    virtual void Log() const {}
    // For whoever tells the person, once: logs it and answers what they read.
    virtual std::string Tell() const;
    // Tells it in a message box; answers its result.
    int ReportError(uint32_t type = MB_OK) const;

private:
    std::string text_;
};

// Something that should not have happened. Its text is for developers, so the person reads first
// what can be done.
class CInternalException : public CException {
public:
    using CException::CException;
    std::string Tell() const override;
};

class CMemoryException : public CException {
public:
    CMemoryException();
};

// A dialog, menu or text that has to be there is not.
class CResourceException : public CException {
public:
    CResourceException();
};

} // namespace platform
