#include "rxapi11/printer/kvx/failure.h"

#include "platform/base/text.h"
#include "rxapi11/pri/parameters.h"

#include <algorithm>

namespace {

using enum kvx_code;

constexpr std::pair<kvx_code, const char*> texts[] = {
    {page_not_set_up, "Page has not been set up for print."},
    {no_band_memory, "Can't allocate memory for band."},
    {bad_band_height, "Bad value requested for band height."},
    {bands_complete, "Band printing complete."},
    {bad_pixel_size, "Desired pixel size out of range."},
    {cannot_open, "Can't open file '%s'."},
    {cannot_read, "Can't read file."},
    {cannot_write, "Can't write file."},
    {cannot_close, "Can't close file."},
    {bad_halftone, "Bad half tone setting."},
    {bad_parameter, "Bad parameter passed."},
    {unsupported, "Unsupported parameter setting."},
    {band_height_not_set, "Band height could not be set."},
    {bad_definition, "Bad printer definition file '%s'."},
    {no_printers, "No printer data files defined."},
    {negative_area, "Trying to set negative render area."},
    {cannot_communicate, "Can't communicate with printer."},
    {no_printer_id, "Error reading printer id for device %s"},
    {unknown_model, "Unsupported printer: model: %s"},
    {no_bands, "Page has no allocated bands."},
    {page_started, "Page has already been started."},
    {band_queued, "Band already queued for print."},
    {band_not_rendered, "Band has not been rendered."},
    {zero_width, "Band width is zero."},
    {bad_grid, "Bad logic in grid initialisation."},
};

} // namespace

kvx_failure::kvx_failure(kvx_code code, std::string_view argument, const char* file, int line)
    : code_(code) {
    constexpr size_t longest = 512;
    const std::string_view path = file;
    const auto text = std::ranges::find(texts, code, &std::pair<kvx_code, const char*>::first);
    const std::string whole = std::string(path.substr(path.rfind('/') + 1)) + ":" +
                              std::to_string(line) + ": " + pri_format_name(text->second, argument);
    message_ = platform::CutText(whole, longest);
}
