// What the wizard's pages share: a picture on the left, and a heading over their controls.
#pragma once

#include "albumist/export/orchestrator.h"
#include "albumist/toolkit/plain/wizard.h"
#include "albumist/toolkit/statics/image_loading_static.h"

class EW_WizardPage : public UT_WizardPage {
public:
    virtual void Refresh() = 0; // Shows what the orchestrator has.
    virtual bool StartsExport() const { return false; }

protected:
    EW_WizardPage(unsigned dialog, unsigned heading, EW_Orchestrator& job)
        : UT_WizardPage(dialog), job_(job), heading_(heading) {}

    bool OnInitDialog() override;
    const platform::MessageMap& GetMessageMap() const override;

    void ShowPicture(int id);
    void ShowText(unsigned control, const std::string& text); // Leaves the same text alone.
    void GiveFocusTo(unsigned control);
    platform::WindowHandle Item(unsigned control) const;

    EW_Orchestrator& job_;

private:
    platform::LResult OnGiveFocus(platform::WParam control, platform::LParam);

    const unsigned heading_; // The control.
    UT_JpegStatic picture_;
    platform::Size picture_size_;
    int shown_picture_ = 0;
};
