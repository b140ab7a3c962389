#pragma once

#include "Templates/TypeHash.h"
#include "UObject/Class.h"

/**
 * A class that is T or below it.
 *
 * Any class may be stored and stays stored, but one that does not derive from T reads as null everywhere, also in comparisons
 * and hashes.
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

	/** The defaults of the class, or null without one. */
	T* GetDefaultObject() const
	{
		UClass* const valid = Get();
		return valid ? static_cast<T*>(valid->GetDefaultObject()) : nullptr;
	}

	/** The stored class as it is, for archives and the collector. */
	UClass*& GetStored() { return Class; }

	template <typename Other>
	bool operator==(const TSubclassOf<Other>& other) const
	{
		return Get() == other.Get();
	}
	/** Both forms, so that neither competes with comparing plain pointers. */
	bool operator==(UClass* other) const { return Get() == other; }
	bool operator==(const UClass* other) const { return Get() == other; }
	bool operator==(TYPE_OF_NULLPTR) const { return Get() == nullptr; }
	friend uint32 GetTypeHash(const TSubclassOf& value) { return PointerHash(value.Get()); }

private:
	UClass* Class = nullptr;
};
