#include "platform/base/file.h"
#include "rxapi11/general/client.h"
#include "rxapi11/general/file_system.h"
#include "rxapi11/general/local_files.h"
#include "rxapi11/general/memory_files.h"

#include <gtest/gtest.h>

static std::string text_of(stream& file) {
    std::string text;
    for (int byte; (byte = file.get()) >= 0;)
        text += char(byte);
    return text;
}

static int32_t take_error(Core& core) {
    int32_t number = core.errors.number;
    error_clear(core);
    return number;
}

struct StreamTest : testing::Test {
    Core core;
    std::string path = temporary_directory() + "\\stream_test";
    ~StreamTest() override {
        std::error_code error;
        platform::DeleteFile(path, error);
    }
    void write(std::string_view text) {
        auto file = stream_open(core, path, "wb");
        ASSERT_TRUE(file && file->put(text) && file->close());
    }
};

TEST_F(StreamTest, SingleBytesAndBlocksMixFreely) {
    write("0123456789");
    auto file = stream_open(core, path, "rb+");
    ASSERT_TRUE(file);
    EXPECT_FALSE(file->unget('x'));
    EXPECT_EQ(file->get(), '0');
    EXPECT_EQ(file->get(), '1');
    EXPECT_TRUE(file->unget('b'));
    EXPECT_TRUE(file->unget('a'));
    EXPECT_TRUE(file->unget('z')); // one more than was read
    EXPECT_FALSE(file->unget('y'));
    EXPECT_EQ(file->get(), 'z');
    char block[3];
    EXPECT_EQ(file->read(block, 3), 3u);
    EXPECT_EQ(std::string(block, 3), "ab2");
    EXPECT_EQ(file->tell(), 3);
    EXPECT_TRUE(file->put(uint8_t('X')));
    EXPECT_EQ(file->get(), '4');
    EXPECT_EQ(file->tell(), 5);
    EXPECT_TRUE(file->seek(0, 0));
    EXPECT_EQ(text_of(*file), "012X456789");
    EXPECT_TRUE(file->at_end());
    EXPECT_TRUE(file->close());
}

TEST_F(StreamTest, LongFilesSurviveTheBuffer) {
    std::string text;
    for (int i = 0; i < 5000; i++)
        text += std::to_string(i) + "\n";
    {
        auto file = stream_open(core, path, "wb");
        for (char c : text)
            ASSERT_TRUE(file->put(uint8_t(c)));
        EXPECT_TRUE(file->close());
    }
    EXPECT_EQ(text_of(*stream_open(core, path, "rb")), text);
    EXPECT_EQ(stream_load(core, path)->size(), text.size());
}

TEST_F(StreamTest, TellsWhyAFileDoesNotOpen) {
    struct {
        const char* name;
        const char* mode;
        int32_t error;
    } cases[] = {
        {"C:\\no\\such\\file", "rb", 601019},  {"C:\\no\\such\\file", "r", 601000},
        {"C:\\no\\such\\file", "ab", 601019},  {"C:\\tmp", "rb", 601021},
        {"C:\\no\\such\\file", "xb", 1301073}, {"C:\\no\\such\\file", "rbx", 1301073},
        {"[rxn]rendrix.msg", "wb", 0},         {"[internal]00000000:1", "rb", 601019},
    };
    for (auto& c : cases) {
        EXPECT_FALSE(stream_open(core, c.name, c.mode)) << c.name;
        EXPECT_EQ(take_error(core), c.error) << c.name << " " << c.mode;
    }
}

TEST_F(StreamTest, AFullDiskIsNoSuccess) {
    auto file = stream_open(core, "C:\\dev\\full", "wb");
    ASSERT_TRUE(file);
    EXPECT_TRUE(file->put(uint8_t('a')));
    EXPECT_FALSE(file->close());
    EXPECT_TRUE(file->check_error(core));
    EXPECT_EQ(take_error(core), 604000);
}

