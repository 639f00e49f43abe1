// The interfaces that the tests of this folder use, in this process and in others.
#pragma once

#include <cstdlib>

#include "platform/objects/interface.h"

namespace platform {

struct Counter : virtual Object {
    static constexpr Guid id{"{8A3C21F0-5C1B-4E43-9E0B-6E4A7D1C0F21}"};

    virtual int32_t Add(int32_t number) { return Call<&Counter::Add>(number); }
    virtual int32_t AddThrough(const std::shared_ptr<Counter>& other, int32_t number) {
        return Call<&Counter::AddThrough>(other, number);
    }
    using Members = Methods<&Counter::Add, &Counter::AddThrough>;
};

enum class Colour16 : int32_t { red = 1, blue = 2 };

// One member of each shape.
struct Sampler : Counter {
    static constexpr Guid id{"{8A3C21F0-5C1B-4E43-9E0B-6E4A7D1C0F22}"};
    using Base = Counter;

    virtual std::string Describe(bool a, int16_t b, int32_t c, float d, double e, Date f,
                                 const std::string& g, Colour16 h) {
        return Call<&Sampler::Describe>(a, b, c, d, e, f, g, h);
    }
    virtual HRESULT Divide(int32_t a, int32_t b, int32_t& quotient, int32_t& rest) {
        return Call<&Sampler::Divide>(a, b, quotient, rest);
    }
    virtual Answer<int16_t> IsEven(int32_t number) { return Call<&Sampler::IsEven>(number); }
    virtual void Fail(const std::string& text) { return Call<&Sampler::Fail>(text); }
    virtual std::string name() { return Call<&Sampler::name>(); }
    virtual void set_name(const std::string& name) { return Call<&Sampler::set_name>(name); }
    virtual Bytes Reverse(const Bytes& bytes) { return Call<&Sampler::Reverse>(bytes); }
    virtual ObjectRef Echo(const ObjectRef& object) { return Call<&Sampler::Echo>(object); }
    virtual void Die() { return Call<&Sampler::Die>(); }
    virtual void NotDone() { return Call<&Sampler::NotDone>(); }
    virtual int32_t LengthAt(const char* text) { return Call<&Sampler::LengthAt>(text); }

    using Members =
        BaseAndMembers<Counter, Method<&Sampler::Describe>, Method<&Sampler::Divide>,
                       Method<&Sampler::IsEven>, Method<&Sampler::Fail>,
                       Property<&Sampler::name, &Sampler::set_name>, Method<&Sampler::Reverse>,
                       Method<&Sampler::Echo>, Method<&Sampler::Die>, Method<&Sampler::NotDone>,
                       Method<&Sampler::LengthAt>>;
};

// The class numbers of one run of the tests: several may run at a time.
enum class TestClassKind : uint8_t { module, server, broken };
inline Guid TestClass(TestClassKind kind) {
    const char* run = std::getenv("ALBUMIST_OBJECTS_TEST");
    Guid guid{"{8A3C21F0-5C1B-4E43-0000-000000000000}"};
    const unsigned long number = run ? std::strtoul(run, nullptr, 10) : 0;
    for (size_t i = 0; i < 4; i++)
        guid.bytes[8 + i] = static_cast<uint8_t>(number >> (8 * i));
    guid.bytes[15] = static_cast<uint8_t>(kind);
    return guid;
}

} // namespace platform
