#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <future>
#include <sys/stat.h>
#include <unistd.h>

#include "albumist/gob/render/services_test.h"
#include "albumist/language/render.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/dialogs/resource_module.h"
#include "platform/testing/source_path.h"

namespace {

class ImageInfo : public ServicesTest, public IID_ImgInfoInterface {
protected:
    ImageInfo() {
        std::error_code error;
        platform::SetResourceModule(
            platform::Resources::Load(platform::GetProgramFolder() + "Albumist_9.res", error));
        Start(2);
    }

    void OnImageInfo(const IID_ImageInfo& answer) override { info = answer; }
    void OnImageInfoFailed(const std::string& text) override { failure = text; }

    // Answers the failure, or "fine".
    std::string Ask(const std::string& path) {
        failure = "fine";
        EXPECT_TRUE(
            services->image_info.RequestImageInfo(RC_Make<IID_ImgInfoClient>(*this), path).get());
        return failure;
    }

    static std::string Sample(const char* name) {
        return platform::ProgramPath(platform::SourcePath("fuzz/pictures/") + name);
    }
    std::string WriteFile(const std::string& name, std::string_view bytes) {
        std::ofstream(platform::SystemPath(PathOf(name)), std::ios::binary) << bytes;
        return PathOf(name);
    }
    // The same photo from a camera that was held upright.
    std::string Turned(const std::string& jpeg) {
        using namespace std::string_literals;
        std::ifstream file(platform::SystemPath(jpeg), std::ios::binary);
        std::string bytes(std::istreambuf_iterator<char>(file), {});
        bytes.insert(2, "\xFF\xE1\0\x22"
                        "Exif\0\0MM\0*\0\0\0\x08\0\1\1\x12\0\3\0\0\0\1\0\6\0\0\0\0\0\0"s);
        return WriteFile("turned.jpg", bytes);
    }