TEST_F(StreamTest, TheClientRenamesAndRefuses) {
    write("renamed");
    static std::string target;
    target = path;
    FileAccessHook hook = [](const char* name, const char*, char* buffer) -> const char* {
        if (std::string_view(name) != "photo")
            return nullptr;
        target.copy(buffer, 259);
        return buffer;
    };
    ClientSettings settings = core.state<ClientSettings>();
    settings.file_access = hook;
    set_client_settings(core, settings);
    EXPECT_EQ(text_of(*stream_open(core, "photo", "rb")), "renamed");
    EXPECT_FALSE(stream_open(core, path, "rb"));
    EXPECT_EQ(take_error(core), 0);
    Core later;
    EXPECT_TRUE(stream_open(later, "photo", "rb"));
    set_client_settings(core, {});
}

TEST_F(StreamTest, MemoryFilesReadAcrossPieces) {
    auto bytes = [](const char* text, size_t size) {
        return std::span(reinterpret_cast<const std::byte*>(text), size);
    };
    std::array pieces = {bytes("abc", 3), bytes(nullptr, 0), bytes("defgh", 5)};
    std::string name = register_memory_file(core, pieces);
    ASSERT_TRUE(name.starts_with("[internal]"));
    EXPECT_LT(name.size(), 30u);
    auto file = stream_open(core, name, "rb");
    EXPECT_TRUE(file->seek(1, 0));
    EXPECT_EQ(text_of(*file), "bcdefgh");
    EXPECT_EQ(file->identity(), stream_open(core, name, "r")->identity());
    EXPECT_FALSE(stream_open(core, name, "wb"));
    EXPECT_EQ(take_error(core), 610003);

    EXPECT_TRUE(remove_memory_file(core, name));
    EXPECT_TRUE(file->seek(0, 0));
    EXPECT_EQ(file->get(), -1);
    EXPECT_TRUE(file->check_error(core));
    EXPECT_EQ(take_error(core), 610001);
    EXPECT_FALSE(remove_memory_file(core, name));
    EXPECT_EQ(take_error(core), 610002);

    pieces[1] = bytes(nullptr, 5);
    EXPECT_TRUE(register_memory_file(core, pieces).empty());
    EXPECT_EQ(core.errors.number, 604010);
    EXPECT_EQ(core.errors.arguments, (std::vector<std::string>{"", "1"}));
}

TEST_F(StreamTest, LocalFilesBelongToTheirLevel) {
    ASSERT_TRUE(lf_create(core, "data", 1));
    auto writer = stream_open(core, "data", "wb");
    EXPECT_TRUE(writer->seek(4000, 0));
    EXPECT_EQ(writer->write("12345", 5), 5u);
    EXPECT_FALSE(stream_open(core, "data", "rb"));
    EXPECT_EQ(take_error(core), 610006);
    EXPECT_FALSE(stream_open(core, "data", "wb"));
    EXPECT_EQ(take_error(core), 610007);
    EXPECT_TRUE(writer->close());
    EXPECT_EQ(text_of(*stream_open(core, "data", "rb")), std::string(4000, '\0') + "12345");

    ASSERT_TRUE(lf_create(core, "data", 2)); // hides the outer one until its section ends
    stream_open(core, "data", "wb")->put("inner");
    auto inner = stream_open(core, "data", "rb");
    lf_drop_level(core, 2);
    EXPECT_EQ(text_of(*inner), "inner");
    EXPECT_EQ(text_of(*stream_open(core, "data", "rb")).size(), 4005u);
    EXPECT_TRUE(lf_delete(core, "data", 1));
    EXPECT_FALSE(lf_delete(core, "data", 1));
    EXPECT_EQ(take_error(core), 601000);
}

TEST(NativePath, TurnsSlashes) {
    EXPECT_EQ(w32_native_path("//host/x"), "host\\x");
    EXPECT_EQ(w32_native_path("/host/x"), "\\\\host\\x");
    EXPECT_EQ(w32_native_path("a/b"), "a\\b");
}
