// Objects in this process, in a module and in other processes. This program is its own server: a
// class that is registered for it starts it once more with "-Embedding".
#include <csignal>
#include <filesystem>
#include <gtest/gtest.h>
#include <sstream>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/base/test_folder.h"
#include "platform/objects/class_table.h"
#include "platform/objects/connection.h"
#include "platform/objects/create.h"
#include "platform/objects/events.h"
#include "platform/objects/interfaces_test.h"
#include "platform/windows/message_queue.h"

namespace platform {
namespace {

std::string TestModule() {
    return PathCombine(PathRemoveFileSpec(GetModuleFileName()), "objects_test_module.dll");
}

class TestSampler : public Implements<Sampler> {
public:
    int32_t Add(int32_t number) override { return sum_ += number; }
    int32_t AddThrough(const std::shared_ptr<Counter>& other, int32_t number) override {
        return other->Add(number);
    }
    std::string Describe(bool a, int16_t b, int32_t c, float d, double e, Date f,
                         const std::string& g, Colour16 h) override {
        std::ostringstream text;
        text << a << ' ' << b << ' ' << c << ' ' << d << ' ' << e << ' ' << f.days << ' ' << g
             << ' ' << static_cast<int>(h);
        return text.str();
    }
    HRESULT Divide(int32_t a, int32_t b, int32_t& quotient, int32_t& rest) override {
        if (b == 0)
            return E_INVALIDARG;
        quotient = a / b;
        rest = a % b;
        return rest == 0 ? S_OK : S_FALSE;
    }
    Answer<int16_t> IsEven(int32_t number) override {
        return {number % 2 == 0 ? S_OK : S_FALSE, static_cast<int16_t>(number % 2 == 0)};
    }
    void Fail(const std::string& text) override { throw std::runtime_error(text); }
    std::string name() override { return name_; }
    void set_name(const std::string& name) override { name_ = name; }
    Bytes Reverse(const Bytes& bytes) override { return {bytes.rbegin(), bytes.rend()}; }
    ObjectRef Echo(const ObjectRef& object) override { return object; }
    void Die() override { raise(SIGKILL); }
    int32_t LengthAt(const char* text) override { return static_cast<int32_t>(strlen(text)); }

private:
    int32_t sum_ = 0;
    std::string name_;
};

template <class I>
std::shared_ptr<I> Create(TestClassKind kind) {
    ObjectRef object;
    EXPECT_EQ(CreateObject(TestClass(kind), object), S_OK);
    return QueryInterface<I>(object);
}

ClassEntry Entry(TestClassKind kind) {
    const std::string number = std::to_string(static_cast<int>(kind));
    return {TestClass(kind), "Test class", "Test.Class" + number};
}

// Everything that a typed call can carry, directly, by number and from another process.
void UseSampler(const std::shared_ptr<Sampler>& sampler, bool same_process) {
    ASSERT_TRUE(sampler);
    EXPECT_EQ(sampler->Describe(true, -7, 70000, 1.5f, -0.25, Date{38091.5}, "\xC3\xA9\n",
                                Colour16::blue),
              "1 -7 70000 1.5 -0.25 38091.5 \xC3\xA9\n 2");
    int32_t quotient = 0, rest = 0;
    EXPECT_EQ(sampler->Divide(17, 5, quotient, rest), S_FALSE);
    EXPECT_EQ(quotient, 3);
    EXPECT_EQ(rest, 2);
    EXPECT_EQ(sampler->Divide(1, 0, quotient, rest), E_INVALIDARG);
    EXPECT_EQ(sampler->IsEven(3).status, S_FALSE);
    EXPECT_EQ(sampler->IsEven(4).value, 1);
    sampler->set_name("lamp");
    EXPECT_EQ(sampler->name(), "lamp");
    EXPECT_EQ(sampler->Reverse({1, 2, 3}), (Bytes{3, 2, 1}));
    EXPECT_EQ(sampler->Reverse(Bytes(3000000, 7)).size(), 3000000u);
    const int32_t sum = sampler->Add(5);
    EXPECT_EQ(sampler->Add(1), sum + 1);
    try {
        sampler->Fail("Could not create album");
        ADD_FAILURE();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "Could not create album");
    }
    try {
        sampler->NotDone();
        ADD_FAILURE();
    } catch (const ObjectError& error) {
        EXPECT_EQ(error.status(), E_NOTIMPL);
    }
    if (same_process)
        EXPECT_EQ(sampler->LengthAt("four"), 4);
    else
        EXPECT_THROW(sampler->LengthAt("four"), ObjectError);

