// The container that is being filled. Each picture is handed in as a drawing, which is then made
// once for every density.
#pragma once

#include <map>

#include "albumist/skins/container.h"
#include "tools/skins/easel.h"

namespace skins {

using Drawing = std::function<void(Easel&)>;

Bitmap Draw(Size size, int density, const Drawing& drawing);

// How a box is cut in nine: the size of its corners, and of its centre.
struct Cut {
    Size corner;
    Size centre = {1, 1};
};

class Collection {
public:
    explicit Collection(std::string photo_folder) : photo_folder_(std::move(photo_folder)) {}

    // All four throw when an id is taken.
    void AddPicture(const platform::ResourceName& id, Size size, const Drawing& drawing);
    // Nine pictures from `first` on.
    void AddFrame(int first, Cut cut, const Drawing& drawing);
    void AddJpeg(const platform::ResourceName& id, Size size, const Drawing& drawing,
                 platform::ResourceName (*type)(int density) = PictureType);
    // Any other kind of file, the same for every density.
    void AddFile(const platform::ResourceName& type, const platform::ResourceName& id,
                 std::string bytes);

    // One of the sample photos, such as "fjord".
    const Bitmap& Photo(const std::string& name);

    std::string Contents() const { return writer_.Contents(); }

private:
    std::string photo_folder_;
    std::map<std::string, Bitmap> photos_;
    platform::ResourceWriter writer_;
};

} // namespace skins
