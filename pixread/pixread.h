// Tells how large a picture file is without decoding it.
//
//     PXR_Info info;
//     if (PXR_Image* image = PXR_open(path, 0, 0, "RGB", &info)) {
//         double millimetres = info.width / info.x_resolution;
//         PXR_close(image);
//     }
//
// The headers are read by the composition library's own readers. So the resolution, its default
// and the way the camera was held count here exactly as they do when the picture is drawn.
// Any thread may call; an image and its properties stay on the thread that opened it.
#pragma once

#include <string>

struct PXR_Image;

// Of the picture as it stands upright.
struct PXR_Info {
    int width = 0; // pixels
    int height = 0;
    double x_resolution = 0; // pixels a millimetre, never 0 in an answer
    double y_resolution = 0;
};

// Among them "type" ("JFIF", "PNG", "GIF" ...) and "compression" ("jpeg", "lzw", "none" ...).
struct PXR_Property {
    const char* name;
    const char* value;
};

bool PXR_init();

// Null when the file is no picture that can be read. Only the first picture of a file at its full
// size is offered, as "RGB": `picture` and `reduction` are 0.
PXR_Image* PXR_open(const char* path, int picture, int reduction, const char* colour_model,
                    PXR_Info* info);
void PXR_close(PXR_Image* image);

// After a PXR_open that failed on this thread: a sentence for the person when the file is a picture
// in a format that is not known, otherwise nothing.
const std::string& PXR_unknown_format();

// Answers how many there are. The list is good until it is freed, or the image closed.
int PXR_image_properties(PXR_Image* image, PXR_Property** properties);
void PXR_free_image_properties(PXR_Property* properties);
