// Pictures in files, as the formats see them.
//
// A format does two things. It reads the header of a file into an `img_picture`, which is cheap and
// what everybody gets who only asks for sizes. And it makes decoders, each of which answers the
// rows of the picture once, from the top down. Everything else is done for all formats together, in
// file_source.cpp: rows in other orders, smaller pictures, colours, several drawings of one
// picture.
#pragma once

#include "rxapi11/ira/picture_file.h"
#include "rxapi11/ira/size.h"

#include <memory>
#include <string>
#include <vector>

// What a decoder may leave out.
struct img_need {
    double reduction = 1; // the page could do with pixels that are so many times larger
    pixel_box area{};     // the pixels that will be asked for
};

class img_decoder : public PoolObject {
public:
    virtual ~img_decoder() = default;
    // Writes `columns` pixels of a row, from `first_column` on. Rows may be left out, but none
    // comes after one below it unless the decoder takes any order. False with an error pending.
    virtual bool read(int32_t row, uint32_t* pixels) = 0;

    // What is decoded: the picture, or less than that.
    int32_t width = 0;
    int32_t height = 0;
    int32_t first_column = 0;
    int32_t columns = 0;
    double reduction = 1; // one of its pixels covers so many of the picture's, each way
    bool any_order = false;
};

// What the four bytes of decoded pixels are.
enum class img_colours : uint8_t {
    rgb, // red, green, blue and the opacity, as all later pixels
    cmyk,
    lab, // the signed colours with 128 added, and the opacity
};

// What a decoder is going to answer and take, as far as the header of its file tells.
struct img_forecast {
    double reduction = 0;      // 0 when that is not known or the work not worth a thread
    int64_t working_bytes = 0; // of memory besides the rows that it answers
};

class img_picture : public Counted {
public:
    // Nothing with an error pending when the file is gone or damaged. Several threads may decode a
    // picture at the same time, each with its own core.
    virtual std::unique_ptr<img_decoder> decode(Core& core, const img_need& need) const = 0;
    virtual img_forecast forecast(const img_need&) const { return {}; }

    struct Property {
        const char* key;
        std::string text;
    };

    img_file file;
    img_info info;
    img_orientation orientation = img_orientation::upright;
    img_colours colours = img_colours::rgb;
    pool_vector<uint8_t> profile; // of the colours; empty for the usual ones
    std::vector<Property> properties;

protected:
    // Fills the parts of the information that belong together. Resolutions in pixels a millimetre,
    // or 0 when the file does not tell.
    void describe(const char* reader, int32_t width, int32_t height, double x_resolution,
                  double y_resolution, img_orientation stands = img_orientation::upright);
};

// Pictures that need more than this while they are decoded are refused as too large.
inline constexpr int64_t img_most_memory = int64_t(1) << 30;

// Errors that formats share; the answer is false.
bool img_damaged(Core& core, const std::string& file, std::string_view reason);
// Clears the pending error and answers true when it is that one.
bool img_forgive_damage(Core& core);
// For a picture that is sound, but of a kind that cannot be read here.
bool img_unknown_format(Core& core, std::string_view file);
