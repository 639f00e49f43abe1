// The notes themselves, and the file that keeps them: one line for each note.
#pragma once

#include "platform/classes/classes.h"

namespace notes {

struct Note {
    std::string text;
    int importance = 5; // 1 to 9
    int state = 0;      // To do, waiting, done.
    platform::Colour colour = platform::black;
};

class NotesDocument : public platform::CDocument {
public:
    static constexpr std::string_view class_name = "NotesDocument";
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<NotesDocument>();
    }

    const std::vector<Note>& notes() const { return notes_; }
    int selected() const { return selected_; } // -1: none.
    const Note* SelectedNote() const;

    void Select(int index);
    void Add(Note note);
    void Change(Note note); // The selected one.
    void Delete();

    bool OnOpenDocument(std::string_view path) override;
    bool OnSaveDocument(std::string_view path) override;
    void DeleteContents() override;

protected:
    const platform::MessageMap& GetMessageMap() const override;
    void OnAdd();
    void OnEdit();
    void OnColour();
    void OnUpdateSelected(platform::CCmdUI& state);
    void OnUpdateSave(platform::CCmdUI& state);
    void OnUpdateChanged(platform::CCmdUI& state);

private:
    void Changed();

    std::vector<Note> notes_;
    int selected_ = -1;
};

} // namespace notes
