// What the album program throws when something happens that should not. Each of these has a text
// for developers, which a person reads below what can be done. A text that is meant for a person
// travels in a plain platform::CException. The functions below throw and never return.
//
// Memory that runs out is always a platform::CMemoryException, whoever noticed it.
#pragma once

#include <string>
#include <string_view>
#include <system_error>

#include "ici/ici.h"
#include "platform/classes/exception.h"

class AB_Exception : public platform::CInternalException {
public:
    using CInternalException::CInternalException;
    std::string GetErrorMessage() const override;
};

// Something is wrong with a graphic object.
class O_GobException : public platform::CInternalException {
public:
    using CInternalException::CInternalException;
    std::string GetErrorMessage() const override;
};

// A script failed. The text is the interpreter's own; the log has the function and the chain of
// calls too.
class ICI_Exception : public platform::CInternalException {
public:
    ICI_Exception(const ici::Error& error, std::string_view function);
    const std::string& function() const { return function_; } // Empty when it is not known.
    const ici::Error& error() const { return error_; }
    std::string GetErrorMessage() const override;
    void Log() const override;

private:
    ici::Error error_;
    std::string function_;
};

// The system refused something.
class W32_Exception : public platform::CInternalException {
public:
    W32_Exception(std::string_view operation, std::error_code code);
    const std::string& operation() const { return operation_; }
    std::error_code code() const { return code_; }
    std::string GetErrorMessage() const override;

private:
    std::string operation_;
    std::error_code code_;
};

[[noreturn]] void ThrowAppError(const char* format, ...) __attribute__((format(printf, 1, 2)));
[[noreturn]] void ThrowGobError(const char* format, ...) __attribute__((format(printf, 1, 2)));
[[noreturn]] void ThrowScriptError(const ici::Error& error, std::string_view function = {});
// 0 stands for the calling thread's last error, which is errno. The operation may be null.
[[noreturn]] void ThrowWin32Error(const char* operation, int code = 0);
[[noreturn]] void ThrowWin32Error(const char* operation, std::error_code code);

// Takes the forms of the messages from the language module (texts 105 to 112). Until then, and for
// those that the module lacks, they are English.
void LoadExceptionFormats();
