// Object is the base class of everything that scripts hold by reference. Ref counts the references.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

class Class;
class Value;
template<class T> class Ref;

enum class ValueKind : std::uint8_t {
    Null,
    Bool,
    Int,
    Float,
    Text,
    List,
    Map,
    Record,
    Function,
    Enum,
    Class,
    Object
};

// Throws the error "Null Object Reference", for access through an empty Ref or a null Value.
[[noreturn]] void throwNullReference();

// Objects belong to the main thread. When the last reference to an object is gone, the object is only deleted
// at the end of the frame, so that its running methods keep a valid `this`. Plain data, such as texts, lists
// and functions, is deleted immediately.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    static const Class& classTable();
    const Class& getClass() const { return class_ ? *class_ : partClass(); }
    virtual std::string toString() const;
    // The kind of a Value that holds this object.
    virtual ValueKind valueKind() const { return ValueKind::Object; }
    // Members that the class table doesn't list, such as a shader's uniforms. Both return false when there is
    // no member of that name.
    virtual bool readMember(std::string_view /*name*/, Value& /*value*/) const { return false; }
    virtual bool writeMember(std::string_view /*name*/, const Value& /*value*/) { return false; }

    void retain() const { ++owner()->referenceCount_; }
    void release() const {
        const Object* object = owner();
        if (--object->referenceCount_ == 0) object->onUnreferenced();
    }

    // Number of references to this object. If it is a data member of another object, both have one common
    // count.
    std::uint32_t referenceCount() const { return owner()->referenceCount_; }

    // Deletes the objects that have no references left. Call this only when none of them can still be running
    // a method, as at the end of a frame.
    static void sweep();
    // Number of existing objects, for tests and for finding leaks.
    static std::size_t count();

protected:
    Object();
    // For data members: `owner` is the object that contains this one. References to the member keep the owner
    // alive.
    explicit Object(Object* owner);
    virtual ~Object();

    // The class of objects that weren't created by make(): data members of other objects, and plain data.
    virtual const Class& partClass() const;
    // Called on the owner after a value of `part`, one of its data members, has changed.
    virtual void partChanged(const Object& /*part*/) {}
    // The object that this one is a data member of, or this object itself.
    const Object* owner() const {
        return reinterpret_cast<const Object*>(reinterpret_cast<const char*>(this) - ownerOffset_);
    }
    void notifyOwner() {
        if (ownerOffset_) const_cast<Object*>(owner())->partChanged(*this);
    }
    // Constructors of plain data call this. The object is then deleted as soon as its last reference is gone,
    // not at the end of the frame.
    void setFreedAtOnce() { freedAtOnce_ = true; }

private:
    template<class T, class... A> friend Ref<T> make(A&&... arguments);
    template<class T> friend class Weak;
    friend class Class;
    void onUnreferenced() const;
    static void freeNow(const Object* object);

    mutable std::uint32_t referenceCount_ = 0;
    std::uint32_t ownerOffset_ : 28 = 0;
    std::uint32_t freedAtOnce_ : 1 = false;
    mutable std::uint32_t isAwaitingSweep_ : 1 = false;
    mutable std::uint32_t watched_ : 1 = false; // has an id for Weak references
    const Class* class_ = nullptr;
};

// A counted reference. T may be an incomplete type: Object is always its first base class, so a pointer to a
// T also points to the Object in it.
template<class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object_) root()->retain();
    }
    Ref(const Ref& other) : Ref(other.object_) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template<class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}
    ~Ref() {
        if (object_) root()->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* get() const { return object_; }
    T* operator->() const {
        if (!object_) throwNullReference();
        return object_;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return object_ != nullptr; }
    // Casts to another class; empty when the object isn't a U.
    template<class U> Ref<U> as() const { return dynamic_cast<U*>(object_); }

private:
    const Object* root() const { return reinterpret_cast<const Object*>(object_); }
    T* object_ = nullptr;
};

template<class T, class U> bool operator==(const Ref<T>& a, const Ref<U>& b) { return a.get() == b.get(); }
template<class T> bool operator==(const Ref<T>& a, std::nullptr_t) { return !a.get(); }
template<class T, class U> bool operator==(const Ref<T>& a, U* b) { return a.get() == b; }

// A weak reference, which doesn't keep its object alive. lock() returns an empty Ref once the object is
// deleted.
template<class T> class Weak {
public:
    Weak() = default;
    Weak(T* object);
    Weak(const Ref<T>& object) : Weak(object.get()) {}
    Ref<T> lock() const;

private:
    std::uint64_t id_ = 0;
    T* object_ = nullptr;
};

// For Weak. watchObject() returns the object's id and sets `watched`, and isWatched() tells whether the
// object with this id still exists.
std::uint64_t watchObject(const Object* object, bool& watched);
bool isWatched(std::uint64_t id);

template<class T> Weak<T>::Weak(T* object) : object_(object) {
    if (!object) return;
    bool watched = object->watched_;
    id_ = watchObject(object, watched);
    object->watched_ = watched;
}
template<class T> Ref<T> Weak<T>::lock() const { return id_ && isWatched(id_) ? Ref<T>(object_) : nullptr; }

// Creates an object, then calls its init(arguments…). Classes have init() instead of a constructor with
// arguments, because virtual calls in a constructor don't reach the derived class. If the class has a method
// `remember`, make() first passes it a function that creates another such object with the same arguments.
template<class T, class... A> Ref<T> make(A&&... arguments) {
    Ref<T> object(new T);
    object->class_ = &T::classTable();
    if constexpr (requires { object->remember([] { return Ref<T>(); }); })
        object->remember([... copies = std::decay_t<A>(arguments)] { return make<T>(copies...); });
    if constexpr (requires { object->init(std::forward<A>(arguments)...); })
        object->init(std::forward<A>(arguments)...);
    else
        static_assert(sizeof...(A) == 0, "no init() takes these arguments");
    return object;
}
