// The foundation as a program uses it: the script host is started, native tables are registered,
// script modules come from resources, workers answer on the program's thread, and preferences
// survive a restart.

#include "albumist/foundation/message_requester.h"
#include "albumist/foundation/natives.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/progress.h"
#include "albumist/foundation/script_native.h"
#include "albumist/foundation/thread_handler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <condition_variable>

#include "platform/base/registry.h"
#include "platform/base/test_folder.h"
#include "platform/controls/controls.h"
#include "platform/controls/progress_bar.h"
#include "platform/testing/window_test.h"

namespace {

using testing::ElementsAre;

class Foundation : public platform::WindowTest {
protected:
    Foundation() {
        StartScripting();
        RegisterUtilityNatives();
        RegisterMiscNatives();
    }
    ~Foundation() override {
        StopScripting();
        host.RunUntilIdle();
    }

    void RunText(const char* text) { Scripting().run_text(text, "test"); }
    template <class T = ici::Value>
    T Evaluate(const std::string& expression) {
        Scripting().run_text("static answer = " + expression + ";", "test");
        ici::Value answer;
        Scripting().look_up("answer", answer);
        return script::FromResult<T>(answer, "test");
    }
    // The error text that a script sees.
    std::string ErrorOf(const std::string& statement) {
        Scripting().run_text("static caught = \"\"; try " + statement + "; onerror caught = error;",
                             "test");
        return Evaluate<std::string>("caught");
    }
};

template <class Exception>
std::string MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const Exception& exception) {
        return exception.what();
    }
    return "no such exception";
}

// ---- Scripts

TEST_F(Foundation, CallsGoBothWays) {
    RunText("static area(a) { return a.w * a.h; }"
            "static describe(a, n, name) { return sprintf(\"%s %d %g\", name, n, a.w); }"
            "static give_up() { fail(\"no luck\"); }"
            "static item = [struct w = 2.0, h = 3.5, grow(by) { this.w += by; return this.w; }];");
    const ici::Root item(Scripting(), Evaluate("item"));

    EXPECT_EQ(script::call<double>("area", item), 7);
    EXPECT_EQ(script::method<double>(item, "grow", 1.5), 3.5);
    double area = 0, width = 0;
    std::string text;
    CallScript("grow", "o@f=f", item, &width, 0.5);
    CallScript("area", "f=o", &area, item);
    CallScript("describe", "s=ois", &text, item, 7, "box");
    EXPECT_EQ(area, 14);
    EXPECT_EQ(width, 4);
    EXPECT_EQ(text, "box 7 4");
    CallScriptFunction(Evaluate("area"), "f=o", &area, item);
    EXPECT_EQ(area, 14);

    try {
        script::call("give_up");
        FAIL();
    } catch (const ICI_Exception& exception) {
        EXPECT_THAT(exception.what(), testing::EndsWith("no luck"));
        EXPECT_EQ(exception.function(), "give_up");
    }
    EXPECT_EQ(MessageOf<ICI_Exception>([] { script::call("nowhere"); }), "\"nowhere\" undefined");
    EXPECT_EQ(MessageOf<ICI_Exception>([&] { script::call<int>("area", item); }),
              "incorrect return type");
}

// The longest call of the program makes a structure of 44 keys and values.
TEST_F(Foundation, CallsMayBeLong) {
    ici::Value structure;
    const auto eleven_pairs = [](auto call) {
        call("a", 1, "b", 2, "c", 3, "d", 4, "e", 5, "f", 6, "g", 7, "h", 8, "i", 9, "j", 10, "k",
             11);
    };
    eleven_pairs([&](const auto&... pairs) {
        CallScript("struct",
                   "o=sisisisisisisisisisisisisisisisisisisisisisi"
                   "sisisisisisisisisisisisisisisisisisisisisisi",
                   &structure, pairs..., pairs..., pairs..., pairs...);
    });
    EXPECT_EQ(structure.size(), 11u);
    EXPECT_EQ(ICI_2int(ICI_Fetch(structure, "k"_key)), 11);
}

class Shape : public ICI_Handle {
public:
    explicit Shape(int shape_corners) : corners(shape_corners) { alive++; }
    ~Shape() override { alive--; }
    ici::Value DeepCopy() override { return RC_Make<Shape>(corners + 100)->GetScriptObject(); }
    int corners;
    static inline int alive = 0;
};

