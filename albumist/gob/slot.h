// Page text keeps its drawings in one working array. A slot names an element of it, `s[2]`, or a
// part of an element that is itself a small array, `s[2][1]`.
#pragma once

struct O_Slot {
    static constexpr int whole = -1;

    O_Slot Next() const { return {index + 1}; }
    O_Slot Part(int number) const { return {index, number}; }

    int index = 0;
    int part = whole;
};

class O_DrawableGob;

// What a fill or a stroke is asked to do: leave in `result` the painting of `path`.
struct O_Painting {
    O_Slot result;
    O_Slot path;
    O_Slot scratch; // This one and those above it are free.
    const O_DrawableGob& drawable;
};
