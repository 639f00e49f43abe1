#include "albumist/gob/render/error_advice.h"

#include "albumist/language/export.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

// The library begins with the line of the page description, which tells a person nothing, and ends
// without a full stop.
std::string BGD_GetErrorText() {
    const std::string error = RX_error() ? RX_error() : "";
    const size_t colon = error.find(": ");
    const bool numbered = colon != error.npos && colon == error.find_first_not_of("0123456789");
    std::string text = numbered ? error.substr(colon + 2) : error;
    if (!text.empty() && !text.ends_with('.'))
        text += '.';
    return text;
}

std::string BGD_GetErrorWithAdvice() {
    constexpr int stream_failed = 604000;
    constexpr int page_script_failed = 801000;
    std::string text = BGD_GetErrorText();
    if (RX_error_num() == stream_failed)
        text += platform::LoadText(IDS_EXPORT_DISK_FULL);
    else if (RX_error_num() == page_script_failed)
        text += platform::LoadText(IDS_EXPORT_BAD_PAGE);
    return text;
}
