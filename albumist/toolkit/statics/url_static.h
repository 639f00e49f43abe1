// A static of a plain dialog whose text is a web address. It looks like a link, and a click opens
// the site's main page in the desktop's browser. Any other text is a link to the program's help.
#pragma once

#include "platform/classes/control_objects.h"

class URLStatic : public platform::CStatic {
protected:
    void PreSubclassWindow() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    enum LinkState { unopened, opening, opened, link_state_count };

    bool OnSetCursor();
    void OnPaint();
    void OnLButtonDown();

    LinkState link_state_ = unopened;
};
