#include "albumist/screen/bridge/picture.h"

#include "albumist/foundation/exception.h"
#include "albumist/foundation/resource.h"
#include "albumist/screen/bridge/checked.h"
#include "albumist/screen/bridge/matrices.h"
#include "albumist/skins/container.h"
#include "platform/base/module.h"
#include "platform/draw/density.h"

namespace {

// The header is 16-bit words, the low byte first: these four, width, height, and the count of the
// pixel bytes in two.
constexpr size_t header_size = 16;
constexpr unsigned signature[] = {0xFBEA, header_size, 1, 1};

} // namespace

const platform::Resources& VWDC_SkinResources() {
    static const std::unique_ptr<platform::Module> module = [] {
        std::error_code error;
        auto loaded = platform::Module::Load(skins::module_name, error);
        if (!loaded || !loaded->resources())
            ThrowWin32Error(skins::module_name, error);
        return loaded;
    }();
    return *module->resources();
}

RC_Ptr<VWDC_Image> VWDC_Image::FromResource(const platform::Resources* module,
                                            const platform::ResourceName& id) {
    const int density = module ? 1 : platform::GetDensity();
    return FromData(
        UT_LoadResource(id, skins::PictureType(density), module ? module : &VWDC_SkinResources()),
        density);
}

RC_Ptr<VWDC_Image> VWDC_Image::FromData(platform::ResourceData data, int density) {
    if (data.size() < header_size)
        return RC_Make<VWDC_Image>();
    const auto word = [&](size_t index) -> unsigned {
        return data[2 * index] | data[2 * index + 1] << 8;
    };
    for (size_t i = 0; i < std::size(signature); ++i)
        if (word(i) != signature[i])
            return RC_Make<VWDC_Image>();
    const unsigned width = word(4);
    const unsigned height = word(5);
    if (uint64_t{width} * height * sizeof(uint32_t) > data.size() - header_size)
        return RC_Make<VWDC_Image>();
    return RC_Make<VWDC_Image>(
        VWDX_Pixels(static_cast<int>(width), static_cast<int>(height), data.data() + header_size),
        density);
}

vwd_node* VWDC_Image::MakeNode(vwd_context* context, vwd_node* leaf, bool has_alpha) const {
    if (pixels_.empty())
        throw VWDX_Exception(0, "The picture is empty.");
    const int flags = has_alpha ? 0 : VWD_IMAGE_OPAQUE;
    if (leaf) {
        VWDX_Check(context, vwd_update_image_node(context, leaf, pixels_.image(), flags));
        return leaf;
    }
    const vwd_matrix placement = VWDX_MakeScale(1.0 / density_, 1.0 / density_);
    return VWDX_Check(context, vwd_create_image_node(context, pixels_.image(), &placement, flags));
}
