// The window of the program: buttons at the left, the list above the page, a status line.
#pragma once

#include "platform/classes/classes.h"

namespace notes {

class NotesFrame : public platform::CFrameWnd {
public:
    static constexpr std::string_view class_name = "NotesFrame";
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<NotesFrame>();
    }

protected:
    void PreCreateWindow(platform::WindowCreation& creation) override;
    bool OnCreateClient(platform::CreateStruct& creation,
                        platform::CCreateContext* context) override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnShowBar();
    void OnUpdateShowBar(platform::CCmdUI& state);
    void OnAbout();
    void OnToolTip(platform::NotifyHeader& notice);

private:
    platform::CStatusBar status_bar_;
    platform::CDialogBar buttons_;
    platform::CSplitterWnd splitter_;
};

} // namespace notes
