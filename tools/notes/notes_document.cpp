#include "tools/notes/notes_document.h"

#include <algorithm>

#include "platform/base/file.h"
#include "platform/base/number.h"
#include "platform/base/path.h"
#include "platform/dialogs/dialogs.h"
#include "tools/notes/commands.h"

using namespace platform;

namespace notes {
namespace {

class NoteDialog : public CDialog {
public:
    explicit NoteDialog(Note& note) : CDialog(note_dialog), note_(note) {}

protected:
    void DoDataExchange(DataExchange& data) override {
        data.Text(1001, note_.text);
        data.Integer(1002, note_.importance, 1, 9);
        data.Radio(1003, note_.state);
    }

private:
    Note& note_;
};

std::string WriteNote(const Note& note) {
    return std::to_string(note.importance) + "\t" + std::to_string(note.state) + "\t" +
           std::to_string(note.colour) + "\t" + note.text + "\n";
}

std::optional<Note> ReadNote(std::string_view line) {
    Note note;
    long long numbers[3] = {};
    for (long long& number : numbers) {
        const auto read = ReadInteger(line);
        const size_t end = line.find('\t');
        if (!read || end == std::string_view::npos)
            return {};
        number = *read;
        line.remove_prefix(end + 1);
    }
    note.importance = static_cast<int>(std::clamp(numbers[0], 1LL, 9LL));
    note.state = static_cast<int>(std::clamp(numbers[1], 0LL, 2LL));
    note.colour = static_cast<Colour>(numbers[2]) & 0xFFFFFF;
    note.text = line;
    return note;
}

std::string Explain(StandardText id, std::string_view path, const std::string& why) {
    const std::string shown = DisplayPath(path);
    const MessageValue values[] = {std::string_view(shown), std::string_view(why)};
    return FormatStandardText(id, values);
}

} // namespace

const MessageMap& NotesDocument::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&NotesDocument::OnAdd>(add_note),
        OnCommand<&NotesDocument::OnEdit>(edit_note),
        OnUpdateCommand<&NotesDocument::OnUpdateSelected>(edit_note, colour_note),
        OnCommand<&NotesDocument::Delete>(delete_note),
        OnCommand<&NotesDocument::OnColour>(colour_note),
        OnUpdateCommand<&NotesDocument::OnUpdateSave>(ID_FILE_SAVE),
        OnUpdateCommand<&NotesDocument::OnUpdateChanged>(changed_indicator),
    };
    static const MessageMap map = {entries, &CDocument::GetMessageMap()};
    return map;
}

const Note* NotesDocument::SelectedNote() const {
    return selected_ < 0 ? nullptr : &notes_[static_cast<size_t>(selected_)];
}

void NotesDocument::Changed() {
    SetModifiedFlag();
    UpdateAllViews(nullptr);
}

void NotesDocument::Select(int index) {
    selected_ = std::clamp(index, -1, static_cast<int>(notes_.size()) - 1);
    UpdateAllViews(nullptr);
}

void NotesDocument::Add(Note note) {
    notes_.push_back(std::move(note));
    selected_ = static_cast<int>(notes_.size()) - 1;
    Changed();
}

void NotesDocument::Change(Note note) {
    notes_[static_cast<size_t>(selected_)] = std::move(note);
    Changed();
}

void NotesDocument::Delete() {
    notes_.erase(notes_.begin() + selected_);
    selected_ = std::min(selected_, static_cast<int>(notes_.size()) - 1);
    Changed();
}

void NotesDocument::OnAdd() {
    Note note;
    if (NoteDialog(note).DoModal() == IDOK)
        Add(note);
}

void NotesDocument::OnEdit() {
    Note note = *SelectedNote();
    if (NoteDialog(note).DoModal() == IDOK)
        Change(note);
}

void NotesDocument::OnColour() {
    Note note = *SelectedNote();
    CColorDialog dialog(note.colour);
    if (dialog.DoModal() == IDOK) {
        note.colour = dialog.GetColor();
        Change(note);
    }
}

void NotesDocument::OnUpdateSelected(CCmdUI& state) {
    state.Enable(selected_ >= 0);
}

void NotesDocument::OnUpdateSave(CCmdUI& state) {
    state.Enable(IsModified());
}

void NotesDocument::OnUpdateChanged(CCmdUI& state) {
    state.Enable(IsModified());
}

void NotesDocument::DeleteContents() {
    notes_.clear();
    selected_ = -1;
}

bool NotesDocument::OnOpenDocument(std::string_view path) {
    std::error_code error;
    const auto text = ReadFile(path, error);
    if (!text)
        throw CException(Explain(text_cannot_open, path, error.message()));
    std::vector<Note> read;
    for (std::string_view rest = *text; !rest.empty();) {
        const size_t end = std::min(rest.find('\n'), rest.size());
        const auto note = ReadNote(rest.substr(0, end));
        if (!note)
            throw CException(Explain(text_not_a_document, path, {}));
        read.push_back(*note);
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    CDocument::OnOpenDocument(path);
    notes_ = std::move(read);
    return true;
}

bool NotesDocument::OnSaveDocument(std::string_view path) {
    std::string text;
    for (const Note& note : notes_)
        text += WriteNote(note);
    std::error_code error;
    if (!WriteFile(path, text, error))
        throw CException(Explain(text_cannot_save, path, error.message()));
    return CDocument::OnSaveDocument(path);
}

} // namespace notes
