// A strip between two panes that a person drags. It moves nothing itself: its parent tells it how
// far it may go and hears where it went, all by WM_NOTIFY. Positions are those of its left edge, or
// of a vertical mover's top edge, on the screen.
#pragma once

#include <optional>

#include "platform/classes/window_object.h"

constexpr uint32_t UT_SPLITTER_GET_RANGE = 1000; // UT_SplitterRange; answer true.
constexpr uint32_t UT_SPLITTER_MOVING = 1001;    // UT_SplitterMove, for each step.
constexpr uint32_t UT_SPLITTER_MOVED = 1002;     // UT_SplitterMove, for the whole way.

struct UT_SplitterRange : platform::NotifyHeader {
    int minimum = 0;
    int maximum = 0;
};
struct UT_SplitterMove : platform::NotifyHeader {
    int from = 0;
    int to = 0;
};

class UT_SplitterBar : public platform::CWnd {
public:
    // A vertical mover goes up and down.
    bool Create(platform::WindowHandle parent, bool vertical, const platform::Rect& place,
                uintptr_t id);
    // Tells the parent of a move to the nearer end when it lies outside its range.
    bool ClampToRange();
    // Follows the mouse until the button goes up. True when it ended somewhere else.
    bool Track();

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    bool OnSetCursor();
    int Along(platform::Point point) const { return vertical_ ? point.y : point.x; }
    int Position() const;
    std::optional<UT_SplitterRange> AskRange() const;
    void Tell(uint32_t code, int from, int to) const;
    void InvertTracker(const platform::Rect& start, int position) const;

    bool vertical_ = false;
};
