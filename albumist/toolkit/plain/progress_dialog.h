// Lets a person wait for a worker and see how far it is. Its owner ends it with EndDialog(IDOK); a
// person can cancel it.
#pragma once

#include "albumist/foundation/progress.h"
#include "albumist/toolkit/plain/helpful_dialog.h"

class DLG_ProgressDialog : public UT_HelpfulDialog {
public:
    // Without a client nobody knows how far it is, and it has no bar.
    DLG_ProgressDialog(platform::WindowHandle parent, std::string title, std::string text,
                       RC_Ptr<UT_ProgressClient> client);

protected:
    bool OnInitDialog() override;
    void OnOK() override {} // Enter does not say that all is done.
    const platform::MessageMap& GetMessageMap() const override;
    void OnDestroy();

private:
    std::string title_;
    std::string text_;
    RC_Ptr<UT_ProgressClient> client_;
};
