#include "albumist/export/orchestrator.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/special_folder.h"

using ExportTest = ProgramTest;

TEST_F(ExportTest, EachKindReplacesTheOneBeforeAndSparesOtherFiles) {
    Start();
    AddPhotos(8);
    EW_Orchestrator job(document());
    job.folder = platform::GetHomeFolder() + "\\trip";
    EXPECT_EQ(job.ValidateFolder(job.folder), job.usable);
    EXPECT_EQ(job.ValidateFolder("C:\\a#b"), job.bad_name);
    std::error_code error;
    ASSERT_TRUE(platform::CreateDirectory(job.folder, error));
    ASSERT_TRUE(platform::WriteFile(job.folder + "\\domain.html", "mine", error));
    const auto count = [&](const char* folder, const char* pattern) {
        return static_cast<int>(platform::ListFolder(job.folder + folder, pattern, error).size());
    };
    const int pages = document().GetNumPrintablePages();
    for (const size_t kind : {0u, 1u, 2u}) {
        job.exporter_index = kind;
        ASSERT_TRUE(job.StartExport());
        while (job.IsStarted())
            host.RunUntilIdle();
        EXPECT_EQ(count("\\photos", "*.jpg"), kind == 0 ? 8 : 0);
        EXPECT_EQ(count("", "page_*.html"), kind == 2 ? 0 : pages);
        EXPECT_EQ(count(kind == 2 ? "" : "\\pages", "*_export.jpg"), pages);
        EXPECT_EQ(count("", "domain.html"), 1);
    }
}

TEST_F(ExportTest, ACancelledExportLeavesNothingAndOpensNothing) {
    Start();
    AddPhotos(2);
    EW_Orchestrator job(document());
    job.folder = platform::GetHomeFolder() + "\\trip";
    ASSERT_TRUE(job.StartExport());
    job.Cancel();
    while (job.IsStarted())
        host.RunUntilIdle();
    EXPECT_FALSE(platform::PathFileExists(job.folder));
    EXPECT_TRUE(host.opened.empty());
}
