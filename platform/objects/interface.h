// How interfaces are described. An interface is written down once and serves two ways of calling:
// directly, like any C++ class, and by number, which is how calls reach other processes.
//
//     struct Lamp : virtual Object {
//         static constexpr Guid id{"{4E8C2B1A-...}"};
//         virtual bool IsOn() { return Call<&Lamp::IsOn>(); }
//         virtual void Switch(bool on) { return Call<&Lamp::Switch>(on); }
//         using Members = Methods<&Lamp::IsOn, &Lamp::Switch>; // Numbers 1 and 2.
//     };
//
//     class DeskLamp : public Implements<Lamp> { // Overrides what it can do.
//         bool IsOn() override { return on_; }
//         ...
//     };
//
//     ObjectRef object;
//     if (Succeeded(CreateObject("Desk.Lamp", object))) // See create.h.
//         QueryInterface<Lamp>(object)->Switch(true);   // A plain call, or a trip to another
//         process.
//
// Parameters are those of `Value`, enumerations, pointers (inside one process) and other
// interfaces as std::shared_ptr. A reference that is not const is an output. A result that may be
// "yes, but" is an `Answer`; a method that answers HRESULT reports failures with it, and all others
// throw ObjectError.
#pragma once

#include <new>
#include <tuple>

#include "platform/objects/object.h"

