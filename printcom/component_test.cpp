#include "printcom/component.h"

#include <filesystem>

#include "platform/base/module.h"
#include "platform/base/registry.h"
#include "platform/dialogs/dialog.h"
#include "platform/objects/module_server.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/window_test.h"
#include "printcom/client/create_component.h"
#include "printcom/driver_support.h"
#include "printcom/printer_settings.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr auto normal_ink = RXPC_ColourModeEnumNormalInk;
constexpr auto normal_quality = RXPC_PrintQualityEnumNormal;

std::string Contents(const std::string& path) {
    std::error_code error;
    return ReadFile(path, error).value_or("");
}

// Keeps what it is given and renders nothing.
struct StandInServer : Implements<RXPS_IPrintServer> {
    float GetVersion() override { return own_version; }
    int32_t RenderFile(const std::string& name, const std::string& path, bool, int32_t,
                       const ObjectRef& callback, int16_t) override {
        names.push_back(name);
        scripts.push_back(Contents(path));
        std::filesystem::remove(SystemPath(path));
        sink = Dispatch<RXPC_IJobPrintCallback>(callback);
        tasks++;
        return next_number++;
    }
    int16_t GetNumTasksOfClient(int32_t) override { return tasks; }
    int32_t CancelTasksOfClient(int32_t) override { return std::exchange(tasks, 0); }

    float own_version = version;
    int16_t tasks = 0;
    int32_t next_number = 1;
    std::vector<std::string> names, scripts;
    std::shared_ptr<RXPC_IJobPrintCallback> sink;
};

class Component : public WindowTest {
protected:
    Component() { WriteScript("#[document 0 0 210 297\n#[page 1\n#]page\n#]document\n"); }

    void WriteScript(const std::string& text) {
        std::error_code error;
        WriteFile(script, text, error);
    }

    static void Set(const std::string& subkey, const char* name, const std::string& value) {
        std::error_code error;
        UserRegistry().Write(std::string(RXPC_PrinterSettings::key) + "\\" + subkey, name, value,
                             error);
    }

    TestPrinters printers;
    const std::string script = folders.home() + "script";
    PRINTDLG dialog = {DocumentProperties(*OpenPrinter("Lab 10")),
                       DEVNAMES{"Lab 10", "Lab 10", ""}};
    const std::shared_ptr<StandInServer> server = std::make_shared<StandInServer>();
    int connections = 0;
    const ClassRegistration registration{RXPS_IPrintServer::class_id, [this] {
                                             connections++;
                                             return server;
                                         }};
    std::shared_ptr<RXPC_PrintComponent> component = std::make_shared<RXPC_PrintComponent>();
    int32_t id = -1;
};

TEST_F(Component, TheModuleWorksWithAndWithoutRegistration) {
    std::error_code error;
    const auto module = Module::Load("RxPrintCom.dll", error);
    const auto call = [&](const char* name) {
        return reinterpret_cast<HRESULT (*)()>(module->Symbol(name))();
    };
    ObjectRef object;
    ASSERT_EQ(CreatePrintComponent(object), S_OK);
    EXPECT_EQ(call("DllCanUnloadNow"), S_FALSE);

    ObjectCall set_up = {.interface = RXPC_IPrintRXScript::id,
                         .number = 20,
                         .arguments = {std::string("By number"), 1, Address{&dialog}, 0, 300.0}};
    object->Invoke(set_up);
    EXPECT_EQ(QueryInterface<RXPC_IPrintRXScript>(object)->RunJob(script, id), S_OK);
    EXPECT_THAT(server->scripts, ElementsAre(HasSubstr("\"render_resolution_y\", 11.811);")));
    EXPECT_EQ(QueryInterface<RXPC_IPrintRXScript>(object)->AdoptTempFile(script), E_NOTIMPL);
    object = nullptr;
    EXPECT_EQ(server->tasks, 0); // The last release has cancelled the job.
    EXPECT_EQ(call("DllCanUnloadNow"), S_OK);

    const char* prog_id = "RXPC_PrintComponent.RXPC_PrintComponent";
    ASSERT_EQ(call("DllRegisterServer"), S_OK);
    EXPECT_EQ(CreateObject(prog_id, object), S_OK);
    ASSERT_EQ(call("DllUnregisterServer"), S_OK);
    EXPECT_EQ(CreateObject(prog_id, object), REGDB_E_CLASSNOTREG);
    EXPECT_THAT(UserRegistry().SubKeys("HKEY_CLASSES_ROOT"), ElementsAre("TypeLib"));
}

