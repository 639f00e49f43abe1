#include "albumist/foundation/script_native.h"

#include "platform/base/text.h"

void ReportNativeException(const std::exception& exception) {
    // A script's own error that went through C++ code is still the same error.
    if (const auto* script = dynamic_cast<const ICI_Exception*>(&exception))
        throw script->error();
    std::string message = exception.what();
    if (const auto* own = dynamic_cast<const platform::CException*>(&exception))
        message = own->GetErrorMessage();
    else if (dynamic_cast<const std::bad_alloc*>(&exception))
        message = platform::CMemoryException().GetErrorMessage();
    if (message.empty())
        message = "Can't get error message from MFC exception.";
    throw ici::Error(std::string(platform::CutText(message, 255)));
}

void RegisterNatives(std::span<const ici::Native> table) {
    try {
        Scripting().define_functions(Scripting().globals(), table);
    } catch (const ici::Error& error) {
        ThrowScriptError(error);
    }
}