    // References keep their identity on the way there and back.
    const ObjectRef mine = std::make_shared<TestSampler>();
    EXPECT_EQ(sampler->Echo(mine)->Self(), mine);
    EXPECT_EQ(sampler->Echo(sampler)->Self(), sampler->Self());
    EXPECT_EQ(sampler->Echo(nullptr), nullptr);
}

TEST(Interface, ServesDirectCallsAndCallsByNumber) {
    const auto object = std::make_shared<TestSampler>();
    UseSampler(object, true);
    UseSampler(std::make_shared<Caller<Sampler>>(object, Sampler::id), true);

    struct Case {
        ObjectCall call;
        HRESULT status;
        std::vector<Value> answers;
    };
    const Case cases[] = {
        {{.number = 1, .arguments = {int16_t(2)}},
         S_OK,
         {int32_t(14)}}, // A fitting number will do.
        {{.interface = Counter::id, .number = 1, .arguments = {true}}, S_OK, {int32_t(15)}},
        {{.number = 1, .arguments = {1e10}}, DISP_E_OVERFLOW, {}},
        {{.number = 1, .arguments = {std::string("2")}}, DISP_E_TYPEMISMATCH, {}},
        {{.number = 1}, DISP_E_BADPARAMCOUNT, {}},
        {{.number = 0}, DISP_E_MEMBERNOTFOUND, {}},
        {{.number = 99}, DISP_E_MEMBERNOTFOUND, {}},
        {{.interface = EventSource::id, .number = 1}, E_NOINTERFACE, {}},
        {{.number = 7, .kind = CallKind::set, .arguments = {std::string("x")}}, S_OK, {}},
        {{.number = 7, .kind = CallKind::get}, S_OK, {std::string("x")}},
        {{.number = 4, .arguments = {int32_t(9), int32_t(3)}}, S_OK, {int32_t(3), int32_t(0)}},
    };
    for (const Case& test : cases) {
        ObjectCall call = test.call;
        object->Invoke(call);
        EXPECT_EQ(call.status, test.status) << call.number;
        EXPECT_EQ(call.answers, test.answers) << call.number;
    }
}

TEST(Interface, DatesFollowTheCalendar) {
    const CalendarTime time = {
        .year = 2004, .month = 4, .day = 14, .weekday = 3, .hour = 17, .minute = 28, .second = 29};
    const Date date = ToDate(time);
    EXPECT_NEAR(date.days, 38091.728113, 1e-6);
    const CalendarTime back = ToCalendarTime(date);
    EXPECT_EQ(std::tie(back.year, back.month, back.day, back.weekday, back.hour, back.minute,
                       back.second),
              std::tie(time.year, time.month, time.day, time.weekday, time.hour, time.minute,
                       time.second));
    EXPECT_EQ(ToCalendarTime({-1.25}).day, 29);
    EXPECT_EQ(ToCalendarTime({-1.25}).hour, 6);
    EXPECT_EQ(ToCalendarTime({1e300}).millisecond, 0);
}

TEST(Create, TellsNotRegisteredFromFailed) {
    ObjectRef object;
    EXPECT_EQ(CreateObject("Test.Nobody", object), REGDB_E_CLASSNOTREG);
    EXPECT_EQ(CreateObject(Guid("{11111111-2222-3333-4444-555555555555}"), object),
              REGDB_E_CLASSNOTREG);
    const ClassEntry entry = Entry(TestClassKind::broken);
    std::error_code error;
    for (const char* program : {"C:\\no\\such\\program", "C:\\bin\\false"}) {
        ASSERT_TRUE(RegisterServer(entry, ServerKind::program, program, error));
        EXPECT_EQ(CreateObject(entry.prog_id, object), CO_E_SERVER_EXEC_FAILURE) << program;
    }
    UnregisterServer(entry);
    EXPECT_EQ(CreateObject(entry.prog_id, object), REGDB_E_CLASSNOTREG);
}

TEST(Create, ModulesShareTheProgramsThreads) {
    const ClassEntry entry = Entry(TestClassKind::module);
    std::error_code error;
    ASSERT_TRUE(RegisterServer(entry, ServerKind::module, TestModule(), error));
    const auto counter = Create<Counter>(TestClassKind::module);
    ASSERT_TRUE(counter);
    EXPECT_EQ(counter->Add(1), 1001);
    const auto sampler = Create<Sampler>(TestClassKind::server);
    EXPECT_EQ(sampler->AddThrough(counter, 4), 1005);
    EXPECT_EQ(counter->AddThrough(sampler, 4), 4);
    EXPECT_EQ(counter->AddThrough(nullptr, 5), 1010);
    ObjectRef object;
    ASSERT_TRUE(
        RegisterServer(Entry(TestClassKind::broken), ServerKind::module, TestModule(), error));
    EXPECT_EQ(CreateObject(TestClass(TestClassKind::broken), object), CLASS_E_CLASSNOTAVAILABLE);
    UnregisterServer(Entry(TestClassKind::broken));
}

// A class of another thread is reached like one of another process.
TEST(Create, OtherThreadsOfThisProcessAreServers) {
    std::atomic<bool> ready = false, done = false;
    std::thread::id made_on;
    std::thread server([&] {
        const ClassRegistration registration(TestClass(TestClassKind::broken), [&] {
            made_on = std::this_thread::get_id();
            return std::make_shared<TestSampler>();
        });
        ready = true;
        while (!done) {
            Message message;
            if (!PeekMessage(message))
                WaitMessage(10);
        }
    });
    while (!ready)
        usleep(100);
    UseSampler(Create<Sampler>(TestClassKind::broken), false);
    EXPECT_EQ(made_on, server.get_id());
    done = true;
    server.join();
    ObjectRef object;
    EXPECT_EQ(CreateObject(TestClass(TestClassKind::broken), object), REGDB_E_CLASSNOTREG);
}

bool EndsWithin(pid_t process, int milliseconds) {
    for (; milliseconds > 0 && kill(process, 0) == 0; milliseconds -= 5)
        usleep(5000);
    return milliseconds > 0;
}

pid_t ServerProcess() {
    const auto servers = FindRunningServers(TestClass(TestClassKind::server));
    return servers.empty() ? 0 : std::stoi(servers[0].link.substr(servers[0].link.rfind('-') + 1));
}

TEST(OtherProcess, StartsOnDemandAndEndsWithItsLastObject) {
    auto first = Create<Sampler>(TestClassKind::server);
    const pid_t server = ServerProcess();
    ASSERT_GT(server, 0);
    UseSampler(first, false);
    auto second = Create<Sampler>(TestClassKind::server);
    EXPECT_EQ(ServerProcess(), server);
    first = nullptr;
    EXPECT_EQ(second->Add(3), 3);
    second = nullptr;
    EXPECT_TRUE(EndsWithin(server, 5000));
    // Whoever comes while a server is ending gets a new one.
    for (int i = 0; i < 20; i++)
        ASSERT_EQ(Create<Sampler>(TestClassKind::server)->Add(2), 2);
}

TEST(OtherProcess, CallsInBothDirectionsAtOnceFinish) {
    const auto there = Create<Sampler>(TestClassKind::server);
    const auto here = std::make_shared<TestSampler>();
    there->set_name("call back"); // From now on it calls what it is given a thousand times,
    there->Echo(here);            // after it has answered.
    for (int i = 1; i <= 1000; i++)
        ASSERT_EQ(there->Add(1), i);
    while (here->Add(0) < 1000) {
        Message message;
        PeekMessage(message);
        usleep(100);
    }
    // Calls within calls, from two threads at once.
    const auto call_through = [&](int calls) {
        const auto own = std::make_shared<TestSampler>();
        for (int i = 1; i <= calls; i++)
            ASSERT_EQ(there->AddThrough(own, 1), i);
    };
    std::thread other(call_through, 500);
    call_through(500);
    other.join();
}

TEST(OtherProcess, OneThatHangsIsAnErrorAndMayComeBack) {
    const auto sleeper = Create<Sampler>(TestClassKind::server);
    const pid_t server = ServerProcess();
    ASSERT_GT(server, 0);
    kill(server, SIGSTOP);
    siginfo_t stopped = {};
    waitid(P_PID, static_cast<id_t>(server), &stopped, WSTOPPED);
    ObjectCall call = {.number = 1, .arguments = {int32_t(2)}};
    {
        const CallTimeLimit limit(std::chrono::milliseconds(50));
        sleeper->Invoke(call);
    }
    kill(server, SIGCONT);
    EXPECT_EQ(call.status, RPC_E_TIMEOUT);
    EXPECT_EQ(sleeper->Add(1), 3); // The late answer is not taken for this one.
}

TEST(OtherProcess, DyingDuringACallIsAnErrorToTheCaller) {
    const auto victim = Create<Sampler>(TestClassKind::server);
    const auto status = [](const auto& call) {
        try {
            call();
        } catch (const ObjectError& error) {
            return error.status();
        }
        return S_OK;
    };
    EXPECT_EQ(status([&] { victim->Die(); }), RPC_E_SERVER_DIED);
    EXPECT_EQ(status([&] { victim->Add(1); }), RPC_E_DISCONNECTED);
    EXPECT_EQ(Create<Sampler>(TestClassKind::server)->Add(1), 1);
}

// The sink counts as released when the server that holds it dies.
TEST(OtherProcess, ReferencesOfTheDeadAreReleased) {
    const auto server = Create<Sampler>(TestClassKind::server);
    std::weak_ptr<Object> sink;
    {
        const auto object = std::make_shared<TestSampler>();
        sink = object;
        server->set_name("keep"); // The server keeps what it is called with from now on.
        server->Echo(object);
    }
    EXPECT_FALSE(sink.expired());
    EXPECT_THROW(server->Die(), ObjectError);
    for (int i = 0; i < 5000 && !sink.expired(); i++) {
        Message message;
        PeekMessage(message);
        usleep(1000);
    }
    EXPECT_TRUE(sink.expired());
}

TEST(OtherProcess, HostileBytesEndOnlyTheirOwnLine) {
    const auto server = Create<Sampler>(TestClassKind::server);
    const std::string path = FindRunningServers(TestClass(TestClassKind::server)).at(0).socket;
    struct stat info;
    ASSERT_EQ(stat(path.c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
    const std::string hello = EncodeMessage({.kind = WireMessage::hello, .count = wire_version});
    const std::string attacks[] = {
        std::string(100, '\xFF'),
        EncodeMessage({.kind = WireMessage::hello, .count = 99}),
        EncodeMessage({.kind = WireMessage::call, .object = 1, .number = 1}), // Without a hello.
        hello + hello,
        hello + EncodeMessage({.kind = WireMessage::call, .object = 12345, .number = 1}),
        hello + EncodeMessage({.kind = WireMessage::release, .object = 1, .count = 5}),
        hello + EncodeMessage({.kind = WireMessage::reply, .request = 1}),
        hello + std::string("\5\0\0\0\2abcd", 9),
    };
    for (const std::string& attack : attacks) {
        const int socket = ConnectSocket(path);
        ASSERT_GE(socket, 0);
        ASSERT_EQ(send(socket, attack.data(), attack.size(), MSG_NOSIGNAL), ssize_t(attack.size()));
        char buffer[64];
        while (recv(socket, buffer, sizeof buffer, 0) > 0) { // Its hello, then the end.
        }
        close(socket);
    }
    EXPECT_EQ(server->Add(1), 1);
}

// ---- The server

class ServerSampler : public TestSampler {
    ObjectRef Echo(const ObjectRef& object) override {
        if (name() == "keep")
            kept_ = object;
        if (name() == "call back")
            RunOnThread(std::this_thread::get_id(), [counter = QueryInterface<Counter>(object)] {
                for (int i = 0; i < 1000; i++)
                    counter->Add(1);
            });
        return object;
    }
    ObjectRef kept_;
};

int RunServer() {
    const ClassRegistration registration(TestClass(TestClassKind::server),
                                         MakeFactory<ServerSampler>());
    ApplicationLock::WhenUnused([] {
        PostQuitMessage(0);
        return true;
    });
    Message message;
    while (GetMessage(message))
        DispatchMessage(message);
    return 0;
}

} // namespace
} // namespace platform

int main(int argc, char** argv) {
    using namespace platform;
    if (argc > 1 && std::string_view(argv[1]) == "-Embedding")
        return RunServer();
    testing::InitGoogleTest(&argc, argv);
    const TestFolder settings;
    setenv("XDG_CONFIG_HOME", settings.system().c_str(), 1);
    setenv("ALBUMIST_OBJECTS_TEST", std::to_string(getpid()).c_str(), 1);
    std::error_code error;
    RegisterServer(Entry(TestClassKind::server), ServerKind::program, GetModuleFileName(), error);
    return RUN_ALL_TESTS();
}
