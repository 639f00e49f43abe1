// Output devices that write each page as a picture file.
#pragma once

struct Core;

// The devices "tiff", "bmp", "jfif", "flashpix", ".fpx-format" and "png", and "pcd",
// which cannot be opened.
bool register_picture_devices(Core& core);
