#include "albumist/screen/bridge/checked.h"

#include "platform/base/text.h"

void VWDX_ThrowLastError(vwd_context* context) {
    const char* text = nullptr;
    const int number = vwd_get_error(context, &text);
    if (number == 0)
        VWDX_ThrowEmpty();
    std::string kept(platform::CutText(text ? text : "", vwd_error_text_size));
    vwd_clear_error(context);
    throw VWDX_Exception(number, std::move(kept));
}

void VWDX_ThrowEmpty() {
    throw VWDX_Exception(0, {});
}
