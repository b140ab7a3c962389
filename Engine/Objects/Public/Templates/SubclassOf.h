#pragma once

#include "Templates/TypeHash.h"
#include "UObject/Class.h"

/**
 * Reference to a class that is T or derives from T.
 *
 * Any class can be assigned. If the class does not derive from T, the reference counts as null when it is read, compared or hashed.
 */
template <typename T>
class TSubclassOf
{
public:
	TSubclassOf() = default;
	TSubclassOf(UClass* type) : Class(type) {}
	template <typename Derived>
	requires std::is_base_of_v<T, Derived> TSubclassOf(const TSubclassOf<Derived>& other) : Class(other.Get()) {}

	UClass* Get() const { return Class && Class->IsChildOf(T::StaticClass()) ? Class : nullptr; }
	operator UClass*() const { return Get(); }
	UClass* operator*() const { return Get(); }
	UClass* operator->() const { return Get(); }

	/** Returns null if there is no class. */
	T* GetDefaultObject() const
	{
		UClass* const valid = Get();
		return valid ? static_cast<T*>(valid->GetDefaultObject()) : nullptr;
	}

	/** Returns the assigned class, even if it does not derive from T. For archives and the garbage collector. */
	UClass*& GetStored() { return Class; }

	template <typename Other>
	bool operator==(const TSubclassOf<Other>& other) const
	{
		return Get() == other.Get();
	}
	/** Both overloads are needed. With only `const UClass*`, comparisons with a `UClass*` would be ambiguous. */
	bool operator==(UClass* other) const { return Get() == other; }
	bool operator==(const UClass* other) const { return Get() == other; }
	bool operator==(TYPE_OF_NULLPTR) const { return Get() == nullptr; }
	friend uint32 GetTypeHash(const TSubclassOf& value) { return PointerHash(value.Get()); }

private:
	UClass* Class = nullptr;
};
