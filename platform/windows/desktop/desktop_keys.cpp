#include "platform/windows/desktop/desktop_keys.h"

#include "platform/windows/desktop/desktop_input.h"
#include "platform/windows/keys.h"
#include "platform/windows/messages.h"

namespace platform {
namespace {

struct KeyPair {
    int qt;
    uint32_t key;
};
constexpr KeyPair pairs[] = {
    {Qt::Key_Backspace, VK_BACK},
    {Qt::Key_Tab, VK_TAB},
    {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},
    {Qt::Key_Enter, VK_RETURN},
    {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},
    {Qt::Key_Alt, VK_MENU},
    {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL},
    {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},
    {Qt::Key_PageDown, VK_NEXT},
    {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},
    {Qt::Key_Left, VK_LEFT},
    {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},
    {Qt::Key_Down, VK_DOWN},
    {Qt::Key_Print, VK_SNAPSHOT},
    {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},
    {Qt::Key_Help, VK_HELP},
    {Qt::Key_Meta, VK_LWIN},
    {Qt::Key_Menu, VK_APPS},
    {Qt::Key_NumLock, VK_NUMLOCK},
    {Qt::Key_ScrollLock, VK_SCROLL},
    {Qt::Key_Clear, VK_CLEAR},
    {Qt::Key_Semicolon, VK_OEM_1},
    {Qt::Key_Colon, VK_OEM_1},
    {Qt::Key_Equal, VK_OEM_PLUS},
    {Qt::Key_Plus, VK_OEM_PLUS},
    {Qt::Key_Comma, VK_OEM_COMMA},
    {Qt::Key_Less, VK_OEM_COMMA},
    {Qt::Key_Minus, VK_OEM_MINUS},
    {Qt::Key_Underscore, VK_OEM_MINUS},
    {Qt::Key_Period, VK_OEM_PERIOD},
    {Qt::Key_Greater, VK_OEM_PERIOD},
    {Qt::Key_Slash, VK_OEM_2},
    {Qt::Key_Question, VK_OEM_2},
    {Qt::Key_QuoteLeft, VK_OEM_3},
    {Qt::Key_AsciiTilde, VK_OEM_3},
    {Qt::Key_BracketLeft, VK_OEM_4},
    {Qt::Key_BraceLeft, VK_OEM_4},
    {Qt::Key_Backslash, VK_OEM_5},
    {Qt::Key_Bar, VK_OEM_5},
    {Qt::Key_BracketRight, VK_OEM_6},
    {Qt::Key_BraceRight, VK_OEM_6},
    {Qt::Key_Apostrophe, VK_OEM_7},
    {Qt::Key_QuoteDbl, VK_OEM_7},
};

constexpr KeyPair keypad[] = {
    {Qt::Key_Asterisk, VK_MULTIPLY}, {Qt::Key_Plus, VK_ADD},      {Qt::Key_Minus, VK_SUBTRACT},
    {Qt::Key_Period, VK_DECIMAL},    {Qt::Key_Comma, VK_DECIMAL}, {Qt::Key_Slash, VK_DIVIDE},
};

// What stands on the keys of the main block on an American keyboard, row by row, with the number
// that X11 and Wayland give to each row's first key.
struct KeyRow {
    uint32_t first;
    std::string_view signs;
};
constexpr KeyRow key_rows[] = {
    {10, "1234567890"}, {24, "QWERTYUIOP"}, {38, "ASDFGHJKL"}, {52, "ZXCVBNM"}};

char SignAtPlace(uint32_t place) {
    for (const KeyRow& row : key_rows)
        if (place >= row.first && place - row.first < row.signs.size())
            return row.signs[place - row.first];
    return 0;
}

// Shortcuts are Latin letters and digits. A key that has neither counts by its place when it has a
// letter of another script, or stands in the row of digits (which French keys type only with
// Shift).
uint32_t KeyByPlace(const QKeyEvent& event) {
    constexpr int first_of_other_scripts = 0x0370;
    const char sign = SignAtPlace(event.nativeScanCode());
    const bool is_character = event.key() < Qt::Key_Escape;
    const bool is_digit = sign >= '0' && sign <= '9';
    return is_character && (is_digit || event.key() >= first_of_other_scripts)
               ? static_cast<uint32_t>(sign)
               : 0;
}

// A dead key types nothing, but a letter right behind it has its accent. Input methods see to that
// only where there is a caret, and words may also begin elsewhere.
QString WithAccent(const QKeyEvent& event) {
    // From Key_Dead_Grave on.
    constexpr std::u16string_view accents =
        u"\u0300\u0301\u0302\u0303\u0304\u0306\u0307\u0308\u030A\u030B\u030C\u0327\u0328";
    static char16_t accent = 0;
    static uint64_t next_press = 0; // Any other key or click drops the accent.
    const auto dead_key = static_cast<size_t>(event.key() - Qt::Key_Dead_Grave);
    const bool is_dead = dead_key < accents.size();
    if (is_dead)
        accent = accents[dead_key];
    else if (PressCount() != next_press)
        return event.text();
    if (is_dead || event.key() == Qt::Key_Shift)
        next_press = PressCount() + 1;
    const QString letter = (event.text() + QChar(accent)).normalized(QString::NormalizationForm_C);
    // Not every letter can have it.
    return letter.size() == event.text().size() ? letter : event.text();
}

} // namespace

uint32_t KeyOf(const QKeyEvent& event) {
    const int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9)
            return VK_NUMPAD0 + static_cast<uint32_t>(key - Qt::Key_0);
        for (const KeyPair& pair : keypad)
            if (pair.qt == key)
                return pair.key;
    }
    if ((key >= Qt::Key_0 && key <= Qt::Key_9) || (key >= Qt::Key_A && key <= Qt::Key_Z))
        return static_cast<uint32_t>(key);
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return VK_F1 + static_cast<uint32_t>(key - Qt::Key_F1);
    if (const uint32_t by_place = KeyByPlace(event))
        return by_place;
    for (const KeyPair& pair : pairs)
        if (pair.qt == key)
            return pair.key;
    return VK_PACKET; // AltGr too: it only chooses what other keys type.
}

std::string TextOf(const QKeyEvent& event) {
    // The Delete key has a character that nobody wants in a text.
    if (event.key() == Qt::Key_Delete)
        return {};
    if (event.key() == Qt::Key_Backtab)
        return "\t";
    if ((event.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) == Qt::ControlModifier) {
        const uint32_t key = KeyOf(event);
        if (key >= 'A' && key <= 'Z')
            return std::string(1, static_cast<char>(key - 'A' + 1));
        if (!event.text().isEmpty() && event.text().front() >= u' ')
            return {}; // A shortcut types nothing.
    }
    return WithAccent(event).toStdString();
}

uint32_t KeysOf(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    return (buttons & Qt::LeftButton ? MK_LBUTTON : 0) |
           (buttons & Qt::RightButton ? MK_RBUTTON : 0) |
           (buttons & Qt::MiddleButton ? MK_MBUTTON : 0) |
           (modifiers & Qt::ShiftModifier ? MK_SHIFT : 0) |
           (modifiers & Qt::ControlModifier ? MK_CONTROL : 0);
}

} // namespace platform
