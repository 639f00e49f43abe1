#include "tools/resources/compiler.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "tools/resources/control_kinds.h"

namespace resources {

using namespace platform;

namespace {

// Controls that nobody asks for share this id.
constexpr uint32_t no_id = 0xFFFF;

// Calls `read` with the first word of each line of a block in braces.
template <typename Read>
void ReadBlock(Source& source, Read read) {
    source.Expect(Token::open, "{");
    for (source.SkipLineEnds(); !source.Take(Token::close); source.SkipLineEnds()) {
        read(source.Expect(Token::word, "a word at the start of the line").value);
        source.Expect(Token::line_end, "the end of the line");
    }
}

uint32_t MenuStateOf(Source& source, const std::string& word) {
    if (word == "grayed")
        return menu_grayed;
    if (word == "checked")
        return menu_checked;
    if (word == "ownerdraw")
        return menu_owner_drawn;
    source.Fail("Unknown state " + word);
}

Accelerator ParseKeys(Source& source, std::string_view word) {
    Accelerator result;
    result.modifiers = Accelerator::virtual_key;
    while (true) {
        size_t plus = word.find('+');
        if (plus == std::string_view::npos)
            break;
        std::string_view modifier = word.substr(0, plus);
        uint32_t bit = modifier == "Ctrl"    ? Accelerator::control
                       : modifier == "Shift" ? Accelerator::shift
                       : modifier == "Alt"   ? Accelerator::alt
                                             : 0u;
        if (bit == 0)
            source.Fail("Unknown key " + std::string(modifier));
        result.modifiers |= bit;
        word.remove_prefix(plus + 1);
    }
    std::optional<uint32_t> key = FindKey(word);
    if (!key)
        source.Fail("Unknown key " + std::string(word));
    result.key = *key;
    return result;
}

} // namespace

std::string Compiler::ReadNames(Source source) {
    std::string header = "// Written by the resource compiler.\n#pragma once\n\n";
    while (source.Peek().kind != Token::end) {
        const Token token = source.Next();
        if (token.kind != Token::word || !source.Take(Token::equals))
            continue;
        const auto number = static_cast<uint32_t>(source.Expect(Token::number, "a number").amount);
        if (token.value.find_first_of("+-") != std::string::npos)
            source.Fail(token.value + " cannot be a name");
        if (!names_.emplace(token.value, number).second)
            source.Fail("The name " + token.value + " is defined twice");
        header += "constexpr unsigned " + token.value + " = " + std::to_string(number) + ";\n";
    }
    return header;
}

void Compiler::Compile(Source source, std::string_view folder) {
    for (source.SkipLineEnds(); !source.Take(Token::end); source.SkipLineEnds()) {
        std::string word = source.Expect(Token::word, "a kind of resource").value;
        if (word == "name") {
            Number(source, "a name");
        } else if (word == "file") {
            AddFile(source, folder);
        } else if (word == "string") {
            uint32_t id = Number(source, "the id of the text");
            Add(source, resource_type::string, id, source.Expect(Token::text, "a text").value);
        } else if (word == "cursor") {
            uint32_t id = Number(source, "the id of the cursor");
            Add(source, resource_type::cursor, id, source.Expect(Token::text, "a shape").value);
        } else if (word == "menu") {
            ResourceName id = Name(source, "the id of the menu");
            Add(source, resource_type::menu, id, WriteMenu(ReadMenu(source)));
        } else if (word == "accelerators") {
            ResourceName id = Name(source, "the id of the table");
            Add(source, resource_type::accelerators, id,
                WriteAccelerators(ReadAccelerators(source)));
        } else if (word == "dialog") {
            ResourceName id = Name(source, "the id of the dialog");
            Add(source, resource_type::dialog, id, WriteDialog(ReadDialog(source)));
        } else {
            source.Fail("Unknown kind of resource " + word);
        }
        source.Expect(Token::line_end, "the end of the line");
    }
}

uint32_t Compiler::Number(Source& source, const char* what) {
    if (source.Peek().kind != Token::word) {
        int64_t number = source.Expect(Token::number, what).amount;
        if (number < INT32_MIN || number > UINT32_MAX)
            source.Fail("The number does not fit into 32 bits");
        return static_cast<uint32_t>(number);
    }
    std::string name = source.Next().value;
    auto found = names_.find(name);
    if (found == names_.end())
        source.Fail("Unknown name " + name);
    if (source.Take(Token::equals))
        source.Next(); // ReadNames has read the number.
    return found->second;
}

ResourceName Compiler::Name(Source& source, const char* what) {
    if (source.Peek().kind == Token::text)
        return ResourceName(source.Next().value);
    return ResourceName(Number(source, what));
}

void Compiler::Add(Source& source, unsigned type, const ResourceName& id, std::string data) {
    if (!writer_.Add(type, id, std::move(data)))
        source.Fail("The id " + id.text() + " is used twice");
}

void Compiler::AddFile(Source& source, std::string_view folder) {
    ResourceName type = Name(source, "the type of the data");
    ResourceName id = Name(source, "the id of the data");
    std::string path = source.Expect(Token::text, "the path of the file").value;
    path = PathCombine(folder, ProgramPath(path));
    std::error_code error;
    std::optional<std::string> data = ReadFile(path, error);
    if (!data)
        source.Fail(DisplayPath(path) + ": " + error.message());
    if (!writer_.Add(type, id, std::move(*data)))
        source.Fail("The id " + id.text() + " is used twice");
    files_.push_back(path);
}

MenuItem Compiler::ReadMenuItem(Source& source, const std::string& word) {
    MenuItem item;
    if (word == "separator") {
        item.state = menu_separator;
    } else if (word == "popup") {
        item.text = source.Expect(Token::text, "the text of the popup").value;
        item.state = menu_popup;
        item.items = ReadMenu(source);
    } else if (word == "item") {
        item.id = Number(source, "the id of the item");
        item.text = source.Expect(Token::text, "the text of the item").value;
        while (source.Peek().kind == Token::word)
            item.state |= MenuStateOf(source, source.Next().value);
    } else {
        source.Fail("Expected item, popup or separator instead of " + word);
    }
    return item;
}

std::vector<MenuItem> Compiler::ReadMenu(Source& source) {
    std::vector<MenuItem> items;
    ReadBlock(source,
              [&](const std::string& word) { items.push_back(ReadMenuItem(source, word)); });
    return items;
}

std::vector<Accelerator> Compiler::ReadAccelerators(Source& source) {
    std::vector<Accelerator> table;
    ReadBlock(source, [&](const std::string& word) {
        Accelerator entry = ParseKeys(source, word);
        for (const Accelerator& other : table) {
            if (other.key == entry.key && other.modifiers == entry.modifiers)
                source.Fail("The key " + word + " is used twice");
        }
        entry.command = Number(source, "the id of the command");
        table.push_back(entry);
    });
    return table;
}

DialogTemplate Compiler::ReadDialog(Source& source) {
    DialogTemplate dialog;
    dialog.caption = source.Expect(Token::text, "the caption").value;
    dialog.place = ReadPlace(source);
    ReadStyles(source, "", dialog.style);
    if (dialog.style == 0) {
        constexpr uint32_t plain_dialog =
            0x80C80080; // A popup with caption, frame and system menu.
        dialog.style = plain_dialog;
    }
    Ids used;
    ReadBlock(source, [&](const std::string& word) {
        if (word == "font") {
            dialog.font_face = source.Expect(Token::text, "the name of the font").value;
            dialog.font_size = static_cast<int32_t>(Number(source, "the size of the font"));
        } else {
            dialog.controls.push_back(ReadControl(source, word, used));
        }
    });
    return dialog;
}

DialogControl Compiler::ReadControl(Source& source, const std::string& word, Ids& used) {
    DialogControl control;
    if (word == "control") {
        control.window_class = source.Expect(Token::text, "the window class").value;
        control.style = style_child | style_visible;
    } else if (const ControlKind* kind = FindControlKind(word)) {
        control.window_class = kind->window_class;
        control.style = kind->style;
        control.extended_style = kind->extended_style;
    } else {
        source.Fail("Unknown control " + word);
    }
    control.id = no_id;
    if (source.Peek().kind != Token::text)
        control.id = Number(source, "the id or the text of the control");
    if (control.id != no_id && !used.insert(control.id).second)
        source.Fail("The dialog has two controls with the id " + std::to_string(control.id));
    if (source.Peek().kind == Token::text)
        control.text = source.Next().value;
    control.place = ReadPlace(source);
    ReadStyles(source, control.window_class, control.style);
    return control;
}

DialogRect Compiler::ReadPlace(Source& source) {
    DialogRect place;
    for (int32_t* side : {&place.x, &place.y, &place.width, &place.height})
        *side = static_cast<int32_t>(source.Expect(Token::number, "x, y, width and height").amount);
    return place;
}

// Styles are words or plain bits, added to what a window has by itself; `hidden` and `notab` take
// that away.
void Compiler::ReadStyles(Source& source, std::string_view window_class, uint32_t& style) {
    while (source.Peek().kind == Token::word || source.Peek().kind == Token::number) {
        if (source.Peek().kind == Token::number) {
            style |= Number(source, "a style");
            continue;
        }
        std::string word = source.Next().value;
        std::optional<uint32_t> bits = FindStyle(window_class, word);
        if (word == "hidden")
            style &= ~style_visible;
        else if (word == "notab")
            style &= ~style_tab_stop;
        else if (bits)
            style |= *bits;
        else
            source.Fail("Unknown style " + word);
    }
}

} // namespace resources
