#include "tools/windows/panes.h"

#include <memory>

#include "platform/base/text.h"

using namespace platform;

namespace demo {
namespace {

constexpr Colour ink = RGB(44, 108, 188);

void DrawTitle(DeviceContext& context, const Rect& rect, std::string_view title) {
    context.SetTransparent(true);
    context.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
    context.DrawText(title, Inflate(rect, -8, -6), DT_SINGLELINE);
}

// ---- Lines follow the mouse while its button is down, also outside of the pane.

WindowProcedure MakeScribble(WindowHandle) {
    struct State {
        std::vector<std::vector<Point>> strokes;
        bool drawing = false;
    };
    auto state = std::make_shared<State>();
    return [state](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) -> LResult {
        switch (message) {
        case WM_LBUTTONDOWN:
            SetCapture(window);
            state->drawing = true;
            state->strokes.push_back({PointOf(lparam)});
            return 0;
        case WM_MOUSEMOVE:
            if (state->drawing) {
                state->strokes.back().push_back(PointOf(lparam));
                InvalidateRect(window);
            }
            return 0;
        case WM_LBUTTONUP:
            state->drawing = false;
            ReleaseCapture();
            Log(window, "stroke of " + std::to_string(state->strokes.back().size()) + " points");
            return 0;
        case WM_PAINT: {
            const PaintStruct paint = BeginPaint(window);
            DrawTitle(*paint.context, GetClientRect(window), "Draw here");
            paint.context->SelectPen({Pen::solid, 3, ink});
            for (const auto& stroke : state->strokes)
                paint.context->Polyline(stroke);
            return 0;
        }
        default:
            return DefWindowProc(window, message, wparam, lparam);
        }
    };
}

// ---- A line of text with a caret. Text that an input method still makes up is underlined.

WindowProcedure MakeTyping(WindowHandle) {
    struct State {
        std::string text;
        std::string composed;
    };
    auto state = std::make_shared<State>();
    const auto place_caret = [state](WindowHandle window) {
        const std::string all = state->text + state->composed;
        SetCaretPos({8 + GetDC(window)->GetTextExtentPoint32(all).width, 26});
    };
    return [=](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) -> LResult {
        switch (message) {
        case WM_LBUTTONDOWN:
            SetFocus(window);
            return 0;
        case WM_SETFOCUS:
            CreateCaret(window, 2, 14);
            place_caret(window);
            ShowCaret(window);
            return 0;
        case WM_KILLFOCUS:
            DestroyCaret();
            return 0;
        case WM_IME_COMPOSITION:
            state->composed = FromLParam<const Composition>(lparam)->text;
            break;
        case WM_CHAR:
            if (wparam == 'C' - 64) // Ctrl+C
                SetClipboard({{{CF_TEXT, state->text}}});
            else if (wparam == 'V' - 64)
                state->text += GetClipboardData(CF_TEXT).value_or("");
            else if (wparam == VK_BACK)
                state->text.resize(PreviousCharacter(state->text, state->text.size()));
            else if (wparam >= ' ')
                AppendCharacter(state->text, static_cast<char32_t>(wparam));
            break;
        case WM_PAINT: {
            const PaintStruct paint = BeginPaint(window);
            const Rect client = GetClientRect(window);
            DrawTitle(*paint.context, client, "Type here");
            paint.context->SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
            paint.context->TextOut({8, 26}, state->text);
            LogFont font = *GetDefaultGuiFont();
            font.underline = true;
            paint.context->SelectFont(CreateFontIndirect(font));
            paint.context->TextOut({8 + paint.context->GetTextExtentPoint32(state->text).width, 26},
                                   state->composed);
            return 0;
        }
        default:
            return DefWindowProc(window, message, wparam, lparam);
        }
        place_caret(window);
        InvalidateRect(window);
        return 0;
    };
}

// ---- The newest lines of what happened; files and texts can be dropped on it.

class LogDrop : public DropTarget {
public:
    explicit LogDrop(WindowHandle window) : window_(window) {}
    uint32_t DragEnter(const DataObject&, uint32_t, Point, uint32_t allowed) override {
        return allowed & DROPEFFECT_COPY;
    }
    uint32_t DragOver(uint32_t, Point, uint32_t allowed) override {
        return allowed & DROPEFFECT_COPY;
    }
    uint32_t Drop(const DataObject& data, uint32_t, Point, uint32_t) override {
        for (const std::string& file : GetDroppedFiles(data))
            Log(window_, "dropped " + file);
        if (const std::string* text = data.Find(CF_TEXT))
            Log(window_, "dropped text: " + *text);
        return DROPEFFECT_COPY;
    }

private:
    WindowHandle window_;
};

WindowProcedure MakeLog(WindowHandle) {
    auto lines = std::make_shared<std::vector<std::string>>();
    return [lines](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) -> LResult {
        switch (message) {
        case WM_CREATE:
            RegisterDragDrop(window, std::make_shared<LogDrop>(window));
            return 0;
        case add_line: {
            const std::unique_ptr<std::string> line(FromLParam<std::string>(lparam));
            lines->push_back(*line);
            SetScrollInfo(window, SB_VERT,
                          {.maximum = static_cast<int>(lines->size()) - 1,
                           .page = GetClientRect(window).height() / 14,
                           .position = static_cast<int>(lines->size())});
            InvalidateRect(window);
            return 0;
        }
        case WM_VSCROLL: {
            const int code = LowWord(wparam);
            const int step = code == SB_LINEUP     ? -1
                             : code == SB_LINEDOWN ? 1
                             : code == SB_PAGEUP   ? -5
                             : code == SB_PAGEDOWN ? 5
                                                   : 0;
            const int position =
                code == SB_THUMBTRACK ? HighWord(wparam) : GetScrollPos(window, SB_VERT) + step;
            SetScrollPos(window, SB_VERT, position);
            InvalidateRect(window);
            return 0;
        }
        case WM_MOUSEWHEEL:
            SendMessage(window, WM_VSCROLL,
                        static_cast<int16_t>(HighWord(wparam)) > 0 ? SB_LINEUP : SB_LINEDOWN);
            return 0;
        case WM_PAINT: {
            const PaintStruct paint = BeginPaint(window);
            int top = 4;
            const int first =
                GetWindowStyle(window) & WS_VSCROLL ? GetScrollPos(window, SB_VERT) : 0;
            paint.context->SetTransparent(true);
            for (size_t i = static_cast<size_t>(first); i < lines->size(); i++, top += 14)
                paint.context->DrawText((*lines)[i],
                                        {8, top, GetClientRect(window).right, top + 14},
                                        DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
            return 0;
        }
        default:
            return DefWindowProc(window, message, wparam, lparam);
        }
    };
}

// ---- A tile that is dragged about within its parent, once the mouse has moved far enough; with
// the Ctrl key it can be dropped anywhere.

WindowProcedure MakeTile(WindowHandle) {
    struct State {
        Point pressed;
        bool dragging = false;
        bool hot = false;
    };
    auto state = std::make_shared<State>();
    return [state](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) -> LResult {
        switch (message) {
        case WM_LBUTTONDOWN:
            state->pressed = PointOf(lparam);
            SetCapture(window);
            return 0;
        case WM_MOUSEMOVE:
            if (!state->hot) {
                state->hot = true;
                TrackMouseEvent(window, TME_LEAVE);
                InvalidateRect(window);
            }
            if (GetCapture() != window)
                return 0;
            state->dragging = state->dragging || IsDragDistance(state->pressed, PointOf(lparam));
            if (state->dragging && wparam & MK_CONTROL) {
                state->dragging = false;
                const uint32_t effect =
                    DoDragDrop(window, {{{CF_TEXT, "a tile"}}}, DROPEFFECT_COPY);
                Log(window, effect == DROPEFFECT_COPY ? "somebody took the tile" : "nobody did");
            } else if (state->dragging)
                MoveWindow(window,
                           Move(GetPlaceInParent(window), PointOf(lparam) - state->pressed));
            return 0;
        case WM_LBUTTONUP:
            state->dragging = false;
            ReleaseCapture();
            return 0;
        case WM_MOUSELEAVE:
            state->hot = false;
            InvalidateRect(window);
            return 0;
        case WM_PAINT: {
            const PaintStruct paint = BeginPaint(window);
            paint.context->SelectPen({Pen::solid, 1, ink});
            paint.context->SelectBrush(
                CreateSolidBrush(state->hot ? ink : GetSysColor(COLOR_HOTLIGHT)));
            paint.context->RoundRect(GetClientRect(window), 12, 12);
            paint.context->SetTransparent(true);
            paint.context->SetTextColor(state->hot ? white : ink);
            paint.context->DrawText("Drag me", GetClientRect(window),
                                    DT_SINGLELINE | DT_CENTER | DT_VCENTER);
            return 0;
        }
        default:
            return DefWindowProc(window, message, wparam, lparam);
        }
    };
}

} // namespace

void Log(WindowHandle pane, const std::string& line) {
    const WindowHandle log = GetDlgItem(GetAncestor(pane, Ancestor::root), 3);
    auto copy = std::make_unique<std::string>(line);
    if (PostMessage(log, add_line, 0, AsLParam(copy.get())))
        copy.release();
}

void RegisterPanes() {
    const BrushHandle paper = CreateSolidBrush(white);
    RegisterClass({.name = "Scribble",
                   .make_procedure = MakeScribble,
                   .cursor = CursorShape::cross,
                   .background = paper});
    RegisterClass({.name = "Typing",
                   .make_procedure = MakeTyping,
                   .cursor = CursorShape::beam,
                   .background = paper});
    RegisterClass({.name = "Log", .make_procedure = MakeLog, .background = paper});
    RegisterClass({.name = "Tile", .make_procedure = MakeTile, .cursor = CursorShape::size_all});
}

} // namespace demo
