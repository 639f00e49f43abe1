#include "albumist/gob/render/error_advice.h"

#include "albumist/language/export.h"
#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "platform/base/text.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

// The library ends without a full stop.
std::string BGD_GetErrorText() {
    std::string text(platform::WithoutLineNumber(RX_error() ? RX_error() : ""));
    if (!text.empty() && !text.ends_with('.'))
        text += '.';
    return text;
}

// Whoever renders into a file on a disk does so among the temporary ones first.
static std::string FullDiskAdvice() {
    const std::string folder = platform::DisplayPath(platform::GetTempPath());
    const platform::MessageValue values[] = {folder};
    return platform::FormatInOrder(platform::LoadText(IDS_EXPORT_DISK_FULL), values);
}

static constexpr int stream_failed = 604000;

BGD_Failure BGD_GetFailure() {
    constexpr int page_script_failed = 801000;
    BGD_Failure failure = {BGD_GetErrorText(), RX_error_num() == page_script_failed};
    if (failure.is_damage)
        failure.text += platform::LoadText(IDS_EXPORT_BAD_PAGE);
    else if (RX_error_num() == stream_failed)
        failure.text += FullDiskAdvice();
    return failure;
}

BGD_Failure BGD_GetFailureInMemory() {
    return RX_error_num() == stream_failed ? BGD_OutOfMemory() : BGD_GetFailure();
}

BGD_Failure BGD_OutOfMemory() {
    return {platform::CMemoryException().Tell()};
}
