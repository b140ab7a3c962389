#pragma once

#include "UObject/Class.h"
#include "UObject/ObjectTable.h"

/**
 * Iterates over all objects of a class and its subclasses. Skips default objects, and objects that are being loaded or destroyed.
 *
 * The iteration sometimes skips objects that are created while it runs. Can be used on the game thread, and on other threads that hold an
 * FGCScopeGuard.
 */
class ENGINE_API FObjectIterator
{
public:
	explicit FObjectIterator(const UClass* type, bool onlyValid = true);

	FObjectIterator& operator++()
	{
		Advance();
		return *this;
	}
	UObject* operator*() const { return Current; }
	UObject* operator->() const { return Current; }
	explicit operator bool() const { return Current != nullptr; }

protected:
	void Advance();

	const UClass* Type;
	UObject* Current = nullptr;
	int32 Index = -1;
	bool bOnlyValid;
};

template <typename T>
class TObjectIterator : public FObjectIterator
{
public:
	explicit TObjectIterator(bool onlyValid = true) : FObjectIterator(T::StaticClass(), onlyValid) {}

	T* operator*() const { return static_cast<T*>(Current); }
	T* operator->() const { return static_cast<T*>(Current); }
};

/**
 * Collects the objects of a class, except default objects and garbage. Use this instead of an iterator to create or destroy objects in a
 * loop.
 */
ENGINE_API void GetObjectsOfClass(const UClass* type, TArray<UObject*>& out, bool includeDerivedClasses = true);
