// A module with one class, which the tests load.
#include "platform/objects/module_server.h"
#include "platform/objects/interfaces_test.h"

using namespace platform;

namespace {

class ModuleCounter : public Implements<Counter> {
    int32_t Add(int32_t number) override { return sum_ += number; }
    // From a module, too, calls that wait must go on serving the program's thread.
    int32_t AddThrough(const std::shared_ptr<Counter>& other, int32_t number) override {
        return other->Add(number);
    }
    int32_t sum_ = 1000;
};

} // namespace

HRESULT DllGetClassObject(const Guid& class_id, const ClassFactory** factory) {
    static const ClassFactory counters = MakeFactory<ModuleCounter>();
    return AnswerClassObject(class_id == TestClass(TestClassKind::module) ? &counters : nullptr,
                             factory);
}

HRESULT DllCanUnloadNow() {
    return ApplicationLock::count() == 0 ? S_OK : S_FALSE;
}
