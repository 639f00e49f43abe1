// A plain dialog that answers F1 and its Help button with the topic that has its template's number.
#pragma once

#include "platform/classes/dialog_object.h"

class UT_HelpfulDialog : public platform::CDialog {
public:
    explicit UT_HelpfulDialog(unsigned template_id, platform::WindowHandle parent = 0)
        : CDialog(template_id, parent), help_context_id_(template_id) {}

    virtual uint32_t GetHelpContextId() const { return help_context_id_; }

protected:
    const platform::MessageMap& GetMessageMap() const override;
    bool OnHelpInfo();
    void OnHelpCommand();

private:
    uint32_t help_context_id_;
};
