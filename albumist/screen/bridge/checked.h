// The renderer answers a failure with false or null; the album program wants an exception.
//
//     vwd_node* fill = VWDX_Check(context, vwd_create_fill_node(context));
//     VWDX_Check(context, vwd_set_alpha(context, fill, 0));
#pragma once

#include <string>
#include <utility>

#include "albumist/screen/vwd.h"
#include "platform/classes/exception.h"

class VWDX_Exception : public platform::CInternalException {
public:
    VWDX_Exception(int number, std::string text)
        : CInternalException(std::move(text)), number_(number) {}
    int number() const { return number_; } // The renderer's; 0 when it gave none.

private:
    int number_;
};

// Throws the calling thread's error and clears it.
[[noreturn]] void VWDX_ThrowLastError(vwd_context* context);
// For failures without a context.
[[noreturn]] void VWDX_ThrowEmpty();

template <class Result>
Result VWDX_Check(vwd_context* context, Result result) {
    if (!result)
        VWDX_ThrowLastError(context);
    return result;
}
