// A module with one class, which the tests load.
#include "platform/objects/interfaces_test.h"
#include "platform/objects/module_server.h"

using namespace platform;

namespace {

class ModuleCounter : public Implements<Counter> {
    int32_t Add(int32_t number) override { return sum_ += number; }
    // Without another one the call goes through a server that this module finds itself. It comes
    // back here while the call waits, on the program's thread.
    int32_t AddThrough(const std::shared_ptr<Counter>& other, int32_t number) override {
        if (other)
            return other->Add(number);
        ObjectRef server;
        if (!Succeeded(CreateObject(TestClass(TestClassKind::server), server)))
            return 0;
        const auto self = std::dynamic_pointer_cast<Counter>(shared_from_this());
        return QueryInterface<Counter>(server)->AddThrough(self, number);
    }
    int32_t sum_ = 1000;
};

} // namespace

HRESULT DllGetClassObject(const Guid& class_id, const ClassFactory** factory) {
    static const ClassFactory counters = MakeFactory<ModuleCounter, ModuleLock>();
    return AnswerClassObject(class_id == TestClass(TestClassKind::module) ? &counters : nullptr,
                             factory);
}

HRESULT DllCanUnloadNow() {
    return ModuleLock::count() == 0 ? S_OK : S_FALSE;
}
