// What must be true of an album whenever nobody is in the middle of something. Each check fails the
// running test when it is not.
#pragma once

#include <functional>
#include <string>

class DrivenApp;

// Undoing that many steps gives the album as it was then, and redoing them the one of now.
void CheckUndo(DrivenApp& program, int steps, const std::string& folder);

// What the views show hangs where the album has it, once one has looked on until nothing moves.
void CheckPlaces(DrivenApp& program, const std::function<void()>& look_on);

// The album is saved, opened and saved again, to the same text. It loses its history by that.
void CheckSaveAndOpen(DrivenApp& program, const std::string& folder);
