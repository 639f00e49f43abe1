#include "printcom/job_script.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

TEST(JobScript, HoldsTheJobLineByLine) {
    RXPC_Job job;
    job.document_name = "A\\B \"c\"";
    job.names = {"", "Lab 10", "\\\\host\\share"};
    job.mode.emplace();
    job.dots_per_inch = 200;
    job.parameters = {{"half", 0.5},
                      {"a\"b", -3},
                      {"text", "x\");\n#]device\x01"
                               "7é"}};
    job.header_lines = {"one();", "", "two();\n"};
    job.only_pages = {3, 5};
    std::string zeros;
    for (int i = 0; i < 16; i++)
        zeros += "00 ";
    const std::string empty_line = zeros + "\n";
    EXPECT_EQ(RXPC_MakeJobScript(job, "#[document 0 0 1 1\r\nrest"),
              R"(#!Rendrix
#[device gdi_print
set_dev_param("half", 0.500);
set_dev_param("a\"b", -3);
set_dev_param("text", "x\");\012#]device\0017é");
one();
two();
set_dev_param("document_name", "A\\B \"c\"");
set_dev_param("device_name", "Lab 10");
set_dev_param("device_port", "\\\\host\\share");
load_local_file("devmode", read_data, read_data_init());
#hex 156
)" + empty_line + empty_line +
                  "01 04 01 00 9C 00 00 00 00 00 00 00 01 00 00 00 \n"
                  "00 00 00 00 64 00 01 00 00 00 00 00 00 00 01 00 \n" +
                  empty_line + empty_line + empty_line + empty_line + empty_line +
                  zeros.substr(0, 12 * 3) +
                  R"(
#end_data
set_dev_param("dev_mode_file", "devmode");
set_render_color_space("RGB");
set_dev_param("render_resolution_x", 7.874);
set_dev_param("render_resolution_y", 7.874);
set_dev_param("device_replicate", 1);
set_dev_param("antialias", 1);
set_dev_param("banding", "auto");
set_dev_param("num_copies", 1);
#]device
#[device_class printer
only_render([set "3","5",]);
#]device_class
#[document 0 0 1 1)"
                  "\r\nrest");
}

TEST(JobScript, AQualityCountsBeforeAResolution) {
    RXPC_Job job;
    job.dots_per_inch = 300;
    job.quality = RXPC_PrintQualityEnumHigh;
    EXPECT_THAT(RXPC_MakeJobScript(job, ""),
                HasSubstr("14.173);\nset_dev_param(\"device_replicate\", 1);\n"
                          "set_dev_param(\"antialias\", 0);"));
    job.quality = static_cast<RXPC_PrintQualityEnum>(4);
    EXPECT_THAT(RXPC_MakeJobScript(job, ""), testing::Not(HasSubstr("resolution")));
}

TEST(JobScript, TheDocumentBeginsAtItsLine) {
    EXPECT_EQ(RXPC_FindDocument("#[device png\n #[document\n#]device\n#[DOCUMENT 1\nx"),
              "#[DOCUMENT 1\nx");
    EXPECT_TRUE(RXPC_FindDocument(std::string(4095, 'x') + "\n#[document"));
    EXPECT_FALSE(RXPC_FindDocument(std::string(4096, 'x') + "\n#[document"));
}

TEST(JobScript, TellsHowMuchItsPagesWillTake) {
    RXPC_Job job;
    const std::string document = "#[document 0 0 210.9 297\n#[page 1\n#]page\n#[page 2\n";
    EXPECT_EQ(RXPC_EstimateSpoolBytes(RXPC_MakeJobScript(job, document)), 0);
    job.quality = RXPC_PrintQualityEnumNormal;
    EXPECT_NEAR(RXPC_EstimateSpoolBytes(RXPC_MakeJobScript(job, document)),
                2 * 210 * 297 * 7.874 * 7.874 * 3.15, 1);
}

} // namespace
