#pragma once

#include "CoreTypes.h"
#include "Templates/TypeHash.h"

class FArchive;
class UClass;
class UObject;

/** TObjectPtr without the type of the object. Used by archives. */
struct FObjectPtr
{
	constexpr FObjectPtr() = default;
	constexpr explicit FObjectPtr(UObject* object) : Object(object) {}

	UObject* Get() const { return Object; }
	void Set(UObject* object) { Object = object; }

private:
	UObject* Object = nullptr;
};

/**
 * Pointer for reflected members. Protects its object from garbage collection. Becomes null if the object is destroyed explicitly. As fast
 * as a plain pointer. T may be incomplete where the pointer is only stored.
 */
template <typename T>
struct TObjectPtr
{
	using ElementType = T;

	constexpr TObjectPtr() = default;
	constexpr TObjectPtr(TYPE_OF_NULLPTR) {}
	constexpr TObjectPtr(T* object) : Object(object) {}
	template <typename U>
	requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) constexpr TObjectPtr(const TObjectPtr<U>& other)
		: Object(other.Get())
	{
	}

	constexpr T* Get() const { return Object; }
	constexpr operator T*() const { return Object; }
	constexpr T* operator->() const { return Object; }
	constexpr T& operator*() const { return *Object; }

	friend uint32 GetTypeHash(const TObjectPtr& pointer) { return PointerHash(pointer.Object); }

private:
	T* Object = nullptr;
};

/**
 * Reads or writes a reference. Reads null if the object is not of class `type`.
 *
 * If the archive does not support references, returns `object`, or null if `startsNull` is true.
 */
ENGINE_API UObject* SerializeObjectReference(FArchive& archive, UObject* object, const UClass* type, bool startsNull);

/** If the archive does not support references, reading does not change the pointer. */
template <typename T>
requires std::is_convertible_v<T*, UObject*> FArchive& operator<<(FArchive& archive, T*& object)
{
	object = static_cast<T*>(SerializeObjectReference(archive, object, T::StaticClass(), false));
	return archive;
}

/** If the archive does not support references, reading sets the pointer to null. */
template <typename T>
FArchive& operator<<(FArchive& archive, TObjectPtr<T>& object)
{
	object = static_cast<T*>(SerializeObjectReference(archive, object, T::StaticClass(), true));
	return archive;
}
