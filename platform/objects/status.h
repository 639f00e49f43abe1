// How a call to an object ended: 0 and above is success, below is failure.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

namespace platform {

enum HRESULT : int32_t {
    S_OK = 0,
    S_FALSE = 1, // It worked, and the answer is no.
    E_NOTIMPL = static_cast<int32_t>(0x80004001),
    E_NOINTERFACE = static_cast<int32_t>(0x80004002),
    E_POINTER = static_cast<int32_t>(0x80004003),
    E_ABORT = static_cast<int32_t>(0x80004004), // Somebody has decided against it.
    E_FAIL = static_cast<int32_t>(0x80004005),
    RPC_E_SERVER_DIED = static_cast<int32_t>(0x80010007),  // During the call.
    RPC_E_DISCONNECTED = static_cast<int32_t>(0x80010108), // Before it.
    RPC_E_TIMEOUT = static_cast<int32_t>(0x8001011F),      // See CallTimeLimit.
    DISP_E_MEMBERNOTFOUND = static_cast<int32_t>(0x80020003),
    DISP_E_TYPEMISMATCH = static_cast<int32_t>(0x80020005),
    DISP_E_OVERFLOW = static_cast<int32_t>(0x8002000A),
    DISP_E_BADPARAMCOUNT = static_cast<int32_t>(0x8002000E),
    CLASS_E_CLASSNOTAVAILABLE = static_cast<int32_t>(0x80040111), // Asked a server without it.
    REGDB_E_CLASSNOTREG = static_cast<int32_t>(0x80040154),       // Nobody has such a class.
    E_OUTOFMEMORY = static_cast<int32_t>(0x8007000E),
    E_INVALIDARG = static_cast<int32_t>(0x80070057),
    CO_E_SERVER_EXEC_FAILURE = static_cast<int32_t>(0x80080005), // The server did not start.
};

constexpr bool Succeeded(HRESULT status) {
    return status >= 0;
}

std::string StatusText(HRESULT status);

// A failed call, for methods that answer something better than a status. Methods throw it too:
// status and text reach the caller, in whichever process that is.
class ObjectError : public std::runtime_error {
public:
    explicit ObjectError(HRESULT status, const std::string& text = {})
        : std::runtime_error(text.empty() ? StatusText(status) : text), status_(status) {}
    HRESULT status() const { return status_; }

private:
    HRESULT status_;
};

} // namespace platform
