#include "platform/classes/exception.h"

#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

namespace platform {

int CException::ReportError(uint32_t type) const {
    return AfxMessageBox(GetErrorMessage(), type);
}

int CInternalException::ReportError(uint32_t type) const {
    const std::string details = GetErrorMessage();
    const MessageValue values[] = {std::string_view(details)};
    return AfxMessageBox(FormatStandardText(text_internal_error, values), type);
}

CMemoryException::CMemoryException() : CException(LoadStandardText(text_no_memory)) {}

CResourceException::CResourceException() : CException(LoadStandardText(text_no_resource)) {}

} // namespace platform
