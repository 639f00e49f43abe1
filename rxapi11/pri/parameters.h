// Device parameters: what a job or a client asks of the next device that is opened.
#pragma once

#include "rxapi11/general/core.h"

#include <string>
#include <string_view>

class pri_device;

// Records a text or, with a null text, a number. The first value for a name stays until the
// parameters are cleared.
bool pri_set_param(Core& core, std::string_view name, const char* text, double number = 0);
// Answers whether the parameter is set. A parameter that was given as a text is no number: asked
// for the number only, it counts as unset. Asked for the text only, a number does.
bool pri_get_param(Core& core, std::string_view name, const char** text, double* number);
double pri_number_param(Core& core, std::string_view name, double otherwise);
void pri_clear_params(Core& core);

// The image area in millimetres that every device is opened with. False with 701001 pending when it
// is missing or empty.
struct pri_area {
    double min_x, min_y, max_x, max_y;
};
bool pri_image_area(Core& core, pri_area& area);

// Figures that devices derive from the parameters; resolutions in pixels a millimetre.
float pri_quality(Core& core); // 0 to 100, 75 when unset
int pri_antialias_samples(Core& core, float x_resolution, float y_resolution, float quality,
                          bool by_default);
float pri_flatness_tolerance(Core& core, float x_resolution, float y_resolution, float quality,
                             int samples);
// Gives all three to a device that has its resolutions.
void pri_set_fineness(Core& core, pri_device& device, bool antialiased_by_default);

// The pattern with its first "%s" replaced by the text.
std::string pri_format_name(std::string_view pattern, std::string_view text);
