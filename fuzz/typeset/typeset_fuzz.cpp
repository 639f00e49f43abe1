// Rich text from an album or the clipboard, through reader, layout and writer.
#include <cstdlib>

#include "albumist/foundation/exception.h"
#include "albumist/gob/fill_stroke_effect.h"
#include "albumist/gob/text_gob.h"

namespace {

// Whatever the text was, each string of the page text ends in the line in which it began, and only
// a font's name stands in one.
void CheckStrings(std::string_view page_text) {
    bool in_string = false;
    for (size_t at = 0; at < page_text.size(); at++) {
        const char c = page_text[at];
        if (c == '"')
            in_string = !in_string;
        else if (in_string && c == '\\')
            at++;
        else if (in_string ? c == '\n' : c == '\\' || c == '#' || c < '\n')
            std::abort();
    }
}

} // namespace

// The first byte is the width of the box.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0)
        return 0;
    const RC_Ptr<O_RTFGob> text = O_RTFGob::Create(std::string(data + 1, data + size), data[0]);
    const RC_Ptr<O_FillStrokeEffect> ink = O_FillStrokeEffect::Create();
    ink->SetFill(O_FlatFill::FromColour({}));
    text->SetDrawEffect(ink);
    try {
        text->GetTypesetResults();
    } catch (const O_GobException&) {
        return 0;
    }
    CheckStrings(text->GenerateScript()->GetText());
    text->GetEdges();
    return 0;
}
