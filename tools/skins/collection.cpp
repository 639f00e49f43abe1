#include "tools/skins/collection.h"

#include <cstring>
#include <stdexcept>

#include "albumist/foundation/picture.h"

namespace skins {

Bitmap Draw(Size size, int density, const Drawing& drawing) {
    Easel easel(size, density);
    drawing(easel);
    return easel.Finish();
}

void Collection::AddPicture(const platform::ResourceName& id, Size size, const Drawing& drawing) {
    for (int density : densities)
        AddFile(PictureType(density), id, SkinPictureFile(Draw(size, density, drawing)));
}

void Collection::AddFrame(int first, Cut cut, const Drawing& drawing) {
    const int xs[] = {0, cut.corner.width, cut.corner.width + cut.centre.width,
                      2 * cut.corner.width + cut.centre.width};
    const int ys[] = {0, cut.corner.height, cut.corner.height + cut.centre.height,
                      2 * cut.corner.height + cut.centre.height};
    for (int density : densities) {
        const Bitmap box = Draw({xs[3], ys[3]}, density, drawing);
        for (int piece = 0; piece < 9; piece++) {
            const int column = piece % 3;
            const int row = piece / 3;
            const Bitmap part = box.Part(xs[column] * density, ys[row] * density,
                                         (xs[column + 1] - xs[column]) * density,
                                         (ys[row + 1] - ys[row]) * density);
            AddFile(PictureType(density), first + piece, SkinPictureFile(part));
        }
    }
}

void Collection::AddJpeg(const platform::ResourceName& id, Size size, const Drawing& drawing,
                         platform::ResourceName (*type)(int)) {
    for (int density : densities)
        AddFile(type(density), id, JpegFile(Draw(size, density, drawing)));
}

void Collection::AddFile(const platform::ResourceName& type, const platform::ResourceName& id,
                         std::string bytes) {
    if (!writer_.Add(type, id, std::move(bytes)))
        throw std::runtime_error("The picture " + id.text() + " is drawn twice.");
}

const Bitmap& Collection::Photo(const std::string& name) {
    Bitmap& photo = photos_[name];
    if (!photo.pixels.empty())
        return photo;
    const auto image = IM_JpegImage(photo_folder_ + "\\" + name + ".jpg").Decode(false);
    if (!image)
        throw std::runtime_error("The sample photo \"" + name + "\" cannot be read.");
    photo.width = image->width();
    photo.height = image->height();
    photo.pixels.resize(image->pixels().size() / 4);
    std::memcpy(photo.pixels.data(), image->pixels().data(), image->pixels().size());
    return photo;
}

} // namespace skins