int Corners(Shape* shape) {
    return shape->corners;
}
std::string Join(std::string_view text, int number, double real, bool flag, script::Array list) {
    return std::string(text) + std::to_string(number + int(real) + flag + int(list.size()));
}
void Fail(std::string_view how) {
    if (how == "app")
        ThrowAppError("%d of %s", 3, "them");
    if (how == "memory")
        throw std::bad_alloc();
    if (how == "long")
        throw AB_Exception(std::string(254, 'x') + "ä");
    script::call("fail_in_script");
}

TEST_F(Foundation, NativesCheckTheirArgumentsAndReportTheirExceptions) {
    static constexpr ici::Native table[] = {
        script::Native<Corners>("corners"), script::Native<Join>("join_all"),
        script::Native<Fail>("fail_with"), script::ThrowingNative<Fail>("throw_with")};
    RegisterNatives(table);
    EXPECT_EQ(Evaluate<std::string>("join_all(\"n\", 1, 2.0, \"yes\", [array 1, 2])"), "n6");
    EXPECT_NE(ErrorOf("join_all(1, 1, 2.0, 1, [array])"), "");
    EXPECT_NE(ErrorOf("corners([struct])"), "");

    RunText("static fail_in_script() { fail(\"deep down\"); }");
    EXPECT_EQ(ErrorOf("fail_with(\"app\")"), "3 of them");
    EXPECT_EQ(ErrorOf("fail_with(\"memory\")"), "There is not enough memory for this.");
    EXPECT_EQ(ErrorOf("fail_with(\"long\")"), std::string(254, 'x'));
    EXPECT_THAT(ErrorOf("fail_with(\"script\")"), testing::EndsWith("deep down"));
    // No script catches this one.
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ErrorOf("throw_with(\"app\")"); }), "3 of them");
}

TEST_F(Foundation, ScriptsHoldObjects) {
    static constexpr ici::Native table[] = {script::Native<Corners>("corners")};
    RegisterNatives(table);
    {
        const RC_Ptr<Shape> shape = RC_Make<Shape>(5);
        Scripting().define(Scripting().globals(), "shape", shape->GetScriptObject());
        EXPECT_TRUE(ici::same(shape->GetScriptObject(), Evaluate("shape")));
        EXPECT_EQ(ICI_GetHandle<Shape>(Evaluate("shape")), shape.get());
    }
    EXPECT_EQ(Evaluate<int>("corners(shape)"), 5);
    EXPECT_EQ(Evaluate<int>("corners(HandleDeepCopy(shape))"), 105);
    EXPECT_EQ(Evaluate<std::string>("typeof(shape)"), "c_handle");
    StopScripting();
    EXPECT_EQ(Shape::alive, 0);
    StartScripting();
}

TEST_F(Foundation, ValuesKeepTheirKinds) {
    const ici::Value page = Evaluate("[struct width = 210.0, name = \"one\", number = 3]");
    EXPECT_EQ(ICI_2float(ICI_Fetch(page, "width"_key)), 210);
    EXPECT_EQ(ICI_2string(ICI_Fetch(page, "name"_key)), "one");
    EXPECT_TRUE(ICI_Fetch(page, "nothing"_key).is_null());
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ICI_2float(ICI_Fetch(page, "number"_key)); }),
              "ICI_2float: object is not a float");
    EXPECT_EQ(MessageOf<AB_Exception>([&] { ICI_2int(ICI_Fetch(page, "width"_key)); }),
              "ICI_2int: object is not an int");
    EXPECT_NE(MessageOf<ICI_Exception>([] { ICI_Fetch(5, "width"_key); }), "no such exception");
    ICI_Assign(page, "width"_key, 100.0);
    EXPECT_EQ(ICI_2float(ICI_Fetch(page, "width"_key)), 100);
    EXPECT_TRUE(ICI_IsTrue(0.0));
    EXPECT_FALSE(ICI_IsTrue(0));
}

std::unique_ptr<platform::Resources> module;
ici::Value OpenFromModule(std::string_view name, std::string_view type) {
    return OpenScriptResource(name, type, module.get());
}
int Twice(int number) {
    return number * 2;
}

