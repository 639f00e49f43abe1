// Reading and writing the controls of the panel. Every page is refreshed whole after each change,
// so nothing is written unless it differs from what the control shows.
#pragma once

#include <span>
#include <string>

#include "platform/windows/types.h"

bool IsShown(platform::WindowHandle control); // Whatever the windows around it are.
void ShowControl(platform::WindowHandle control, bool shown);
void EnableControl(platform::WindowHandle control, bool enabled);
void ShowText(platform::WindowHandle control, std::string_view text);

bool IsChecked(platform::WindowHandle button);
void ShowCheck(platform::WindowHandle button, bool checked);

// -1 chooses none.
void ShowChoices(platform::WindowHandle combo, std::span<const std::string> names, int chosen);

// A field with the arrows of a spin control.
struct NumberField {
    platform::WindowHandle field;
    platform::WindowHandle spin;

    void Show(int number, int minimum, int maximum) const;
    int Read() const; // 0 for a text that is no number.
    // While its text changes: whether the arrows did that. What is typed counts when it is left.
    bool WasStepped() const;
};
