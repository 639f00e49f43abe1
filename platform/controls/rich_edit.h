// A field for formatted text of any length: the class "RichEdit20A".
//
// It knows the messages of plain edits (edit.h) and those below. Places are bytes of the text that
// WM_GETTEXT gives, in which a line feed ends each paragraph but the last.
#pragma once

#include <functional>

#include "platform/controls/control.h"
#include "platform/controls/edit.h"

namespace platform {

using CharFormatMask = uint32_t;
constexpr CharFormatMask CFM_BOLD = 0x00000001;
constexpr CharFormatMask CFM_ITALIC = 0x00000002;
constexpr CharFormatMask CFM_UNDERLINE = 0x00000004;
constexpr CharFormatMask CFM_CHARSET = 0x08000000;
constexpr CharFormatMask CFM_FACE = 0x20000000;
constexpr CharFormatMask CFM_COLOR = 0x40000000;
constexpr CharFormatMask CFM_SIZE = 0x80000000;
constexpr CharFormatMask CFM_ALL =
    CFM_BOLD | CFM_ITALIC | CFM_UNDERLINE | CFM_CHARSET | CFM_FACE | CFM_COLOR | CFM_SIZE;

using CharFormatEffects = uint32_t;
constexpr CharFormatEffects CFE_BOLD = 0x00000001;
constexpr CharFormatEffects CFE_ITALIC = 0x00000002;
constexpr CharFormatEffects CFE_UNDERLINE = 0x00000004;
constexpr CharFormatEffects CFE_AUTOCOLOR = 0x40000000; // The system's colour for texts.

struct CharFormat {
    uint32_t mask = 0; // What is to be set; of an answer, what is the same over the selection.
    uint32_t effects = 0;
    int height = 0; // In twentieths of a point.
    Colour colour = black;
    int character_set = 0;
    int pitch_and_family = 0; // Goes with the face.
    std::string face = {};
};

using ParaFormatMask = uint32_t;
constexpr ParaFormatMask PFM_ALIGNMENT = 0x00000008;
constexpr ParaFormatMask PFM_TABSTOPS = 0x00000010;

using ParagraphAlignment = uint16_t;
constexpr ParagraphAlignment PFA_LEFT = 1;
constexpr ParagraphAlignment PFA_RIGHT = 2;
constexpr ParagraphAlignment PFA_CENTER = 3;

struct ParaFormat {
    uint32_t mask = 0;
    uint16_t alignment = PFA_LEFT;
    std::vector<int> tabs = {}; // In twentieths of a point.
};

struct CharRange {
    int minimum = 0;
    int maximum = -1; // (0, -1) is everything.
};

// Hands out or takes in up to `size` bytes and says how many. Any answer but 0 ends the stream with
// this error.
struct EditStream {
    std::function<uint32_t(char* bytes, size_t size, size_t& done)> callback;
    uint32_t error = 0;
};

using StreamFormat = uint32_t;
constexpr StreamFormat SF_TEXT = 1;
constexpr StreamFormat SF_RTF = 2;
constexpr StreamFormat SFF_SELECTION = 0x8000; // Only the selection is written or replaced.

using RichEditMessage = uint32_t;
constexpr RichEditMessage EM_EXGETSEL = WM_USER + 52;      // l: CharRange*.
constexpr RichEditMessage EM_EXSETSEL = WM_USER + 55;      // l: const CharRange*.
constexpr RichEditMessage EM_GETCHARFORMAT = WM_USER + 58; // l: CharFormat*. Its mask.
constexpr RichEditMessage EM_GETPARAFORMAT = WM_USER + 61; // l: ParaFormat*. Its mask.
constexpr RichEditMessage EM_GETSELTEXT = WM_USER + 62;    // l: std::string*. The length.
constexpr RichEditMessage EM_HIDESELECTION = WM_USER + 63; // w: whether to hide it.
constexpr RichEditMessage EM_PASTESPECIAL = WM_USER + 64;  // w: clipboard format, 0: the best.
constexpr RichEditMessage EM_SETBKGNDCOLOR = WM_USER + 67; // w: the system's, l: else this colour.
constexpr RichEditMessage EM_SETCHARFORMAT = WM_USER + 68; // w: SCF_, l: const CharFormat*.
constexpr RichEditMessage EM_SETEVENTMASK = WM_USER + 69;  // l: ENM_ bits. Those before.
constexpr RichEditMessage EM_SETPARAFORMAT = WM_USER + 71; // l: const ParaFormat*.
constexpr RichEditMessage EM_STREAMIN = WM_USER + 73;      // w: SF_, l: EditStream*. The length.
constexpr RichEditMessage EM_STREAMOUT = WM_USER + 74;
constexpr RichEditMessage EM_SETOPTIONS = WM_USER + 77; // l: ECO_ bits to add.
constexpr RichEditMessage EM_REDO = WM_USER + 84;
constexpr RichEditMessage EM_CANREDO = WM_USER + 85;

// For an empty selection, the format of what is typed there next.
constexpr uint32_t SCF_SELECTION = 1;
constexpr uint32_t SCF_ALL = 4;

// What the parent hears of; at first nothing.
using EventMask = uint32_t;
constexpr EventMask ENM_CHANGE = 0x00000001;

using EditOption = uint32_t;
constexpr EditOption ECO_AUTOWORDSELECTION = 0x00000001; // Dragging beyond a word selects words.
constexpr EditOption ECO_NOHIDESEL = 0x00000100;         // These are the styles of the same name.

void RegisterRichEdit();

} // namespace platform
