#include "platform/testing/source_path.h"
#include "rxapi11/formats/formats.h"
#include "rxapi11/formats/open.h"
#include "rxapi11/general/core.h"
#include "rxapi11/general/matrix.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/ira/file_source.h"
#include "rxapi11/ira/pixels.h"
#include "rxapi11/jpeg/jpeg.h"
#include "rxapi11/png/png.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <unistd.h>

using std::string_literals::operator""s;

namespace {

using Bytes = std::vector<uint8_t>;

const std::filesystem::path corpus = platform::SourcePath("fuzz/pictures");

// A file in memory for as long as it is in scope.
class File {
public:
    explicit File(Bytes content) : bytes(std::move(content)) {
        const std::array pieces = {std::as_bytes(std::span(bytes))};
        name = register_memory_file(core, pieces);
    }
    ~File() { remove_memory_file(core, name); }
    File(const File&) = delete;

    Core& core = current_core();
    const Bytes bytes;
    std::string name;
};

class Formats : public testing::Test {
protected:
    Formats() {
        error_clear(core);
        csc_set_render_color_space(core, "RGB", nullptr, nullptr);
    }

    Ref<img_source> open(const std::string& name) {
        auto source = img_open(core, name);
        EXPECT_TRUE(source) << name << ": " << (error_text(core) ? error_text(core) : "");
        return source;
    }
    Bytes load(const std::string& name) {
        const auto bytes = stream_load(core, (corpus / name).string());
        EXPECT_TRUE(bytes) << name;
        return bytes ? Bytes(bytes->begin(), bytes->end()) : Bytes();
    }

    Core& core = current_core();
};

// The pixel's colour as a letter, '.' where nothing covers the page, '?' for anything else.
char letter(uint32_t pixel) {
    if (pixel >> 24 == 0)
        return '.';
    uint32_t colour = pixel >> 24 == 255 ? 0 : 8;
    for (int i = 0; i < 3; i++) {
        const uint32_t byte = pixel >> 8 * i & 255;
        colour |= byte > 200 ? 1u << i : byte < 50 ? 0u : 8u;
    }
    return colour < 8 ? "KRGYBMCW"[colour] : '?';
}

// The squares of 8 pixels that the pictures of the corpus consist of, as they stand upright.
std::string squares(img_source& source) {
    img_info info;
    if (!source.get_info_loaded(info))
        return "unreadable";
    const img_size size = img_size_of(info);
    std::string text;
    for (int32_t y = 4; y < size.height; y += 8) {
        text += text.empty() ? "" : "/";
        for (int32_t x = 4; x < size.width; x += 8) {
            const auto place =
                rip_map(info.placement, double(x) / size.width, 1 - double(y) / size.height);
            uint32_t pixel = 0x12345678;
            if (!source.read_row(int32_t(place.y), int32_t(place.x), 1, &pixel))
                return "unreadable";
            text += letter(pixel);
        }
    }
    return text;
}

} // namespace

