// Classes that the program makes and asks for by description: the template of a document says which
// classes its frame and view are.
//
//     class AlbumView : public CView {
//     public:
//         static constexpr std::string_view class_name = "AlbumView";
//         const RuntimeClass& GetRuntimeClass() const override { return
//         RuntimeClassOf<AlbumView>(); }
//     };
#pragma once

#include <memory>
#include <string_view>
#include <type_traits>

namespace platform {

class CObject;

struct RuntimeClass {
    std::string_view name;
    std::unique_ptr<CObject> (*create)() = nullptr; // Null: cannot be made without more.
};

template <typename T>
const RuntimeClass& RuntimeClassOf();

class CObject {
public:
    static constexpr std::string_view class_name = "CObject";

    CObject() = default;
    virtual ~CObject() = default;
    CObject(const CObject&) = delete;
    CObject& operator=(const CObject&) = delete;

    // Of the nearest class that describes itself.
    virtual const RuntimeClass& GetRuntimeClass() const;
};

template <typename T>
const RuntimeClass& RuntimeClassOf() {
    static constexpr RuntimeClass description = [] {
        RuntimeClass result{T::class_name};
        if constexpr (std::is_default_constructible_v<T>)
            result.create = []() -> std::unique_ptr<CObject> { return std::make_unique<T>(); };
        return result;
    }();
    return description;
}

inline const RuntimeClass& CObject::GetRuntimeClass() const {
    return RuntimeClassOf<CObject>();
}

// Makes an object; null when the class is of another kind than T or cannot be made.
template <typename T>
std::unique_ptr<T> CreateObject(const RuntimeClass& description) {
    std::unique_ptr<CObject> object = description.create ? description.create() : nullptr;
    T* wanted = dynamic_cast<T*>(object.get());
    if (wanted)
        object.release();
    return std::unique_ptr<T>(wanted);
}

} // namespace platform