namespace platform {

template <typename T>
struct Answer {
    HRESULT status = S_OK;
    T value = {};
};
template <typename T>
constexpr bool is_answer = false;
template <typename T>
constexpr bool is_answer<Answer<T>> = true;

// ---- Lists of members. Their numbers are their places, from 1.

template <auto function>
struct Method {};

// A value of the object: two functions with one number.
template <auto getter, auto setter>
struct Property {};

template <typename... Member>
struct MemberList {};
template <auto... functions>
using Methods = MemberList<Method<functions>...>;

template <typename... A, typename... B>
MemberList<A..., B...> JoinLists(MemberList<A...>, MemberList<B...>);

// For an interface that adds members to another one, which it names `Base`.
template <typename Base, typename... Member>
using BaseAndMembers = decltype(JoinLists(typename Base::Members(), MemberList<Member...>()));
template <typename Base, auto... functions>
using BaseAndMethods = BaseAndMembers<Base, Method<functions>...>;

template <class I>
std::shared_ptr<I> Dispatch(const ObjectRef& object);

namespace by_number {

template <auto function>
struct Constant {};
template <auto a, auto b>
constexpr bool is_same_function = std::is_same_v<Constant<a>, Constant<b>>;

struct MemberNumber {
    int number = 0;
    CallKind kind = CallKind::method;
};
template <auto function, auto method>
constexpr bool Names(Method<method>, CallKind& kind) {
    kind = CallKind::method;
    return is_same_function<function, method>;
}
template <auto function, auto getter, auto setter>
constexpr bool Names(Property<getter, setter>, CallKind& kind) {
    kind = is_same_function<function, getter> ? CallKind::get : CallKind::set;
    return is_same_function<function, getter> || is_same_function<function, setter>;
}
template <auto function, typename... Member>
constexpr MemberNumber NumberOf(MemberList<Member...>) {
    MemberNumber result;
    int number = 0;
    CallKind kind = CallKind::method;
    ((number++, Names<function>(Member(), kind) ? void(result = {number, kind}) : void()), ...);
    return result;
}

// A function taken apart.
template <typename Function>
struct FunctionParts;
template <class I, typename R, typename... P>
struct FunctionParts<R (I::*)(P...)> {
    using Interface = I;
    using Result = R;
    using Parameters = std::type_identity<std::tuple<P...>>;
};

template <typename Parameter>
constexpr bool is_output =
    std::is_lvalue_reference_v<Parameter> && !std::is_const_v<std::remove_reference_t<Parameter>>;

template <typename Parameter>
std::remove_cvref_t<Parameter> ReadValue(const std::vector<Value>& values, size_t& next) {
    using T = std::remove_cvref_t<Parameter>;
    if (next >= values.size())
        throw ObjectError(DISP_E_BADPARAMCOUNT);
    const Value& value = values[next++];
    if constexpr (is_object_pointer<T> && !std::is_same_v<T, ObjectRef>)
        return Dispatch<typename T::element_type>(FromValue<ObjectRef>(value));
    else
        return FromValue<T>(value);
}

} // namespace by_number

// ---- The caller's side

template <auto function, typename... Arguments>
auto Object::Call(Arguments&&... arguments) {
    using namespace by_number;
    using Parts = FunctionParts<decltype(function)>;
    using Result = typename Parts::Result;
    constexpr MemberNumber member = NumberOf<function>(typename Parts::Interface::Members());
    static_assert(member.number > 0, "The interface does not list this function in its Members.");

    ObjectCall call = {.number = member.number, .kind = member.kind};
    [&]<typename... P>(std::type_identity<std::tuple<P...>>) {
        ((is_output<P> ? void()
                       : call.arguments.push_back(
                             ToValue(static_cast<const std::remove_cvref_t<P>&>(arguments)))),
         ...);
    }(typename Parts::Parameters());
    CallByNumber(call);

    size_t next = 0;
    const auto read_outputs = [&]<typename... P>(std::type_identity<std::tuple<P...>>) {
        [[maybe_unused]] const auto read = [&]<typename Parameter>(std::type_identity<Parameter>,
                                                                   auto& argument) {
            if constexpr (is_output<Parameter>)
                argument = ReadValue<Parameter>(call.answers, next);
        };
        (read(std::type_identity<P>(), arguments), ...);
    };
    if constexpr (std::is_same_v<Result, HRESULT>) {
        if (Succeeded(call.status))
            read_outputs(typename Parts::Parameters());
        return call.status;
    } else if constexpr (is_answer<Result>) {
        Result result = {call.status, {}};
        if (Succeeded(call.status)) {
            result.value = ReadValue<decltype(result.value)>(call.answers, next);
            read_outputs(typename Parts::Parameters());
        }
        return result;
    } else {
        if (!Succeeded(call.status))
            throw ObjectError(call.status, call.error);
        if constexpr (std::is_void_v<Result>) {
            read_outputs(typename Parts::Parameters());
        } else {
            std::remove_cvref_t<Result> result = ReadValue<Result>(call.answers, next);
            read_outputs(typename Parts::Parameters());
            return result;
        }
    }
}

// ---- The object's side

namespace by_number {

template <auto function, class I>
void Serve(I& object, ObjectCall& call) {
    using Parts = FunctionParts<decltype(function)>;
    using Result = typename Parts::Result;
    [&]<typename... P>(std::type_identity<std::tuple<P...>>) {
        if (call.arguments.size() != (size_t(!is_output<P>) + ... + size_t(0)))
            throw ObjectError(DISP_E_BADPARAMCOUNT);
        [[maybe_unused]] size_t next = 0;
        [[maybe_unused]] const auto take = [&]<typename Parameter>(std::type_identity<Parameter>) {
            if constexpr (is_output<Parameter>)
                return std::remove_cvref_t<Parameter>();
            else
                return ReadValue<Parameter>(call.arguments, next);
        };
        std::tuple<std::remove_cvref_t<P>...> values{take(std::type_identity<P>())...};
        std::apply(
            [&](auto&... value) {
                if constexpr (std::is_void_v<Result>) {
                    (object.*function)(value...);
                } else if constexpr (std::is_same_v<Result, HRESULT>) {
                    call.status = (object.*function)(value...);
                } else if constexpr (is_answer<Result>) {
                    Result result = (object.*function)(value...);
                    call.status = result.status;
                    call.answers.push_back(ToValue(result.value));
                } else {
                    call.answers.push_back(ToValue((object.*function)(value...)));
                }
                ((is_output<P> ? call.answers.push_back(ToValue(value)) : void()), ...);
            },
            values);
    }(typename Parts::Parameters());
}

template <auto method, class I>
bool ServeMember(Method<method>, I& object, ObjectCall& call) {
    // Whoever has no notion of properties may ask for a method's value as if it were one.
    if (call.kind == CallKind::set)
        return false;
    Serve<method>(object, call);
    return true;
}
template <auto getter, auto setter, class I>
bool ServeMember(Property<getter, setter>, I& object, ObjectCall& call) {
    if (call.kind == CallKind::set)
        Serve<setter>(object, call);
    else
        Serve<getter>(object, call);
    return true;
}

template <class I, typename... Member>
void ServeCall(I& object, ObjectCall& call, MemberList<Member...>) {
    int number = 0;
    const bool served = ((++number == call.number && ServeMember(Member(), object, call)) || ...);
    if (!served)
        throw ObjectError(DISP_E_MEMBERNOTFOUND);
}

} // namespace by_number

// Turns what a method throws into the status and text of its call.
template <typename Work>
void GuardCall(ObjectCall& call, Work work) {
    try {
        work();
        return;
    } catch (const ObjectError& error) {
        call.status = error.status();
        call.error = error.what();
    } catch (const std::bad_alloc&) {
        call.status = E_OUTOFMEMORY;
    } catch (const std::exception& error) {
        call.status = E_FAIL;
        call.error = error.what();
    } catch (...) {
        call.status = E_FAIL;
    }
    call.answers.clear();
}

namespace by_number {

template <class I>
void AddInterfaces(std::vector<Guid>& list) {
    list.push_back(I::id);
    if constexpr (requires { typename I::Base; })
        AddInterfaces<typename I::Base>(list);
}

} // namespace by_number

// The base of a class of objects. The first interface is the one that callers get who ask for none.
template <class... I>
class Implements : public I... {
public:
    void Invoke(ObjectCall& call) override {
        GuardCall(call, [&] {
            const bool found =
                ((Offers<I>(call.interface) &&
                  (by_number::ServeCall(static_cast<I&>(*this), call, typename I::Members()),
                   true)) ||
                 ...);
            if (!found)
                throw ObjectError(E_NOINTERFACE);
        });
    }
    std::vector<Guid> Interfaces() const override {
        std::vector<Guid> list;
        (by_number::AddInterfaces<I>(list), ...);
        return list;
    }

private:
    template <class Interface>
    static bool Offers(const Guid& id) {
        if constexpr (requires { typename Interface::Base; })
            return !id || id == Interface::id || Offers<typename Interface::Base>(id);
        else
            return !id || id == Interface::id;
    }
};

// ---- Using objects through their interfaces

// Stands in for an object that is called by number.
template <class I>
class Caller final : public I {
public:
    Caller(ObjectRef target, const Guid& interface)
        : target_(std::move(target)), interface_(interface) {}

    void Invoke(ObjectCall& call) override { target_->Invoke(call); }
    std::vector<Guid> Interfaces() const override { return target_->Interfaces(); }
    ObjectRef Self() override { return target_->Self(); }

private:
    void CallByNumber(ObjectCall& call) override {
        call.interface = interface_;
        target_->Invoke(call);
    }

    ObjectRef target_;
    Guid interface_;
};

// An interface of an object; null when it has none of this kind.
template <class I>
std::shared_ptr<I> QueryInterface(const ObjectRef& object) {
    if (auto direct = std::dynamic_pointer_cast<I>(object))
        return direct;
    if (object)
        for (const Guid& id : object->Interfaces())
            if (id == I::id)
                return std::make_shared<Caller<I>>(object->Self(), id);
    return nullptr;
}

// Calls an object by the numbers of an interface, even when it only knows the numbers.
template <class I>
std::shared_ptr<I> Dispatch(const ObjectRef& object) {
    auto known = QueryInterface<I>(object);
    return known || !object ? known : std::make_shared<Caller<I>>(object->Self(), Guid());
}

} // namespace platform