TEST_F(Foundation, ScriptsComeFromResources) {
    platform::ResourceWriter writer;
    writer.Add("ICI", "ici/init.ici",
               "static load_module(n) { parse(app_resource_open(n, \"ICI\"), scope()); }"
               "load_module(\"ici/more.ici\");");
    writer.Add("ICI", "ici/more.ici", "static more = twice(21);");
    writer.Add(platform::resource_type::data, 7, "seven");
    std::error_code error;
    module = platform::Resources::FromMemory(writer.Contents(), error);
    ASSERT_TRUE(module);

    static constexpr ici::Native table[] = {script::Native<OpenFromModule>("app_resource_open"),
                                            script::Native<Twice>("twice")};
    RegisterNatives(table);
    RunScriptResource("ici/init.ici", module.get());
    EXPECT_EQ(Evaluate<int>("more"), 42);
    EXPECT_EQ(ErrorOf("app_resource_open(\"x\", \"ICI\")"), "Not an application resource\n");
    EXPECT_EQ(ErrorOf("app_resource_open(\"x\", \"GIF\")"), "Can't find resource X (type GIF)");
    EXPECT_EQ(UT_LoadResource(7, 10, module.get()).size(), 5u);
    EXPECT_EQ(MessageOf<AB_Exception>([] { UT_LoadResource(8, 10, module.get()); }),
              "Can't find resource 8 (type 10)");
    EXPECT_EQ(Evaluate<std::string>("APP_dir").back(), '\\');
}

TEST_F(Foundation, OwnNatives) {
    EXPECT_EQ(Evaluate<int>("factorise(12, 18)"), 6);
    EXPECT_EQ(Evaluate<int>("factorise(0, 18)"), 1);
    EXPECT_EQ(Evaluate<std::string>("substitute_params(\"%2 of %1\", \"all\", 3)"), "3 of all");
    EXPECT_EQ(ErrorOf("substitute_params(5)"), "ICI_2string: object is not a string");
    EXPECT_EQ(ErrorOf("substitute_params(\"%1\", 1.5)"),
              "substitute_params(): Unsupported ICI type");
    EXPECT_EQ(Evaluate<int>("GetACP()"), 65001);
    EXPECT_EQ(Evaluate<std::string>("LoadString(5)"), "");
    EXPECT_EQ(Evaluate<std::string>("get_default_text_font().face"), "Arial");
    const std::string matrix = "[struct a = 0.0, b = 40.0, c = -30.0, d = 0.0, tx = 1.0, ty = 2.0]";
    EXPECT_EQ(Evaluate<double>("decompose_tm(" + matrix + ").s_y"), 30);
    EXPECT_EQ(Evaluate<double>("usqmx_width_and_height(" + matrix + ")[0]"), 40);
    RunText("rw_string_reset(); rw_string_add(\"ab\"); rw_string_add(\"c\");");
    EXPECT_EQ(Evaluate<std::string>("rw_string_get()"), "abc");
}

// ---- Workers

using Log = std::vector<std::string>;

// Writes its name, here and then on the requester's thread.
class Reply : public AS_Message {
public:
    Reply(Log& log, std::string name) : AS_Message(0), log_(log), name_(std::move(name)) {}
    void Process(AS_Handler&) override {
        if (name_ == "bad")
            ThrowAppError("bad reply");
        log_.push_back(name_);
    }

private:
    Log& log_;
    std::string name_;
};

class Request : public AS_Message {
public:
    using Work = std::function<void(AS_ThreadHandler&)>;
    Request(int priority, const AS_Address& requester, Log& log, std::string name, Work work = {})
        : AS_Message(priority, requester), log_(log), name_(std::move(name)),
          work_(std::move(work)) {}
    void Process(AS_Handler& handler) override {
        if (work_)
            work_(static_cast<AS_ThreadHandler&>(handler));
        requester().Post(std::make_unique<Reply>(log_, name_));
    }

private:
    Log& log_;
    std::string name_;
    Work work_;
};

class Workers : public Foundation {
protected:
    std::unique_ptr<Request> Make(int priority, std::string name, Request::Work work = {}) {
        return std::make_unique<Request>(priority, requester->address(), log, std::move(name),
                                         std::move(work));
    }
    // Keeps the worker busy until the gate opens.
    void Occupy(int priority = 2) {
        std::promise<void> busy;
        worker.Post(Make(priority, "first", [&](AS_ThreadHandler&) {
            busy.set_value();
            gate.get_future().wait();
        }));
        busy.get_future().wait();
    }
    // Lets the worker finish all it has.
    void Finish() {
        auto last = Make(-1, "last");
        std::future<bool> done = last->Completion();
        worker.Post(std::move(last));
        EXPECT_TRUE(done.get());
        host.RunUntilIdle();
    }

    Log log;
    std::promise<void> gate;
    std::unique_ptr<AS_MessageRequester> requester = std::make_unique<AS_MessageRequester>();
    AS_ThreadHandler worker;
};

