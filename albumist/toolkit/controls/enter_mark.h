// Whether a push button is the one that Enter presses. Its dialog asks for its kind and marks it by
// its style; the plain button of a skinned one has given its kind up, so the answer is kept here.
#pragma once

#include "platform/controls/button.h"
#include "platform/windows/messages.h"

class VQK_EnterMark {
public:
    void FollowStyle(platform::ButtonStyle style) {
        shown_ = (style & platform::BS_TYPEMASK) == platform::BS_DEFPUSHBUTTON;
    }
    bool IsShown() const { return shown_; }
    platform::DialogCode code() const {
        return shown_ ? platform::DLGC_DEFPUSHBUTTON : platform::DLGC_UNDEFPUSHBUTTON;
    }

private:
    bool shown_ = false;
};