TEST_F(Formats, AllKindsShowTheSameScene) {
    constexpr struct {
        const char* file;
        const char* scene;
        const char* reader;
        int channels;
        int bits;
    } cases[] = {
        {"jpeg/corpus/plain.jpg", "RKG/BKW", "JFIF", 3, 8},
        {"jpeg/corpus/small_colours.jpg", "RKG/BKW", "JFIF", 3, 8},
        {"jpeg/corpus/passes.jpg", "RKG/BKW", "JFIF", 3, 8},
        {"jpeg/corpus/inks.jpg", "RKG/BKW", "JFIF", 4, 8},
        {"png/corpus/plain.png", "RKG/BKW", "PNG", 3, 8},
        {"png/corpus/deep.png", "RKG/BKW", "PNG", 3, 16},
        {"png/corpus/indices.png", "RKG/BKW", "PNG", 3, 8},
        {"png/corpus/interlaced.png", "RKG/BKW", "PNG", 3, 8},
        {"png/corpus/bits.png", "KKW/KKW", "PNG", 1, 1},
        {"png/corpus/opacity.png", "R.G/B.W", "PNG", 3, 8},
        {"png/corpus/hole.png", "R.G/B.W", "PNG", 3, 8},
        {"tiff/corpus/plain.tif", "RKG/BKW", "TIFF", 3, 8},
        {"tiff/corpus/lzw.tif", "RKG/BKW", "TIFF", 3, 8},
        {"tiff/corpus/tiles.tif", "RKG/BKW", "TIFF", 3, 8},
        {"tiff/corpus/deep.tif", "RKG/BKW", "TIFF", 3, 16},
        {"tiff/corpus/big_end.tif", "RKG/BKW", "TIFF", 3, 16},
        {"tiff/corpus/planes.tif", "RKG/BKW", "TIFF", 3, 8},
        {"tiff/corpus/indices.tif", "RKG/BKW", "TIFF", 1, 4},
        {"tiff/corpus/inks.tif", "RKG/BKW", "TIFF", 4, 8},
        {"tiff/corpus/fax.tif", "KKW/KKW", "TIFF", 1, 1},
        {"tiff/corpus/opacity.tif", "R.G/B.W", "TIFF", 3, 8},
        {"tiff/corpus/jpeg.tif", "RKG/BKW", "TIFF", 3, 8},
        {"tiff/corpus/lab.tif", "RKG/BKW", "TIFF", 3, 8},
        {"bmp/corpus/plain.bmp", "RKG/BKW", "BMP", 3, 8},
        {"bmp/corpus/old.bmp", "RKG/BKW", "BMP", 3, 8},
        {"bmp/corpus/runs.bmp", "RKG/BKW", "BMP", 3, 8},
        {"bmp/corpus/nibbles.bmp", "RKG/BKW", "BMP", 3, 8},
        {"bmp/corpus/bits.bmp", "KKW/KKW", "BMP", 3, 8},
        {"bmp/corpus/words.bmp", "RKG/BKW", "BMP", 3, 8},
        {"bmp/corpus/opacity.bmp", "R.G/B.W", "BMP", 3, 8},
        {"gif/corpus/plain.gif", "RKG/BKW", "GIF", 3, 8},
        {"gif/corpus/interlaced.gif", "RKG/BKW", "GIF", 3, 8},
        {"gif/corpus/hole.gif", "R.G/B.W", "GIF", 3, 8},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.file);
        const auto source = open((corpus / c.file).string());
        if (!source)
            continue;
        img_info info;
        EXPECT_TRUE(source->get_info(info));
        EXPECT_EQ(info.width, 24);
        EXPECT_EQ(info.height, 16);
        EXPECT_EQ(info.reader, c.reader);
        EXPECT_EQ(info.colour_channels, c.channels);
        EXPECT_EQ(info.bits_per_sample, c.bits);
        EXPECT_EQ(info.has_opacity, std::string(c.scene).find('.') != std::string::npos);
        EXPECT_EQ(squares(*source), c.scene);
        // Once more, from the last row up.
        source->set_access({.order = img_row_order::up});
        EXPECT_EQ(squares(*source), c.scene);
    }
}

TEST_F(Formats, OrientationTurnsThePicture) {
    constexpr const char* scenes[] = {"RKG/BKW",  "GKR/WKB",  "WKB/GKR",  "BKW/RKG",
                                      "RB/KK/GW", "BR/KK/WG", "WG/KK/BR", "GW/KK/RB"};
    for (uint8_t orientation = 1; orientation <= 8; orientation++) {
        // 150 dots an inch across and 300 down, with one directory of four entries.
        const std::string exif =
            "Exif\0\0MM\0*\0\0\0\x08\0\x04"s + "\x01\x12\0\x03\0\0\0\x01\0"s + char(orientation) +
            "\0\0"s + "\x01\x1A\0\x05\0\0\0\x01\0\0\0\x3E"s +
            "\x01\x1B\0\x05\0\0\0\x01\0\0\0\x46"s + "\x01\x28\0\x03\0\0\0\x01\0\x02\0\0"s +
            "\0\0\0\0"s + "\0\0\0\x96\0\0\0\x01"s + "\0\0\x01\x2C\0\0\0\x01"s;
        Bytes bytes = load("jpeg/corpus/small_colours.jpg");
        // In place of the block that tells the density.
        ASSERT_EQ(bytes[3], 0xE0);
        bytes.erase(bytes.begin() + 2, bytes.begin() + 4 + bytes[4] * 256 + bytes[5]);
        std::string block = "\xFF\xE1\0"s + char(exif.size() + 2) + exif;
        bytes.insert(bytes.begin() + 2, block.begin(), block.end());
        const File file(bytes);
        const auto source = open(file.name);
        ASSERT_TRUE(source);
        EXPECT_EQ(squares(*source), scenes[orientation - 1]) << int(orientation);

        img_info info;
        source->get_info(info);
        const img_size size = img_size_of(info);
        const bool turned = orientation > 4;
        EXPECT_EQ(size.width, turned ? 16 : 24);
        EXPECT_NEAR(size.width_mm, turned ? 16 * 25.4 / 300 : 24 * 25.4 / 150, 1e-6);
        EXPECT_NEAR(size.height_mm, turned ? 24 * 25.4 / 150 : 16 * 25.4 / 300, 1e-6);
    }
}

