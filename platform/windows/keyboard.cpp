// The keyboard, input methods, and the caret where they write.

#include <algorithm>
#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"

namespace platform {
namespace {

struct KeyBit {
    uint32_t key;
    uint32_t bit;
};
constexpr KeyBit mouse_keys[] = {{VK_LBUTTON, MK_LBUTTON},
                                 {VK_RBUTTON, MK_RBUTTON},
                                 {VK_MBUTTON, MK_MBUTTON},
                                 {VK_SHIFT, MK_SHIFT},
                                 {VK_CONTROL, MK_CONTROL}};

void SetDown(uint8_t& key, bool down) {
    key = static_cast<uint8_t>((key & 1) | (down ? 0x80 : 0));
}

// What was held when the input came holds for its messages.
void TakeHeldKeys(const RawInput& input) {
    const TreeLock tree;
    uint8_t* const keys = GetInputState().keys_at_message;
    for (const KeyBit& one : mouse_keys)
        SetDown(keys[one.key], input.keys & one.bit);
    SetDown(keys[VK_MENU], input.alt);
}

bool IsExtended(uint32_t key) {
    return (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_INSERT || key == VK_DELETE ||
           key == VK_DIVIDE || key == VK_LWIN || key == VK_RWIN || key == VK_APPS;
}

Message MakeMessage(WindowHandle window, uint32_t message, WParam wparam, LParam lparam,
                    const RawInput& input) {
    return {window, message, wparam, lparam, input.time, input.point};
}

void TranslateKey(WindowHandle window, const RawInput& input, std::deque<InputMessage>& ready) {
    bool alt = false;
    {
        const TreeLock tree;
        InputState& state = GetInputState();
        uint8_t& key = state.keys_at_message[input.key & 0xFF];
        if (input.pressed && !(key & 0x80))
            key ^= 1;
        SetDown(key, input.pressed);
        // Ctrl and Alt together stand for the key that types third characters.
        alt = (state.keys_at_message[VK_MENU] & 0x80 || input.key == VK_MENU) &&
              !(state.keys_at_message[VK_CONTROL] & 0x80);
    }
    uint32_t bits = 1;
    if (IsExtended(input.key))
        bits |= key_extended;
    if (alt)
        bits |= key_alt_held;
    if (input.repeated || !input.pressed)
        bits |= key_was_down;
    if (!input.pressed)
        bits |= key_released;
    const uint32_t down = alt || input.key == VK_F10 ? WM_SYSKEYDOWN : WM_KEYDOWN;
    ready.push_back({.message = MakeMessage(window, down + (input.pressed ? 0 : 1), input.key,
                                            static_cast<LParam>(bits), input),
                     .text = input.pressed ? input.text : std::string()});
}

void TranslateText(WindowHandle window, const RawInput& input, std::deque<InputMessage>& ready) {
    for (size_t at = 0; at < input.text.size();)
        ready.push_back(
            {.message = MakeMessage(window, WM_CHAR, NextCharacter(input.text, at), 1, input)});
}

void TranslateComposition(WindowHandle window, const RawInput& input,
                          std::deque<InputMessage>& ready) {
    bool was_composing = false;
    const bool composing = !input.text.empty();
    {
        const TreeLock tree;
        was_composing = !std::exchange(GetInputState().composition, input.text).empty();
    }
    if (!was_composing && !composing)
        return;
    if (!was_composing)
        ready.push_back({.message = MakeMessage(window, WM_IME_STARTCOMPOSITION, 0, 0, input)});
    const auto text = std::make_shared<const Composition>(Composition{input.text, input.cursor});
    ready.push_back(
        {.message = MakeMessage(window, WM_IME_COMPOSITION, 0, AsLParam(text.get()), input),
         .composition = text});
    if (!composing)
        ready.push_back({.message = MakeMessage(window, WM_IME_ENDCOMPOSITION, 0, 0, input)});
}

// Tells the host where the caret is and whether it can be seen.
void ShowCaretNow() {
    WindowHandle top = 0;
    Rect place;
    bool visible = false;
    {
        const TreeLock tree;
        const InputState::Caret& caret = GetInputState().caret;
        WindowRecord* window = tree.Find(caret.window);
        if (window) {
            WindowRecord& root = RootOf(*window);
            top = root.handle;
            const Rect client = MakeRect({}, window->client.size());
            const Rect wanted = MakeRect(caret.place, caret.size);
            const Rect inside = Intersect(wanted, client);
            // Out of sight it still tells on which side the text is.
            const Point nearest = {std::clamp(wanted.left, 0, std::max(client.right - 1, 0)),
                                   std::clamp(wanted.top, 0, std::max(client.bottom - 1, 0))};
            place = Move(inside.empty() ? MakeRect(nearest, {1, 1}) : inside,
                         ClientOnScreen(*window) - CornerOnScreen(root));
            visible = caret.hidden == 0 && GetInputState().focus == caret.window && !inside.empty();
        }
    }
    GetHost().SetCaret(top, place, visible);
}

} // namespace

void CommitComposition() {
    WindowHandle window = 0;
    std::string text;
    {
        const TreeLock tree;
        window = GetInputState().focus;
        text = std::exchange(GetInputState().composition, {});
    }
    if (text.empty())
        return;
    GetHost().EndComposition();
    const auto commit = [window, text] {
        const Composition none;
        SendMessage(window, WM_IME_COMPOSITION, 0, AsLParam(&none));
        for (size_t at = 0; at < text.size();)
            SendMessage(window, WM_CHAR, NextCharacter(text, at), 1);
        SendMessage(window, WM_IME_ENDCOMPOSITION);
    };
    if (const std::thread::id thread = GetWindowThread(window);
        thread == std::this_thread::get_id())
        commit();
    else
        RunOnThread(thread, commit);
}

void TranslateInput(const RawInput& input, std::deque<InputMessage>& ready) {
    TakeHeldKeys(input);
    if (input.kind == RawInput::Kind::work)
        input.call();
    else if (input.kind >= RawInput::Kind::key)
        TranslateKeyboard(input, ready);
    else
        TranslateMouse(input, ready);
}

void TranslateKeyboard(const RawInput& input, std::deque<InputMessage>& ready) {
    WindowHandle window = GetFocus();
    if (window == 0)
        window = GetActiveWindow();
    if (window == 0)
        return;
    if (input.kind == RawInput::Kind::key)
        TranslateKey(window, input, ready);
    else if (input.kind == RawInput::Kind::text)
        TranslateText(window, input, ready);
    else
        TranslateComposition(window, input, ready);
}

int16_t GetKeyState(uint32_t key) {
    const TreeLock tree;
    const uint8_t state = GetInputState().keys_at_message[key & 0xFF];
    return static_cast<int16_t>((state & 0x80 ? 0x8000 : 0) | (state & 1));
}

int16_t GetAsyncKeyState(uint32_t key) {
    const TreeLock tree;
    return static_cast<int16_t>(GetInputState().keys_now[key & 0xFF] & 0x80 ? 0x8000 : 0);
}

uint32_t GetMouseKeys() {
    const TreeLock tree;
    uint32_t keys = 0;
    for (const KeyBit& one : mouse_keys)
        if (GetInputState().keys_now[one.key] & 0x80)
            keys |= one.bit;
    return keys;
}

// ---- The caret

void CreateCaret(WindowHandle window, int width, int height) {
    {
        const TreeLock tree;
        if (!tree.Find(window))
            return;
        GetInputState().caret = {window, {std::max(width, 1), height}, {}, 1};
    }
    ShowCaretNow();
}

void DestroyCaret() {
    {
        const TreeLock tree;
        if (GetInputState().caret.window == 0)
            return;
        GetInputState().caret = {};
    }
    ShowCaretNow();
}

void SetCaretPos(Point point) {
    {
        const TreeLock tree;
        GetInputState().caret.place = point;
    }
    ShowCaretNow();
}

void ShowCaret(WindowHandle window) {
    {
        const TreeLock tree;
        InputState::Caret& caret = GetInputState().caret;
        if (caret.window == 0 || (window != 0 && caret.window != window))
            return;
        caret.hidden = std::max(caret.hidden - 1, 0);
    }
    ShowCaretNow();
}

void HideCaret(WindowHandle window) {
    {
        const TreeLock tree;
        InputState::Caret& caret = GetInputState().caret;
        if (caret.window == 0 || (window != 0 && caret.window != window))
            return;
        caret.hidden++;
    }
    ShowCaretNow();
}

} // namespace platform
