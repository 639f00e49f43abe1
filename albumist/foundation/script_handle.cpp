#include "albumist/foundation/script_handle.h"

namespace {

class HandleType : public ici::Type {
public:
    HandleType() : Type("c_handle") {}
    void release(void* native) const override { static_cast<ICI_Handle*>(native)->Release(); }
    size_t size(void* native) const override {
        return static_cast<ICI_Handle*>(native)->MemorySize();
    }
    ici::Value deep_copy(ici::Interpreter&, const ici::Value& handle) const override {
        return ICI_GetHandle(handle)->DeepCopy();
    }
};

const HandleType handle_type;

} // namespace

ici::Value ICI_Handle::GetScriptObject() {
    AddRef(); // The script value takes this one over, or gives it back when it exists already.
    return Scripting().make_handle(handle_type, this);
}

ICI_Handle* ICI_GetHandle(const ici::Value& value) {
    return value.is(ici::Kind::Handle) ? static_cast<ICI_Handle*>(value.native(handle_type))
                                       : nullptr;
}