TEST_F(Component, AJobWithoutDestinationOrDocumentDoesNotGoOut) {
    server->own_version = 2.5;
    EXPECT_EQ(component->CanPrintToPrinter(&dialog), 0);
    EXPECT_EQ(component->CreatePrintJob2("A", 1, &dialog, normal_ink, normal_quality), S_OK);
    EXPECT_EQ(component->RunJob(script, id), S_FALSE);
    EXPECT_EQ(id, 0);
    EXPECT_EQ(connections, 2);

    server->own_version = 2;
    PRINTDLG nameless = {dialog.hDevMode, std::nullopt};
    EXPECT_EQ(component->GetPrintDestinationType(&nameless), InvalidPrintDestination);
    EXPECT_EQ(component->GetPrintDestinationType(&dialog), PrintToRXRenderer);
    WriteScript("#[page 1\n");
    EXPECT_EQ(component->CreateAndRunPrintJob(script, "A", &dialog, normal_ink, normal_quality, id),
              S_FALSE);
    EXPECT_THAT(server->names, IsEmpty());
}

TEST_F(Component, AnotherPrintersModeGoesThroughTheDriver) {
    dialog.hDevNames->device = "Photo";
    component->GetPrintDestinationType(&dialog);
    EXPECT_EQ(dialog.hDevMode, DocumentProperties(*OpenPrinter("Photo")));
}

TEST_F(Component, ThePrintersSettingDecidesWhetherPagesGoOutOneByOne) {
    const auto run = [&](std::vector<int32_t> pages) {
        server->names.clear();
        component->SetDevParamLong("stale", 1);
        component->CreatePrintJob2("Trip", 3, &dialog, normal_ink, normal_quality);
        for (const int32_t page : pages)
            component->AddOnlyRenderPage(page);
        EXPECT_EQ(component->RunJob(script, id), S_OK);
        EXPECT_EQ(id, server->tasks);
        return server->names;
    };
    EXPECT_THAT(run({}), ElementsAre("Trip"));
    EXPECT_THAT(server->scripts.back(), Not(HasSubstr("stale")));
    Set("All", "Print One Page Per Job", "true");
    EXPECT_THAT(run({}), ElementsAre("Trip - 1", "Trip - 2", "Trip - 3"));
    EXPECT_THAT(run({2, 4}), ElementsAre("Trip - 2", "Trip - 4"));
    EXPECT_THAT(server->scripts.back(), HasSubstr("only_render([set \"4\"]);"));
    Set("Lab 10", "Print One Page Per Job", "no");
    EXPECT_THAT(run({2, 4}), ElementsAre("Trip"));
}

TEST_F(Component, AJobThatMayNotFitTheDiskIsAskedAbout) {
    WriteScript("#[document 0 0 1e8 1e8\n#[page\n");
    host.message_box_answers = {IDNO, IDYES};
    for (const HRESULT status : {S_FALSE, S_OK})
        EXPECT_EQ(
            component->CreateAndRunPrintJob(script, "A", &dialog, normal_ink, normal_quality, id),
            status);
    EXPECT_THAT(host.message_boxes.at(0).text, HasSubstr("is nearly full. There may not"));
    EXPECT_EQ(server->tasks, 1);

    dialog.hDevNames->output = file_port;
    EXPECT_EQ(component->CreateAndRunPrintJob(script, "A", &dialog, normal_ink, normal_quality, id),
              S_OK);
    EXPECT_EQ(host.message_boxes.size(), 2u);
}

TEST_F(Component, AJobThatFollowsAStoppedOneIsSeenWhenThatEnds) {
    component->CreatePrintJob("A", &dialog, normal_ink, normal_quality);
    component->RunJob(script, id);
    component->CancelMyJobs();
    EXPECT_FALSE(component->HasMyJobs());
    const int32_t stopped = std::exchange(id, 0);
    component->RunJob(script, id);
    server->sink->PrintJobComplete(stopped, "A", 10, "");
    EXPECT_TRUE(component->HasMyJobs());
}

