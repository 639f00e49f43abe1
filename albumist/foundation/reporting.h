// Tells a person of errors that would otherwise end somebody else's work, or that nobody else would
// tell.
#pragma once

#include <new>

#include "platform/classes/exception.h"

constexpr uint32_t failure_box_style = platform::MB_ICONEXCLAMATION | platform::MB_SYSTEMMODAL;

// False when the work threw.
template <class Work>
bool ReportFailureOf(Work work) {
    try {
        work();
        return true;
    } catch (const platform::CException& error) {
        error.ReportError(failure_box_style);
    } catch (const std::bad_alloc&) {
        platform::CMemoryException().ReportError(failure_box_style);
    } catch (const std::exception& error) {
        platform::CInternalException(error.what()).ReportError(failure_box_style);
    }
    return false;
}