namespace {

// A soft picture with a value for every place.
uint32_t soft_pixel(double x, double y) {
    const auto wave = [](double at) { return uint32_t(128 + 100 * std::sin(at)); };
    return wave(x * 0.02) | wave(y * 0.03) << 8 | wave((x + y) * 0.01) << 16 | 0xFF000000;
}

Bytes written(img_writer& writer, const img_page& page) {
    Core& core = current_core();
    const auto file = stream_open_temporary(core);
    EXPECT_TRUE(writer.begin(*file, page));
    std::vector<uint32_t> row(size_t(page.width));
    for (int32_t y = 0; y < page.height; y++) {
        for (int32_t x = 0; x < page.width; x++)
            row[size_t(x)] = soft_pixel(x + 0.5, y + 0.5);
        EXPECT_TRUE(writer.write(row.data()));
    }
    EXPECT_TRUE(writer.end());
    file->seek(0, 0);
    const auto bytes = stream_load(core, *file);
    return {bytes->begin(), bytes->end()};
}

int difference(uint32_t a, uint32_t b) {
    int most = 0;
    for (int shift = 0; shift < 32; shift += 8)
        most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return most;
}

// Another program saves a picture while it is read. That gives an error or some picture.
TEST_F(Formats, OutlastAFileThatChanges) {
    const std::string name =
        (std::filesystem::temp_directory_path() / ("changing" + std::to_string(getpid()))).string();
    const auto save = [&](const Bytes& bytes) {
        std::ofstream(name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    };
    for (const auto& format : std::filesystem::directory_iterator(corpus)) {
        std::vector<Bytes> pictures = {{}, Bytes(5, 'I')};
        if (format.is_directory())
            for (const auto& file : std::filesystem::directory_iterator(format.path() / "corpus"))
                pictures.push_back(load(file.path().string()));
        for (const Bytes& before : pictures)
            for (const Bytes& after : pictures) {
                save(before);
                const auto source = img_open(core, name);
                img_info info;
                if (source && source->get_info(info) && source->set_access({})) {
                    save(after);
                    if (source->get_info_loaded(info)) {
                        std::vector<uint32_t> pixels(size_t(info.width));
                        for (int32_t row = 0; row < info.height; row++)
                            if (!source->read_row(row, 0, info.width, pixels.data()))
                                break;
                        // A row that is gone has the file opened anew.
                        save(before);
                        source->read_row(0, 0, info.width, pixels.data());
                    }
                }
                error_clear(core);
            }
    }
    std::filesystem::remove(name);
}

} // namespace

// Whatever size and part is asked for, pixels show what is there in the picture.
TEST_F(Formats, LoadsAsMuchAsThePageNeeds) {
    const img_page page = {1000, 600, 10, 10};
    const File jpeg(written(*jpeg_new_writer(core, {95, true}), page));
    const File png(written(*png_new_writer(core), page));
    const File bmp(written(*bmp_new_writer(core), page));
    const File tiff(written(*tiff_new_writer(core), page));
    const struct {
        double wanted; // pixels a millimetre
        pixel_box area;
        img_row_order order;
    } cases[] = {
        {10, {}, img_row_order::down},
        {4.9, {}, img_row_order::down},
        {4.9, {}, img_row_order::up},
        {3.4, {300, 250, 100, 90}, img_row_order::down},
        {1.1, {0, 300, 1000, 300}, img_row_order::up},
        {0.4, {}, img_row_order::down},
        {20, {901, 501, 99, 99}, img_row_order::down},
    };
    for (const File* file : {&jpeg, &png, &bmp, &tiff}) {
        const auto source = open(file->name);
        ASSERT_TRUE(source);
        for (const auto& c : cases) {
            SCOPED_TRACE(file->name + " " + std::to_string(c.wanted));
            ASSERT_TRUE(source->set_access({c.wanted, c.wanted, c.order, c.area}));
            img_info info;
            ASSERT_TRUE(source->get_info_loaded(info));
            EXPECT_NEAR(info.width / info.x_resolution, 100, 1e-9);
            EXPECT_GE(info.x_resolution, std::min(c.wanted, 10.0) * 0.99);
            EXPECT_LE(info.x_resolution, c.wanted * 2.01);

            const double scale = 1000 / info.placement.a;
            pixel_box area = c.area.width ? c.area : pixel_box{0, 0, 1000, 600};
            const int32_t x = int32_t(area.x / scale), y = int32_t(area.y / scale);
            const int32_t columns = std::min(int32_t(area.width / scale), info.width - x);
            const int32_t rows = std::min(int32_t(area.height / scale), info.height - y);
            std::vector<uint32_t> row(size_t(columns) + 1, 0xDEADBEEF);
            int most = 0;
            for (int32_t i = 0; i < rows; i++) {
                const int32_t at = y + (c.order == img_row_order::down ? i : rows - 1 - i);
                ASSERT_TRUE(source->read_row(at, x, columns, row.data()));
                for (int32_t j = 0; j < columns; j++)
                    most =
                        std::max(most, difference(row[size_t(j)], soft_pixel((x + j + 0.5) * scale,
                                                                             (at + 0.5) * scale)));
            }
            EXPECT_LE(most, scale > 8 ? 12 : 5);
            EXPECT_EQ(row.back(), 0xDEADBEEF);
            source->release_data();
        }
    }
}

TEST_F(Formats, RowsAboveTheWantedPartAreNotDecoded) {
    struct Decoder : img_decoder {
        explicit Decoder(int32_t& first) : first_read(first) { width = height = columns = 100; }
        bool read(int32_t row, uint32_t*) override {
            first_read = std::min(first_read, row);
            return true;
        }
        int32_t& first_read;
    };
    struct Picture : img_picture {
        Picture() { describe("", 100, 100, 10, 10); }
        std::unique_ptr<img_decoder> decode(Core&, const img_need&) const override {
            return std::make_unique<Decoder>(first_read);
        }
        mutable int32_t first_read = 100;
    };
    const auto picture = make_counted<Picture>();
    const auto source = img_new_file_source(core, picture, {});
    ASSERT_TRUE(source->set_access({10, 10, img_row_order::up, {0, 50, 100, 50}}));
    std::vector<uint32_t> pixels(100);
    for (const int32_t row : {99, 50})
        EXPECT_TRUE(source->read_row(row, 0, 100, pixels.data()));
    EXPECT_GT(picture->first_read, 40);
}

TEST_F(Formats, DamagedFilesEndInAnError) {
    EXPECT_FALSE(img_open(core, (corpus / "make_corpus").string()));
    EXPECT_EQ(core.errors.number, 1301046);
    error_clear(core);
    EXPECT_FALSE(img_open(core, "no such file.jpg"));
    EXPECT_EQ(core.errors.number, 601019);
    error_clear(core);

    std::string photo_cd(4096, 0);
    photo_cd.replace(2048, 7, "PCD_IPI");
    const File disc(Bytes(photo_cd.begin(), photo_cd.end()));
    EXPECT_FALSE(img_open(core, disc.name));
    EXPECT_EQ(core.errors.number, 605242);
    error_clear(core);
}

// As when its drive is pulled out. It may be whole the next time.
TEST_F(Formats, APictureThatCannotBeReadToItsEndIsNotTakenForACutOne) {
    for (const auto& new_writer : {std::function(png_new_writer), std::function(bmp_new_writer),
                                   std::function([](Core& c) { return jpeg_new_writer(c, {}); })}) {
        auto file = std::make_unique<File>(written(*new_writer(core), {800, 800, 10, 10}));
        const auto source = open(file->name);
        std::vector<uint32_t> row(800);
        ASSERT_TRUE(source->read_row(0, 0, 800, row.data()));
        file = nullptr;
        EXPECT_FALSE(source->read_row(799, 0, 800, row.data()));
        EXPECT_EQ(core.errors.number, 604020);
        error_clear(core);
    }
}

// Little more than a header: tags with one number of 16 bits each.
static Bytes tiff_of(std::initializer_list<std::pair<uint16_t, uint16_t>> tags) {
    Bytes bytes = {'I', 'I', 42, 0, 8, 0, 0, 0, uint8_t(tags.size()), 0};
    for (const auto& [tag, value] : tags)
        bytes.insert(bytes.end(), {uint8_t(tag), uint8_t(tag >> 8), 3, 0, 1, 0, 0, 0,
                                   uint8_t(value), uint8_t(value >> 8), 0, 0});
    bytes.insert(bytes.end(), 4, 0);
    return bytes;
}

// A person should hear when the picture is chosen, not once a grey box stands on a page.
TEST_F(Formats, ATiffWithOtherSamplesIsNotCalledDamaged) {
    const auto pixel_with_bits = [](uint16_t bits) {
        return tiff_of(
            {{256, 1}, {257, 1}, {258, bits}, {259, 1}, {262, 1}, {273, 8}, {278, 1}, {279, 4}});
    };
    const File usual(pixel_with_bits(16)), precise(pixel_with_bits(32));
    EXPECT_TRUE(img_open(core, usual.name));
    EXPECT_FALSE(img_open(core, precise.name));
    EXPECT_EQ(core.errors.number, 605243);
    error_clear(core);
}

// A few bytes could ask for much memory otherwise.
TEST_F(Formats, ATiffThatIsShorterThanAnyPartOfItsPictureIsRefused) {
    const auto tile_of = [](uint16_t side) {
        return tiff_of({{256, 24},
                        {257, 24},
                        {258, 8},
                        {259, 8},
                        {262, 1},
                        {277, 1},
                        {322, side},
                        {323, side},
                        {324, 8},
                        {325, 4}});
    };
    const File usual(tile_of(32)), huge(tile_of(32000));
    EXPECT_TRUE(img_open(core, usual.name));
    EXPECT_FALSE(img_open(core, huge.name));
    EXPECT_EQ(core.errors.number, 605240);
    error_clear(core);
}

// What is left of a picture is shown in whatever order it is read, since photos are often turned.
TEST_F(Formats, HalfAPictureShowsWhatThereIs) {
    for (const char* name :
         {"png/corpus/plain.png", "png/corpus/interlaced.png", "tiff/corpus/planes.tif",
          "tiff/corpus/tiles.tif", "bmp/corpus/plain.bmp", "gif/corpus/plain.gif"}) {
        SCOPED_TRACE(name);
        Bytes bytes = load(name);
        bytes.resize(bytes.size() * 6 / 10);
        const File file(bytes);
        const auto source = img_open(core, file.name);
        if (source) {
            EXPECT_NE(squares(*source).find("?"), std::string::npos);
        } else {
            EXPECT_EQ(core.errors.number, 605240);
            error_clear(core);
        }
        EXPECT_FALSE(error_pending(core));
    }

    Bytes photo = written(*jpeg_new_writer(core, {90, false}), {800, 800, 10, 10});
    photo.resize(photo.size() / 2);
    const File file(photo);
    for (const auto order : {img_row_order::down, img_row_order::up}) {
        const auto source = open(file.name);
        img_access access;
        access.order = order;
        source->set_access(access);
        std::vector<uint32_t> row(800);
        int32_t lost_rows = 0;
        for (int32_t i = 0; i < 800; i++) {
            const int32_t y = order == img_row_order::down ? i : 799 - i;
            ASSERT_TRUE(source->read_row(y, 0, 800, row.data()));
            const bool is_lost = std::ranges::count(row, img_grey) == 800;
            lost_rows += is_lost;
            EXPECT_TRUE(is_lost ? y > 300 : y < 520) << y;
        }
        EXPECT_GT(lost_rows, 280);
    }
}

// Small files that promise far more than they hold. The rest is grey, or has the first colour.
TEST_F(Formats, HugeHeadersCostNoMemory) {
    const std::string largest = "\xFF\xDC\xFF\xDC";       // 65,500 x 65,500, in a JPEG file
    const std::string huge = "\xA0\x86\1\0\xA0\x86\1\0"s; // 100,000 x 100,000
    const struct {
        const char* name;
        std::string before; // the size stands behind these bytes
        std::string size;
        int error;
    } cases[] = {
        {"jpeg/corpus/plain.jpg", "\xFF\xC0\0\x11\x08"s, largest, 0},
        {"jpeg/corpus/passes.jpg", "\xFF\xC2\0\x11\x08"s, largest, 902025},
        {"bmp/corpus/plain.bmp", "\x7C\0\0\0"s, huge, 0},
        {"bmp/corpus/runs.bmp", "\x28\0\0\0"s, huge, 0},
        {"gif/corpus/plain.gif", ",\0\0\0\0"s, "\xFF\xFF\xFF\xFF", 0},
        {"gif/corpus/interlaced.gif", ",\0\0\0\0"s, "\xFF\xFF\xFF\xFF", 902025},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Bytes bytes = load(c.name);
        const Bytes mark(c.before.begin(), c.before.end());
        const auto place = std::search(bytes.begin(), bytes.end(), mark.begin(), mark.end());
        ASSERT_NE(place, bytes.end());
        std::copy(c.size.begin(), c.size.end(), place + ptrdiff_t(c.before.size()));
        const File file(bytes);
        const size_t before = sqm_bytes_obtained(sqm_thread_pool());
        const auto source = open(file.name);
        ASSERT_TRUE(source);
        std::vector<uint32_t> row(100);
        bool complete = true;
        for (int32_t y = 0; y < 300 && complete; y++)
            complete = source->read_row(y, 0, 100, row.data());
        EXPECT_LT(sqm_bytes_obtained(sqm_thread_pool()) - before, 64u << 20);
        EXPECT_EQ(core.errors.number, c.error) << error_text(core);
        error_clear(core);
    }
}
