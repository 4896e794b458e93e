// The root of the window classes, and records by which a class can be named while the program runs.
#pragma once

namespace platform {

class CObject;

struct CRuntimeClass {
    bool (*holds)(const CObject* object);
};

class CObject {
 public:
    CObject() = default;
    CObject(const CObject&) = delete;
    CObject& operator=(const CObject&) = delete;
    virtual ~CObject() = default;

    // True for an object of that class, or of one derived from it.
    bool IsKindOf(const CRuntimeClass* kind) const { return kind->holds(this); }
};

// Every class has a record without declaring one: IsKindOf(runtime_class<Button>()).
template <class T>
const CRuntimeClass* runtime_class() {
    static constexpr CRuntimeClass record{
        [](const CObject* object) { return dynamic_cast<const T*>(object) != nullptr; }};
    return &record;
}

}  // namespace platform