    IID_ImageInfo info;
    std::string failure;
};

TEST_F(ImageInfo, TellsTheSizeAtWhichTheLibraryDraws) {
    const std::string photo = MakePhoto("jfif", "photo.jpg", 1200, 900);
    for (const std::string& path :
         {photo, MakePhoto("flashpix", "photo.fpx", 30, 20, 100), Sample("jpeg/corpus/plain.jpg"),
          Sample("png/corpus/plain.png"), Sample("bmp/corpus/old.bmp"),
          Sample("tiff/corpus/plain.tif"), Turned(photo)}) {
        SCOPED_TRACE(path);
        RX_ImageInfo drawn;
        ASSERT_TRUE(RX_image_file_info(path.c_str(), &drawn));
        ASSERT_EQ(Ask(path), "fine");
        EXPECT_EQ(info.width, drawn.width);
        EXPECT_EQ(info.height, drawn.height);
        EXPECT_DOUBLE_EQ(info.width_mm, drawn.width_mm);
        EXPECT_DOUBLE_EQ(info.height_mm, drawn.height_mm);
    }
    EXPECT_EQ(info.width, 900);
    EXPECT_DOUBLE_EQ(info.height_mm, 101.6);
}

TEST_F(ImageInfo, APhotoThatMayNotBeReadIsNotCalledDamaged) {
    if (geteuid() == 0)
        GTEST_SKIP() << "Root may read everything.";
    const std::string photo = MakePhoto("jfif", "mine.jpg", 30, 20);
    chmod(platform::SystemPath(photo).c_str(), 0);
    EXPECT_EQ(Ask(photo), *platform::LoadString(IDS_NO_RIGHT_TO_READ));
}

TEST_F(ImageInfo, SaysWhyItTakesNoPicture) {
    using namespace std::string_literals;
    EXPECT_EQ(Ask(PathOf("gone.jpg")), "It is no longer there.");
    EXPECT_EQ(Ask(Sample("gif/corpus/plain.gif")), platform::LoadString(IDS_GIF_REFUSED));
    EXPECT_EQ(Ask(Sample("tiff/corpus/lzw.tif")), platform::LoadString(IDS_LZW_REFUSED));
    EXPECT_EQ(Ask(WriteFile("phone.heic", "\0\0\0\x18"
                                          "ftypheic"s)),
              platform::LoadString(IDS_KIND_REFUSED));
    EXPECT_EQ(Ask(PathOf("")), platform::LoadString(IDS_FOLDER_REFUSED));
    EXPECT_EQ(Ask(WriteFile("letter.jpg", "Dear all")), platform::LoadString(IDS_NO_PHOTO));
    ASSERT_EQ(mkfifo(platform::SystemPath(PathOf("pipe.jpg")).c_str(), 0600), 0);
    EXPECT_EQ(Ask(PathOf("pipe.jpg")), platform::LoadString(IDS_NO_PHOTO)); // Nobody ever writes.
}

TEST_F(ImageInfo, ASilentDiskCostsItsOwnPhotosOnly) {
    using namespace std::chrono_literals;
    std::filesystem::create_directory(platform::SystemPath(PathOf("away")));
    const std::string away = MakePhoto("jfif", "away/photo.jpg", 12, 9);
    const std::string here = MakePhoto("jfif", "photo.jpg", 12, 9);
    std::promise<void> answer;
    platform::SetDiskPatience(500ms); // As the worker has it, which is more patient.
    platform::AskDisk(platform::PathRemoveFileSpec(away),
                      [until = answer.get_future().share()] { until.wait(); });
    std::string reason;
    EXPECT_FALSE(IID_ReadImageInfo(away, reason));
    EXPECT_EQ(reason, platform::LoadString(IDS_DISK_IS_SILENT));
    EXPECT_TRUE(IID_ReadImageInfo(here, reason));
    answer.set_value();
    platform::SetDiskPatience(0ms);
}

// An album tells by this whether it has to read a photo again.
TEST_F(ImageInfo, EveryAnswerHasTheSameTimeAlsoAfter2038) {
    const std::string photo = MakePhoto("jfif", "photo.jpg", 12, 9);
    const timespec changed[] = {{3000000000, 0}, {3000000000, 0}};
    utimensat(AT_FDCWD, platform::SystemPath(photo).c_str(), changed, 0);
    Scripting().run_text(R"(
        static times = array();
        static got(path, b, w, h, x, y, time) {
            times = array(time, stat(path).mtime);
            IID_ask_file_times(array(path), path, told);
        }
        static told(path, answers) { push(times, answers[path].mtime); }
        static failed(a, b, text) { }
        static ask(path) { IID_retrieve_image_info(path, path, 1, got, failed); }
        static agree() {
            return nels(times) == 3 && times[0] == times[1] && times[1] == times[2];
        })");
    script::call("ask", photo);
    do
        Settle();
    while (ImageInfoDealer::Current()->IsAskingFileTimes());
    EXPECT_TRUE(script::call<bool>("agree"));
}

TEST_F(ImageInfo, AnswersScriptsLaterAndInOrder) {
    const std::string photo = MakePhoto("jfif", "photo.jpg", 1200, 900);
    const timespec changed[] = {{1000000000, 0}, {1000000000, 0}};
    utimensat(AT_FDCWD, platform::SystemPath(photo).c_str(), changed, 0);
    Scripting().run_text(R"(
        static log = "";
        static said() { return log; }
        static got(a, b, w, h, x, y, time) {
            log += sprintf("%s %d: %d %d %g %g %d; ", a.name, b, w, h, x, y, time);
        }
        static failed(a, b, text) { log += sprintf("%s %d: %s; ", a.name, b, text); }
        static ask(path) {
            auto user;
            user = struct("name", "album");
            IID_retrieve_image_info(path, user, 1, got, failed);
            IID_retrieve_image_info(path + "x", user, 2, got, failed);
            try IID_retrieve_image_info(path, user, 3, got, sprintf); onerror log += error + "; ";
        })");
    script::call("ask", photo);
    Scripting().collect();
    Settle();
    EXPECT_EQ(script::call<std::string>("said"),
              "parameter is not a function; album 1: 1200 900 101.6 76.2 1000000000; "
              "album 2: It is no longer there.; ");
}

} // namespace
