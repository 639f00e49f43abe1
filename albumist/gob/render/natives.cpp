#include "albumist/gob/render/natives.h"

#include "albumist/foundation/script_native.h"
#include "albumist/gob/render/manager.h"

namespace {

class RecordType : public ici::Type {
public:
    RecordType() : Type("gob") {}
    void release(void* native) const override { static_cast<GOD_Gob*>(native)->Release(); }
    size_t size(void* native) const override { return static_cast<GOD_Gob*>(native)->MemorySize(); }
};

const RecordType record_type;

// Scripts may name one, but render errors reach them through the graphic objects instead.
ici::Root error_function;

ici::Value AddRendrix(ici::Call& call, ici::Value text, double x0, double y0, double x1,
                      double y1) {
    if (!text.is(ici::Kind::String))
        call.bad_argument(0);
    const RC_Ptr<GOD_Gob> record =
        GOD_Manager::AddScript(text.text(), UT_Rect::Around({x0, y0}, {x1, y1}));
    record->AddRef(); // The script value takes this one over.
    return call.ici.make_handle(record_type, record.get());
}

void SetErrorFunction(ici::Value function) {
    if (!function.is(ici::Kind::Function))
        throw ici::Error("not a function");
    error_function = ICI_Hold(function);
}

} // namespace

void GOD_RegisterScriptFunctions() {
    static constexpr ici::Native table[] = {
        script::Native<AddRendrix>("GOD_add_rendrix"),
        script::Native<SetErrorFunction>("GOD_set_onerror_func"),
    };
    RegisterNatives(table);
}

void GOD_EndScripting() {
    error_function.reset();
}

GOD_Gob* GOD_GetGob(const ici::Value& value) {
    return value.is(ici::Kind::Handle) ? static_cast<GOD_Gob*>(value.native(record_type)) : nullptr;
}
