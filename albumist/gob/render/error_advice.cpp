#include "albumist/gob/render/error_advice.h"

#include "albumist/language/export.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

std::string BGD_GetErrorWithAdvice() {
    constexpr int stream_failed = 604000;
    constexpr int page_script_failed = 801000;
    std::string text = RX_error() ? RX_error() : "";
    if (RX_error_num() == stream_failed)
        text += platform::LoadString(IDS_EXPORT_DISK_FULL).value_or("");
    else if (RX_error_num() == page_script_failed)
        text += platform::LoadString(IDS_EXPORT_BAD_PAGE).value_or("");
    return text;
}