TEST_F(Component, TheServerIsLetGoAfterTheLastJobAndFoundAgainForTheNext) {
    component->CreatePrintJob("A", &dialog, normal_ink, normal_quality);
    component->RunJob(script, id);
    component->RunJob(script, id);
    EXPECT_EQ(component->Advise(nullptr), 1);
    EXPECT_EQ(server->sink->PrintJobProgress(1, "A", 5), -1);
    for (const int32_t job : {1, 2}) {
        EXPECT_TRUE(component->HasMyJobs());
        server->tasks--;
        server->sink->PrintJobComplete(job, "A", 100, "");
    }
    EXPECT_FALSE(component->HasMyJobs());
    EXPECT_EQ(connections, 1);
    EXPECT_EQ(component->RunJob(script, id), S_OK);
    EXPECT_EQ(connections, 2);
}

TEST_F(Component, OtherInksNeedACalibrationWhichADriversSupportObjectHearsOf) {
    struct Support : Implements<RXPC_IDriverSupport> {
        void SetDriverFile(const std::string& path) override { file = path; }
        void SetDevice(const std::string&) override {}
        void SetPort(const std::string&) override {}
        bool LoadDriver() override { return file == "Lab 10.dll"; }
        void SetMode(const Bytes& bytes) override { mode = bytes; }
        bool Adjust() override {
            mode.at(offsetof(DEVMODE, dmColor)) = 0xAB;
            return true;
        }
        Bytes Mode() override { return mode; }
        std::string file;
        Bytes mode;
    };
    const auto job_script = [&](RXPC_ColourModeEnum colour) {
        component->CreateRXPrintFile(script, script + ".rx", "A", &dialog, colour, normal_quality);
        return Contents(script + ".rx");
    };
    printers.Amend("Lab 10", "driver = Halvex 1");
    Set("Rendrix Colour Calibration Files", "Halvex 1 : Colour", script);
    Set("Rendrix Colour Calibration Files", "Halvex 1 : Photo Colour", "C:\\missing");
    Set("Rendrix Colour Calibration Files", "Halvex 1 : Fluorescent", script);
    EXPECT_FALSE(component->IsValidColourMode(&dialog, RXPC_ColourModeEnumPhotoInk));
    EXPECT_TRUE(component->IsValidColourMode(&dialog, RXPC_ColourModeEnumFluoroInk));
    EXPECT_THAT(job_script(RXPC_ColourModeEnumPhotoInk), Not(HasSubstr("output_color_map")));
    EXPECT_THAT(job_script(normal_ink),
                testing::AllOf(HasSubstr("output_color_map"), Not(HasSubstr(" AB "))));

    const ClassRegistration support(RXPC_IDriverSupport::id,
                                    [] { return std::make_shared<Support>(); });
    EXPECT_THAT(job_script(normal_ink), HasSubstr(" AB "));
    EXPECT_THAT(job_script(RXPC_ColourModeEnumFluoroInk), Not(HasSubstr(" AB ")));
}

TEST_F(Component, APrintProcessorGetsTheScriptAsARawJob) {
    struct Table : RXPC_ProcessorTable {
        std::vector<std::string> EnumPrintProcessors() override { return {added}; }
        std::string GetPrintProcessorDirectory() override { return "C:\\processors"; }
        bool AddPrintProcessor(const std::string& path, std::string_view name) override {
            added = UpperCase(name);
            return path == "C:\\processors\\RXDPPNT.DLL";
        }
        bool SetJob(SpoolJob&, std::string_view type, std::string_view processor) override {
            return willing && type == "RENDRIXM" && processor == "rxdppnt";
        }
        std::string added;
        bool willing = false;
    } table;
    Set("All", "Use RxdPrint Processor", "true");
    EXPECT_EQ(component->GetPrintDestinationType(&dialog),
              PrintToRXRenderer); // There is none here.

    RXPC_PrintProcessor processor(table);
    RXPC_JobEngine engine(processor);
    WriteScript("#[document\r\n" + std::string(25000, 'x') +
                "\r\n\x1A"
                "beyond the end");
    ASSERT_TRUE(engine.SetUpJob("Raw", 1, &dialog, normal_ink, normal_quality));
    EXPECT_FALSE(engine.RunJob(script));
    table.willing = true;
    EXPECT_EQ(engine.RunJob(script), 0);
    ASSERT_EQ(printers.Printed().size(), 1u);
    const std::string spooled = Contents(printers.Printed()[0]);
    EXPECT_THAT(spooled, HasSubstr("set_dev_param(\"print_direct\", 1);"));
    EXPECT_TRUE(spooled.ends_with("#[document\n" + std::string(25000, 'x') + "\n"));
}

} // namespace
