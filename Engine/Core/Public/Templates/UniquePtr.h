#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/TypeHash.h"
#include "Templates/Utility.h"

/** Deletes an object that was created with `new`. */
template <typename T>
struct TDefaultDelete
{
	TDefaultDelete() = default;
	template <CPointerConvertible<T> U>
	TDefaultDelete(const TDefaultDelete<U>&)
	{
	}
	void operator()(T* object) const
	{
		static_assert(sizeof(T) > 0, "the class must be known where its object ends");
		delete object;
	}
};
template <typename T>
struct TDefaultDelete<T[]>
{
	void operator()(T* objects) const { delete[] objects; }
};

/** Pointer that is the only owner of an object, and deletes it in its destructor. For arrays, use TUniquePtr<T[]>. */
template <typename T, typename Deleter = TDefaultDelete<T>>
class TUniquePtr
{
public:
	using ElementType = std::remove_extent_t<T>;

	TUniquePtr() = default;
	TUniquePtr(TYPE_OF_NULLPTR) {}
	explicit TUniquePtr(ElementType* object) : Object(object) {}
	TUniquePtr(ElementType* object, Deleter deleter) : Object(object), Delete(static_cast<Deleter&&>(deleter)) {}
	TUniquePtr(TUniquePtr&& other) noexcept : Object(other.Release()), Delete(static_cast<Deleter&&>(other.Delete)) {}
	template <CPointerConvertible<T> U, typename OtherDeleter>
	TUniquePtr(TUniquePtr<U, OtherDeleter>&& other)
		: Object(other.Release()), Delete(static_cast<OtherDeleter&&>(other.GetDeleter()))
	{
	}
	~TUniquePtr() { Reset(); }
	TUniquePtr& operator=(TUniquePtr&& other) noexcept
	{
		if (this != &other)
		{
			// Deletes the old object last, because it may own `other`.
			ElementType* const old = Exchange(Object, other.Release());
			Deleter oldDelete = Exchange(Delete, static_cast<Deleter&&>(other.Delete));
			if (old)
			{
				oldDelete(old);
			}
		}
		return *this;
	}
	TUniquePtr& operator=(TYPE_OF_NULLPTR)
	{
		Reset();
		return *this;
	}

	FORCEINLINE ElementType* Get() const { return Object; }
	FORCEINLINE bool IsValid() const { return Object != nullptr; }
	FORCEINLINE explicit operator bool() const { return IsValid(); }
	FORCEINLINE ElementType* operator->() const { return Object; }
	FORCEINLINE ElementType& operator*() const { return *Object; }
	ElementType& operator[](SIZE_T index) const requires std::is_array_v<T> { return Object[index]; }
	Deleter& GetDeleter() { return Delete; }

	/** Returns the object without deleting it. The caller has to delete it. The pointer is null afterwards. */
	ElementType* Release() { return Exchange(Object, nullptr); }
	void Reset(ElementType* object = nullptr)
	{
		if (ElementType* const old = Exchange(Object, object))
		{
			Delete(old);
		}
	}

	friend bool operator==(const TUniquePtr& a, const TUniquePtr& b) { return a.Object == b.Object; }
	friend bool operator==(const TUniquePtr& a, const ElementType* b) { return a.Object == b; }
	friend bool operator==(const TUniquePtr& a, TYPE_OF_NULLPTR) { return !a.Object; }
	friend uint32 GetTypeHash(const TUniquePtr& pointer) { return PointerHash(pointer.Object); }

private:
	ElementType* Object = nullptr;
	[[no_unique_address]] Deleter Delete;
};

template <typename T, typename Deleter>
struct TIsTriviallyRelocatable<TUniquePtr<T, Deleter>> : TIsTriviallyRelocatable<Deleter>
{
};

/** Creates an object from the arguments. For array types, the argument is the number of elements: MakeUnique<int32[]>(5). */
template <typename T, typename... Args>
TUniquePtr<T> MakeUnique(Args&&... args)
{
	if constexpr (std::is_array_v<T>)
	{
		return TUniquePtr<T>(new std::remove_extent_t<T>[SIZE_T(args...)]());
	}
	else
	{
		return TUniquePtr<T>(new T(static_cast<Args&&>(args)...));
	}
}
