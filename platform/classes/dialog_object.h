// A dialog as an object. It is shown with DoModal, which waits for it, or with Create, which does
// not.
#pragma once

#include "platform/classes/window_object.h"
#include "platform/dialogs/data_exchange.h"
#include "platform/dialogs/dialog.h"

namespace platform {

class CDialog : public CWnd {
public:
    static constexpr std::string_view class_name = "CDialog";

    explicit CDialog(unsigned template_id = 0, WindowHandle parent = 0)
        : template_id_(template_id), parent_(parent) {}
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CDialog>(); }

    // With the template of the constructor. Without a parent the main window, or the dialog in
    // front of it, waits meanwhile. Answers the id of the button that ended it, -1 without a
    // template.
    virtual intptr_t DoModal();
    void InitModalIndirect(DialogTemplate dialog, WindowHandle parent = 0);

    // A dialog beside other windows, or in one when its template has the style WS_CHILD.
    virtual bool Create(unsigned template_id, WindowHandle parent = 0);
    bool CreateIndirect(const DialogTemplate& dialog, WindowHandle parent = 0);

    void EndDialog(intptr_t result);
    unsigned template_id() const { return template_id_; }

    // Moves the data of DoDataExchange: from the controls when `save` is set. False when a value
    // was refused, which the person knows already.
    bool UpdateData(bool save = true);

    bool PreTranslateMessage(Message& message) override;

protected:
    virtual bool OnInitDialog(); // False: it has set the focus itself.
    virtual void OnOK();
    virtual void OnCancel();
    virtual void DoDataExchange(DataExchange&) {}

    const MessageMap& GetMessageMap() const override;

private:
    LResult OnInitDialogMessage(WParam, LParam);

    unsigned template_id_ = 0;
    WindowHandle parent_ = 0;
    std::optional<DialogTemplate> template_;
    bool modal_ = false;
};

} // namespace platform
