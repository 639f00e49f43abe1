// What a picture format has to offer to be written.
#pragma once

#include "rxapi11/general/stream.h"

enum class img_opacity : uint8_t {
    none,       // all pixels are opaque
    straight,   // the colours are as they are
    associated, // the colours are multiplied by the opacity
    count
};

struct img_page {
    int32_t width = 0;
    int32_t height = 0;
    double x_resolution = 0; // pixels a millimetre
    double y_resolution = 0;
    img_opacity opacity = img_opacity::none;
};

// Writes one picture, its rows from the top down. An answer of false means that the file did not
// take it.
class img_writer : public PoolObject {
public:
    virtual ~img_writer() = default;
    virtual bool begin(stream& file, const img_page& page) = 0;
    virtual bool write(const uint32_t* pixels) = 0;
    virtual bool end() = 0;
};
