// The pictures of the skins. Each is loaded once and shared by all who show it.
#pragma once

#include "albumist/screen/bridge/picture.h"

// Null for the number 0; a number without a picture throws. For the thread of the windows.
RC_Ptr<VWDC_Image> VQK_LoadPicture(int id);

// Before the first window: the desktop and the captions of plain dialogs show it from now on.
void VQK_InstallProgramIcon();
