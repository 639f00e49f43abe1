// The list of all notes, and the selected one in large letters.
#pragma once

#include "tools/notes/notes_document.h"

namespace notes {

class NoteList : public platform::CScrollView {
public:
    static constexpr std::string_view class_name = "NoteList";
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<NoteList>();
    }

protected:
    void OnUpdate(platform::CView* sender, platform::LParam hint, CObject* object) override;
    void OnDraw(platform::DeviceContext& context) override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnLButtonDblClk();
    void OnKeyDown(uint32_t key, uint32_t count, uint32_t bits);
    void OnContextMenu(platform::WindowHandle window, platform::Point point);

private:
    NotesDocument& document() const { return static_cast<NotesDocument&>(*GetDocument()); }
};

class NotePage : public platform::CView {
public:
    static constexpr std::string_view class_name = "NotePage";
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<NotePage>();
    }

protected:
    void OnDraw(platform::DeviceContext& context) override;
};

} // namespace notes
