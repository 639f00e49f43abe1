#include "albumist/gob/render/exif.h"

#include "albumist/gob/render/photos_test.h"
#include "platform/base/path.h"
#include "platform/testing/private_folders.h"

namespace {

using namespace std::string_literals;

class ExifFileTest : public testing::TestWithParam<std::tuple<std::string, std::string>> {
protected:
    platform::PrivateFolders folders;
};

TEST_P(ExifFileTest, ReadsWhatOtherProgramsWrote) {
    const auto [name, order] = GetParam();
    const std::string path = folders.system_home() + "/" + name;
    DrawPhoto(path, {"-size", "8x8", "xc:grey", "-define",
                     order == "MM" ? "tiff:endian=msb" : "tiff:endian=lsb"});
    WriteExif(path, {"-ExifByteOrder=" + order, "-Make=Pinhole", "-Model=P1", "-Orientation=6",
                     "-ExposureTime=0.004", "-FNumber=2.8", "-ISO=400", "-ExifVersion=0221",
                     "-ExposureCompensation=-0.5", "-ExifIFD:Flash=25", "-ExifImageWidth=6000",
                     "-FileSource=3", "-DateTimeOriginal=2021:07:04 12:30:00"});
    PZ_ExifRecord exif = PZ_ReadExif(platform::ProgramPath(path));
    EXPECT_EQ(exif.file_name, name);
    EXPECT_GT(exif.file_size, 200u);
    EXPECT_EQ(exif.maker + " " + exif.model, "Pinhole P1");
    EXPECT_EQ(exif.shooting_time, "2021:07:04 12:30:00");
    EXPECT_EQ(exif.exif_version, "0221");
    EXPECT_EQ(exif.orientation, 6);
    EXPECT_EQ(exif.exposure_time.denominator, 250u);
    EXPECT_DOUBLE_EQ(exif.f_number.Quotient(), 2.8);
    EXPECT_EQ(int32_t(exif.exposure_bias.numerator), -1);
    EXPECT_EQ(exif.iso_speed, 400);
    EXPECT_EQ(exif.flash, 25);
    EXPECT_EQ(exif.pixel_width, 6000u);
    EXPECT_EQ(exif.file_source, 3);

    // This one writes all of it anew, in the byte order that it finds.
    RunOnFile({"exiv2"},
              {"-Mset Exif.Photo.ExifVersion 48 50 49 48", "-Mset Exif.Photo.SceneCaptureType 3",
               "-Mset Exif.Photo.PixelYDimension Long 70000", "-Mdel Exif.Photo.Flash"},
              path);
    exif = PZ_ReadExif(platform::ProgramPath(path));
    EXPECT_EQ(exif.maker, "Pinhole");
    EXPECT_EQ(exif.pixel_height, 70000u);
    EXPECT_EQ(exif.exif_version, "0210");
    EXPECT_EQ(exif.flash, PZ_ExifRecord::flash_unknown);
    EXPECT_EQ(exif.scene_capture_type, 3);
}

INSTANTIATE_TEST_SUITE_P(, ExifFileTest,
                         testing::Combine(testing::Values("a.jpg", "a.tif"),
                                          testing::Values("II", "MM")));

std::string BigEndian(uint32_t number, int size) {
    std::string bytes;
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes += char(number >> shift);
    return bytes;
}

std::string TiffEntry(uint32_t tag, uint32_t type, uint32_t count, uint32_t value) {
    return BigEndian(tag, 2) + BigEndian(type, 2) + BigEndian(count, 4) + BigEndian(value, 4);
}

// The directory lies at 8, and what follows it at 10 + 12 for each entry.
std::string Tiff(const std::vector<std::string>& entries, const std::string& rest = "") {
    std::string bytes = "MM\0*\0\0\0\x08"s + BigEndian(uint32_t(entries.size()), 2);
    for (const std::string& entry : entries)
        bytes += entry;
    return bytes + rest;
}

PZ_ExifRecord Parse(const std::string& bytes) {
    return PZ_ParseExif({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

const std::string upside_down = TiffEntry(274, 3, 1, 3 << 16);
const std::string fast_film = TiffEntry(34855, 3, 1, 800 << 16);

TEST(Exif, KeepsWhatCameBeforeAnEntryThatMakesNoSense) {
    for (const std::string& bad : {
             TiffEntry(296, 4, 1, 2),            // The wrong type,
             TiffEntry(296, 3, 2, 2),            // too many,
             TiffEntry(33434, 5, 1, UINT32_MAX), // and values outside the file.
             TiffEntry(272, 2, UINT32_MAX, 20),
         }) {
        const PZ_ExifRecord exif = Parse(Tiff({upside_down, bad, fast_film}));
        EXPECT_EQ(exif.orientation, 3);
        EXPECT_EQ(exif.iso_speed, 0);
    }
}

TEST(Exif, ComesToAnEndInADirectoryThatNamesItself) {
    EXPECT_EQ(Parse(Tiff({TiffEntry(34665, 4, 1, 8), fast_film})).iso_speed, 800);
}

// Each entry and segment may lie at another end of a large file.
TEST(Exif, GivesUpAmongMoreEntriesAndSegmentsThanAnyCameraWrites) {
    for (const auto& [count, expected] : {std::pair(500, 800), {5000, 0}}) {
        std::vector<std::string> entries(size_t(count), TiffEntry(1, 2, 4, 0));
        entries.push_back(fast_film);
        EXPECT_EQ(Parse(Tiff(entries)).iso_speed, expected);

        std::string jpeg = "\xFF\xD8";
        for (int i = 0; i < count; i++)
            jpeg += "\xFF\xE0\0\2"s;
        EXPECT_EQ(Parse(jpeg + "\xFF\xE1\0\0Exif\0\0"s + Tiff({fast_film})).iso_speed, expected);
    }
}

TEST(Exif, ReadsAnUndefinedShortWithItsLowByteFirst) {
    EXPECT_EQ(Parse(Tiff({TiffEntry(41987, 7, 1, 1 << 24)})).white_point, 1);
}

TEST(Exif, CutsLongTextsAndNames) {
    const std::string note(100, 'n');
    EXPECT_EQ(Parse(Tiff({TiffEntry(37500, 7, 100, 22)}, note)).maker_note, note.substr(0, 63));

    const std::string start(62, 'a');
    const PZ_ExifRecord missing = PZ_ReadExif("C:\\nowhere\\" + start + "ü.jpg");
    EXPECT_EQ(missing.file_name, start);
    EXPECT_EQ(missing.flash, PZ_ExifRecord::flash_unknown);
}

TEST(Exif, LooksPastKnownSegmentsOfAJpegOnly) {
    const auto behind = [](char marker) {
        return Parse("\xFF\xD8\xFF"s + marker + "\0\4..\xFF\xE1\0\0Exif\0\0"s + Tiff({fast_film}));
    };
    EXPECT_EQ(behind('\xE0').iso_speed, 800);
    EXPECT_EQ(behind('\xC3').iso_speed, 0);
}

} // namespace
