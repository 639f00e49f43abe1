// What a camera has noted about a photo, from a JPEG or TIFF file. Reading never fails: the record
// holds what was read before the first thing that made no sense, and zeros for the rest.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <system_error>

struct PZ_Rational {
    uint32_t numerator = 0;
    uint32_t denominator = 0;
    double Quotient() const { return denominator ? double(numerator) / denominator : 0; }
};

// Texts have at most 63 bytes, the versions and the configuration at most four.
struct PZ_ExifRecord {
    static constexpr uint16_t flash_unknown = 0xFFFF;

    std::string file_name;
    uint32_t file_size = 0;
    std::string model, maker;
    std::string date_time, shooting_time, digitised_time;
    std::string exif_version, flashpix_version, components;
    std::string maker_note, user_comment;
    PZ_Rational x_resolution, y_resolution, focal_plane_x_resolution, focal_plane_y_resolution;
    PZ_Rational exposure_time, exposure_bias, shutter_speed;
    PZ_Rational f_number, aperture, maximum_aperture;
    PZ_Rational subject_distance, focal_length, bits_per_pixel;
    uint32_t pixel_width = 0;
    uint32_t pixel_height = 0;
    uint16_t orientation = 0;
    uint16_t resolution_unit = 0;
    uint16_t ycbcr_positioning = 0;
    uint16_t iso_speed = 0;
    uint16_t metering_mode = 0;
    uint16_t flash = flash_unknown;
    uint16_t focal_length_35mm = 0;
    uint16_t colour_space = 0;
    uint16_t focal_plane_unit = 0;
    uint16_t sensing_method = 0;
    uint16_t file_source = 0;
    uint16_t exposure_mode = 0;
    uint16_t white_point = 0;
    uint16_t scene_capture_type = 0;
    uint16_t custom_rendered = 0;
};

PZ_ExifRecord PZ_ReadExif(std::string_view path);
// The error tells a file that cannot be read from one that says nothing.
PZ_ExifRecord PZ_ReadExif(std::string_view path, std::error_code& error);
PZ_ExifRecord PZ_ParseExif(std::span<const uint8_t> file); // Without name and size.