TEST_F(Workers, WorkByPriorityAndAnswerOnTheProgramsThread) {
    worker.Start(AS_ThreadPriority::below_normal);
    Occupy();
    worker.Post(Make(1, "1"));
    worker.Post(Make(3, "3a"));
    worker.Post(Make(3, "3b"));
    worker.Post(Make(2, "2"));
    worker.Post(Make(2, "withdrawn"));
    const AS_Message* withdrawn = nullptr;
    EXPECT_FALSE(worker.CancelIf([&](const AS_Message& message) {
        withdrawn = message.priority() == 2 ? &message : withdrawn;
        return false;
    }));
    EXPECT_TRUE(worker.Cancel(withdrawn));
    EXPECT_FALSE(worker.Cancel(withdrawn));
    gate.set_value();
    Finish();
    EXPECT_THAT(log, ElementsAre("first", "3a", "3b", "2", "1", "last"));
}

TEST_F(Workers, LongWorkHearsThatItIsNotWanted) {
    worker.Start();
    std::promise<void> begun;
    bool cancelled = false;
    worker.Post(Make(1, "long", [&](AS_ThreadHandler& handler) {
        begun.set_value();
        while (!handler.IsCurrentInterrupted())
            std::this_thread::yield();
        while (!(cancelled = handler.IsCurrentCancelled()))
            std::this_thread::yield();
    }));
    begun.get_future().wait();
    worker.Post(Make(2, "urgent"));
    EXPECT_TRUE(worker.CancelIf([](const AS_Message& message) { return message.priority() == 1; }));
    Finish();
    EXPECT_TRUE(cancelled);
    EXPECT_THAT(log, ElementsAre("long", "urgent", "last"));
}

TEST_F(Workers, WhatIsDroppedTellsWhoeverWaits) {
    std::future<bool> queued, late;
    {
        AS_ThreadHandler idle; // Never started.
        auto message = Make(1, "queued");
        queued = message->Completion();
        idle.Post(std::move(message));
    }
    EXPECT_FALSE(queued.get());

    // Nothing reaches a requester that has died, neither from its queue nor from a worker.
    worker.Start();
    Occupy();
    requester->Post(std::make_unique<Reply>(log, "waiting"));
    const AS_Address address = requester->address();
    requester.reset();
    gate.set_value();
    auto reply = std::make_unique<Reply>(log, "late");
    late = reply->Completion();
    address.Post(std::move(reply));
    EXPECT_FALSE(late.get());
    worker.Stop();
    host.RunUntilIdle();
    EXPECT_THAT(log, ElementsAre());
}

TEST_F(Workers, FailuresReachTheProgram) {
    host.message_box_answers = {platform::IDOK, platform::IDOK};
    worker.Start();
    worker.Post(Make(1, "lost", [](AS_ThreadHandler&) { ThrowAppError("bad work"); }));
    worker.Post(Make(1, "bad"));
    Finish();
    ASSERT_EQ(host.message_boxes.size(), 2u);
    EXPECT_EQ(host.message_boxes[0].text, "bad work");
    EXPECT_EQ(host.message_boxes[1].text, "bad reply");
    EXPECT_THAT(log, ElementsAre("last"));
}

TEST_F(Workers, ObjectsOfScriptsAreDeletedAtHome) {
    static std::thread::id deleted_on;
    struct Tracked : Shape {
        using Shape::Shape;
        ~Tracked() override { deleted_on = std::this_thread::get_id(); }
    };
    worker.Start();
    Occupy();
    worker.Post(Make(1, "held", [held = RC_Ptr<Tracked>(new Tracked(3))](AS_ThreadHandler&) {}));
    gate.set_value();
    Finish();
    EXPECT_EQ(deleted_on, std::this_thread::get_id());
}

TEST_F(Workers, ProgressShowsInWindows) {
    platform::RegisterControls();
    const auto make = [](const char* window_class) {
        return platform::CreateWindow(
            {.class_name = window_class, .style = platform::WS_POPUP, .width = 100, .height = 20});
    };
    const platform::WindowHandle bar = make("msctls_progress32"), text = make("Static");
    const RC_Ptr<UT_ProgressClient> progress = RC_Make<UT_ProgressClient>();
    progress->AttachBar(bar);
    progress->AttachText(text);
    worker.Start();
    worker.Post(Make(1, "report", [&](AS_ThreadHandler&) {
        progress->Report(40, "Rendering", "");
        progress->Report(70, "Rendering", "Page 2");
    }));
    Finish();
    EXPECT_EQ(platform::SendMessage(bar, platform::PBM_GETPOS), 70);
    EXPECT_EQ(platform::GetWindowText(text), "Page 2");
    progress->AttachBar(0);
    progress->AttachText(0);
    platform::DestroyWindow(bar);
    platform::DestroyWindow(text);

    {
        const WaitCursor outer, inner;
        EXPECT_EQ(host.cursor(), platform::CursorShape::wait);
    }
    EXPECT_EQ(host.cursor(), platform::CursorShape::arrow);
}

