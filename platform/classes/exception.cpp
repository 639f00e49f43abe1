#include "platform/classes/exception.h"

#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

namespace platform {

std::string CException::Tell() const {
    Log();
    return GetErrorMessage();
}

int CException::ReportError(uint32_t type) const {
    return AfxMessageBox(Tell(), type);
}

std::string CInternalException::Tell() const {
    const std::string details = CException::Tell();
    const MessageValue values[] = {std::string_view(details)};
    return FormatStandardText(text_internal_error, values);
}

CMemoryException::CMemoryException() : CException(LoadStandardText(text_no_memory)) {}

CResourceException::CResourceException() : CException(LoadStandardText(text_no_resource)) {}

} // namespace platform
