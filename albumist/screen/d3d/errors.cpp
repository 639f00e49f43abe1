#include "albumist/screen/d3d/errors.h"

namespace {

constexpr int direct3d_error = 7400;

constexpr std::pair<uint32_t, const char*> result_texts[] = {
    {0x88760821, "The currently set render states cannot be used together."},
    {0x8876081E, "The current texture filters cannot be used together."},
    {0x88760826, "The current textures cannot be used simultaneously. This generally occurs when a "
                 "multitexture device requires that all palletized textures simultaneously enabled "
                 "also share the same palette."},
    {0x88760868, "The device is lost and cannot be restored at the current time, so rendering is "
                 "not possible."},
    {0x88760869, "The device cannot be reset."},
    {0x88760827, "Internal driver error."},
    {0x8876086C,
     "The method call is invalid. For example, a method's parameter may have an invalid value."},
    {0x8876086B, "The requested device type is not valid."},
    {0x88760867, "There is more data available than the specified buffer size can hold."},
    {0x8876086A, "This device does not support the queried technique."},
    {0x88760866, "The requested item was not found."},
    {0x8876017C, "Direct3D does not have enough display memory to perform the operation."},
    {0x8876081D,
     "The application is requesting more texture-filtering operations than the device supports."},
    {0x8876081C,
     "The device does not support a specified texture-blending argument for the alpha channel."},
    {0x8876081B,
     "The device does not support a specified texture-blending operation for the alpha channel."},
    {0x8876081A,
     "The device does not support a specified texture-blending argument for color values."},
    {0x88760819,
     "The device does not support a specified texture-blending operation for color values."},
    {0x8876081F, "The device does not support the specified texture factor value."},
    {0x88760822, "The device does not support the specified texture filter."},
    {0x88760818, "The pixel format of the texture surface is not valid."},
    {0x80004005, "An undetermined error occurred inside the Direct3D subsystem."},
    {0x80070057, "An invalid parameter was passed to the returning function."},
    {0x8007000E, "Direct3D could not allocate sufficient memory to complete the call."},
};

} // namespace

bool vwd_d3d_report(vwd_context& context, platform::D3DRESULT result, const char* method) {
    if (result == platform::D3D_OK)
        return true;
    const char* text = "Unknown error";
    for (const auto& [code, meaning] : result_texts)
        if (code == result)
            text = meaning;
    vwd_report_error(context, direct3d_error, text, method, "");
    return false;
}

void vwd_d3d_check(vwd_context& context, platform::D3DRESULT result, const char* method) {
    if (!vwd_d3d_report(context, result, method))
        throw vwd_failure();
}