class PickyWorker : public AS_ThreadHandler {
public:
    ~PickyWorker() override { Stop(); }

protected:
    void OnStart() override { ThrowAppError("not today"); }
};

TEST_F(Workers, AFailedStartLeavesNoThread) {
    PickyWorker picky;
    EXPECT_EQ(MessageOf<AB_Exception>([&] { picky.Start(); }), "not today");
    EXPECT_EQ(MessageOf<AB_Exception>([&] { picky.Start(); }), "not today");
}

// ---- Preferences

class Preferences : public Foundation {
protected:
    Preferences() {
        setenv("XDG_CONFIG_HOME", folder.system().c_str(), 1);
        platform::UserRegistry().RemoveTree(key, ignored);
    }
    ~Preferences() override { platform::UserRegistry().RemoveTree(key, ignored); }

    const std::string key = "HKEY_CURRENT_USER\\Software\\Albumist tests\\1.0\\album_gui";
    platform::TestFolder folder;
    std::error_code ignored;
};

TEST_F(Preferences, SurviveARestart) {
    {
        APP_Prefs preferences(key);
        preferences.Load();
        int columns = 4;
        EXPECT_FALSE(preferences.GetInt("num_columns", columns));
        EXPECT_EQ(preferences.GetCameraRotationDirection(), 1);
        EXPECT_EQ(preferences.GetEdgeToEdgeOverprint(), 3);
        EXPECT_EQ(preferences.GetFetchViewStyle(), 33026);
        preferences.SetInt("num_columns", -2147483647);
        preferences.SetString("export_dir", "C:\\a \"b\"\n\x01ä");
        preferences.SetUseExifPrintOnly(true);
        const ici::Value window =
            Evaluate("[struct sizes = [array 1.0, 2.5e-7, 1e300, -3.0, NULL], "
                     "call = sprintf, names = [set \"a\", 2]]");
        Scripting().assign(preferences.GetStructure(), "album settings", window);
        preferences.Save();
    }
    StopScripting();
    StartScripting();
    APP_Prefs preferences(key);
    preferences.Load();
    int columns = 0;
    std::string path;
    EXPECT_TRUE(preferences.GetInt("num_columns", columns));
    EXPECT_TRUE(preferences.GetString("export_dir", path));
    EXPECT_EQ(columns, -2147483647);
    EXPECT_EQ(path, "C:\\a \"b\"\n\x01ä");
    EXPECT_TRUE(preferences.GetUseExifPrintOnly());
    Scripting().define(Scripting().globals(), "saved",
                       Scripting().fetch(preferences.GetStructure(), "album settings"));
    EXPECT_EQ(Evaluate<int>("eq(ICI_deep_atom(saved), ICI_deep_atom([struct sizes = "
                            "[array 1.0, 2.5e-7, 1e300, -3.0, NULL], names = [set \"a\", 2]]))"),
              1);
}

TEST_F(Preferences, DamagedOnesAreSetAside) {
    const std::string text = "[struct num_columns = 3, remove(\"C:\\\\x\")";
    platform::UserRegistry().Write(key, "preferences", text, ignored);
    APP_Prefs preferences(key);
    preferences.Load();
    EXPECT_EQ(preferences.GetFetchNumPhotos(9), 9);
    preferences.SetInt("num_columns", 2);
    preferences.Save();
    EXPECT_EQ(platform::ReadRegistryText(key, "damaged preferences"), text);
}

TEST_F(Preferences, WindowsComeBackOnlyWhereTheyCanBeSeen) {
    APP_Prefs preferences(key);
    const auto make = [](int x) {
        return platform::CreateWindow({.class_name = "AS_MessageRequester",
                                       .style = platform::WS_POPUP,
                                       .x = x,
                                       .y = 50,
                                       .width = 300,
                                       .height = 200});
    };
    const AS_MessageRequester registers_the_class;
    const platform::WindowHandle seen = make(100), lost = make(1275);
    preferences.SaveWindowPlacement("seen", seen);
    preferences.SaveWindowPlacement("lost", lost);
    platform::WindowCreation creation;
    EXPECT_FALSE(preferences.RestoreWindowPlacement("unknown", creation));
    EXPECT_FALSE(preferences.RestoreWindowPlacement("lost", creation));
    EXPECT_EQ(creation.width, 0);
    EXPECT_TRUE(preferences.RestoreWindowPlacement("seen", creation));
    EXPECT_EQ(creation.x, 100);
    EXPECT_EQ(creation.height, 200);
    platform::DestroyWindow(seen);
    platform::DestroyWindow(lost);
}

} // namespace
