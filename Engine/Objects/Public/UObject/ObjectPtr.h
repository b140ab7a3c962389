#pragma once

#include "CoreTypes.h"
#include "Templates/TypeHash.h"

class FArchive;
class UClass;
class UObject;

/** What archives see of a TObjectPtr. */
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
 * The pointer for reflected members: keeps its object alive, and becomes null when that dies.
 *
 * As cheap as a plain pointer and convertible to one. T may be incomplete where one is only stored.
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

/** Moves a reference through an archive. What is read is null unless it is of that class. */
ENGINE_API UObject* SerializeObjectReference(FArchive& archive, UObject* object, const UClass* type, bool startsNull);

/** A plain pointer keeps its old value where the archive leaves references alone. */
template <typename T>
requires std::is_base_of_v<UObject, T> FArchive& operator<<(FArchive& archive, T*& object)
{
	object = static_cast<T*>(SerializeObjectReference(archive, object, T::StaticClass(), false));
	return archive;
}

/** A TObjectPtr is read into a null pointer first. */
template <typename T>
FArchive& operator<<(FArchive& archive, TObjectPtr<T>& object)
{
	object = static_cast<T*>(SerializeObjectReference(archive, object, T::StaticClass(), true));
	return archive;
}
