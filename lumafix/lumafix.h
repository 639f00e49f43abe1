// Automatic photo correction.
//
// A caller describes how a photo was taken (SetPZParamAlbumist), opens a handle (TonixAlloc), shows
// it the pixels of a small rendering (TonixHistogram), has the correction worked out for a lattice
// of colours (TonixCalculate), and then corrects as many pixels as it likes (TonixCorrection)
// before it lets go of the handle (TonixFree).
//
// Each handle belongs to one caller at a time; different handles may be used on different threads.
#pragma once

#include <cstdint>

#if defined(__GNUC__)
#define LUMAFIX_EXPORT __attribute__((visibility("default")))
#else
#define LUMAFIX_EXPORT
#endif

// What every function returns.
enum TonixStatus : int16_t {
    TonixSuccess = 0,
    TonixRefused = -1, // bad handle, bad argument, unsupported format or wrong order of calls
    TonixOutOfMemory = -2,
};

// The corrections in TonixParam::flags.
enum TonixCorrections : uint16_t {
    TonixGiveStrength = 0x1000, // TonixParam::strength holds a saturation strength
    TonixToneCurve = 0x2000,    // build a tone curve
    TonixColourCast = 0x4000,   // turn the photo's grey axis back to grey
    TonixToneRange = 0x8000,    // stretch the range from dark to bright
};

// Format words of pixels. The first order that is set counts, in the order of this list.
enum TonixPixelFormat : int32_t {
    TonixPixelsYCbCr = 0x0004,
    TonixPixelsBGR = 0x0001,
    TonixPixelsRGB = 0x0002,
    TonixPixelsEightBit = 0x8000, // else sixteen bits a sample
};

// What the nodes and the entries of a lattice hold, in TonixLutDesc::flags.
enum TonixLatticeFormat : uint16_t {
    TonixNodesYCbCr = 0x8000,
    TonixNodesRGB = 0x4000,
    TonixEntriesYCbCr = 0x0001,
    TonixEntriesRGB = 0x0002,
};

// A lattice of colours: the positions of its nodes on three axes and one output colour a node, the
// third axis varying fastest.
struct TonixLutDesc {
    uint16_t flags;
    int16_t inBits;
    int16_t outBits;
    int16_t channels;
    int16_t grid[3];
    int16_t chromaOffset; // the value that stands for no chroma
    const int16_t* nodes[3];
    void* data;
    const TonixLutDesc* next;
};

// How a photo was taken, from its Exif data.
struct TonixExifInfo {
    uint32_t exposureNum;
    uint32_t exposureDen;
    int16_t exif22; // 1 when the Exif version is 2.2 or later
    int16_t flash;  // -1 when absent
    int16_t exposureMode;
    int16_t whiteMode;
    uint16_t sceneCaptureType;
    uint16_t customRendered;
};
static_assert(sizeof(TonixExifInfo) == 20);

// What a calculation found and decided. Matrix and gain are in units of 1/1024; the matrix has rows
// for Y', Cb', Cr' and columns for Y, Cb, Cr. Hue angles are in degrees, -100 when there is none.
struct TonixResult {
    int32_t matrix[9];
    uint8_t curve[256];
    int16_t darkLevel;
    int16_t darkCb;
    int16_t darkCr;
    int16_t targetLevel;
    int16_t addCb;
    int16_t addCr;
    int16_t hueSpan;
    int16_t hueBright;
    int16_t hueDark;
    uint16_t reserved;
    int32_t gain;
};
static_assert(sizeof(TonixResult) == 316);

// What a caller asks for. SetPZParamAlbumist fills flags, strength and mode.
struct TonixParam {
    uint16_t flags;
    int16_t strength; // saturation in percent
    uint16_t reserved4;
    uint16_t reserved6;
    int16_t mode; // 1 to 16 selects the rules of the tone curve; 0 means none
    uint8_t applyCurve;
    uint8_t reserved11;
    TonixLutDesc lut; // the caller's lattice; its data receives the correction, if there is one
    const TonixLutDesc* outputChain; // has to stay until the last pixels are corrected
    int16_t chainIndex;
    uint16_t reserved54;
    TonixResult* result;
    uint32_t reserved60;
};

struct TonixHandle;

extern "C" {

// Chooses the corrections that suit the way a photo was taken. A media type other than 0 means that
// the photo will be printed.
LUMAFIX_EXPORT int16_t SetPZParamAlbumist(TonixParam* param, const TonixExifInfo* exif,
                                          int32_t mediaType);

LUMAFIX_EXPORT int16_t TonixAlloc(TonixHandle** handle);

// Adds the pixels of one image to what is known of the photo. Strides are in bytes.
LUMAFIX_EXPORT int16_t TonixHistogram(TonixHandle* handle, const void* pixels, uint32_t width,
                                      uint32_t height, int32_t rowStride, int16_t pixelStride,
                                      int32_t format, uint16_t flags, int32_t reserved);

// Works out the correction. A photo that is best left alone is a success, too.
LUMAFIX_EXPORT int16_t TonixCalculate(TonixHandle* handle, TonixParam param);

// The last step of TonixCalculate, which is its only caller: builds the lattice of a correction.
LUMAFIX_EXPORT int16_t TonixMakeConvesionTBL(TonixHandle* handle, const TonixParam* param,
                                             const TonixResult* correction);

// Corrects eight-bit pixels. Source and destination may be the same pixels.
LUMAFIX_EXPORT int16_t TonixCorrection(TonixHandle* handle, const void* source, void* destination,
                                       uint32_t width, uint32_t height, int32_t sourceRowStride,
                                       int32_t destinationRowStride, int16_t sourcePixelStride,
                                       int16_t destinationPixelStride, int32_t sourceFormat,
                                       int32_t destinationFormat);

LUMAFIX_EXPORT int16_t TonixFree(TonixHandle* handle);
}
