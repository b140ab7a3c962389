#pragma once

#include "UObject/ObjectPtr.h"
#include "UObject/WeakObjectPtr.h"

/** Weak reference to an object of class T. See FWeakObjectPtr. T may be incomplete where a reference is only stored. */
template <typename T = UObject>
struct TWeakObjectPtr : FWeakObjectPtr
{
	using ElementType = T;

	constexpr TWeakObjectPtr() = default;
	constexpr TWeakObjectPtr(TYPE_OF_NULLPTR) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TWeakObjectPtr(U* object) : FWeakObjectPtr(object) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TWeakObjectPtr(const TObjectPtr<U>& object) : FWeakObjectPtr(object.Get()) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TWeakObjectPtr(const TWeakObjectPtr<U>& other) : FWeakObjectPtr(other) {}

	// The cast is valid even if T is incomplete here, because UObject is the first base class of all its subclasses.
	T* Get(bool evenIfGarbage = false) const { return reinterpret_cast<T*>(FWeakObjectPtr::Get(evenIfGarbage)); }
	T* GetEvenIfUnreachable() const { return reinterpret_cast<T*>(FWeakObjectPtr::GetEvenIfUnreachable()); }
	T* operator->() const { return Get(); }
	T& operator*() const { return *Get(); }
	explicit operator bool() const { return IsValid(); }

	template <typename U>
	friend bool operator==(const TWeakObjectPtr& a, const TWeakObjectPtr<U>& b)
	{
		return static_cast<const FWeakObjectPtr&>(a) == static_cast<const FWeakObjectPtr&>(b);
	}
	friend bool operator==(const TWeakObjectPtr& a, const UObjectBase* b)
	{
		return static_cast<const UObjectBase*>(a.FWeakObjectPtr::Get()) == b;
	}
	friend bool operator==(const TWeakObjectPtr& a, TYPE_OF_NULLPTR) { return !a.IsValid(); }
	friend constexpr uint32 GetTypeHash(const TWeakObjectPtr& pointer)
	{
		return GetTypeHash(static_cast<const FWeakObjectPtr&>(pointer));
	}
};
