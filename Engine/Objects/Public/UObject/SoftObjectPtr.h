#pragma once

#include "UObject/Object.h"
#include "UObject/SoftObjectPath.h"
#include "UObject/WeakObjectPtrTemplates.h"

/**
 * Reference that stores the path of an object. After the object was found, it is cached. The object need not be loaded.
 *
 * Two references are equal if their paths are equal. Any thread may call Get.
 */
struct ENGINE_API FSoftObjectPtr
{
	FSoftObjectPtr() = default;
	explicit FSoftObjectPtr(const FSoftObjectPath& path) : Path(path) {}
	explicit FSoftObjectPtr(const UObject* object) : Path(object), Cache(FWeakObjectPtr(object)) {}
	explicit FSoftObjectPtr(const UClass* type);
	FSoftObjectPtr(const FSoftObjectPtr& other) : Path(other.Path), Cache(other.Cache.Load(EMemoryOrder::Relaxed)) {}
	FSoftObjectPtr(FSoftObjectPtr&& other) : Path(MoveTemp(other.Path)), Cache(other.Cache.Load(EMemoryOrder::Relaxed)) {}
	FSoftObjectPtr& operator=(const FSoftObjectPtr& other)
	{
		Path = other.Path;
		Cache.Store(other.Cache.Load(EMemoryOrder::Relaxed), EMemoryOrder::Relaxed);
		return *this;
	}
	FSoftObjectPtr& operator=(const FSoftObjectPath& path) { return *this = FSoftObjectPtr(path); }
	FSoftObjectPtr& operator=(const UObject* object) { return *this = FSoftObjectPtr(object); }

	/** Returns the object only if it is already in memory. */
	UObject* Get() const
	{
		UObject* const known = Cache.Load(EMemoryOrder::Relaxed).Get();
		return known || Path.IsNull() ? known : Find();
	}
	/** Returns the object, and loads it if necessary. Null if it cannot be loaded. Game thread only. */
	UObject* LoadSynchronous() const;

	const FSoftObjectPath& ToSoftObjectPath() const { return Path; }
	const FSoftObjectPath& GetUniqueID() const { return Path; }
	FString ToString() const { return Path.ToString(); }
	FString GetLongPackageName() const { return Path.GetLongPackageName(); }
	FString GetAssetName() const { return Path.GetAssetName(); }

	bool IsNull() const { return Path.IsNull(); }
	bool IsValid() const { return Get() != nullptr; }
	/** Returns true if the path is set, but its object is not in memory. */
	bool IsPending() const { return !IsNull() && !IsValid(); }
	void Reset() { *this = FSoftObjectPtr(); }

	friend bool operator==(const FSoftObjectPtr& a, const FSoftObjectPtr& b) { return a.Path == b.Path; }
	friend bool operator==(const FSoftObjectPtr& a, TYPE_OF_NULLPTR) { return a.IsNull(); }
	friend uint32 GetTypeHash(const FSoftObjectPtr& pointer) { return GetTypeHash(pointer.Path); }

protected:
	/** Returns `object` if it is `base` or a class derived from it, otherwise null. */
	static UClass* CastToClass(UObject* object, const UClass* base);

private:
	UObject* Find() const;

	FSoftObjectPath Path;
	mutable TAtomic<FWeakObjectPtr> Cache{FWeakObjectPtr()};
};

/** Soft reference to an object of class T. Counts as null if the object has another class. */
template <typename T = UObject>
struct TSoftObjectPtr : FSoftObjectPtr
{
	using ElementType = T;

	TSoftObjectPtr() = default;
	TSoftObjectPtr(TYPE_OF_NULLPTR) {}
	explicit TSoftObjectPtr(const FSoftObjectPath& path) : FSoftObjectPtr(path) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TSoftObjectPtr(U* object) : FSoftObjectPtr(object) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TSoftObjectPtr(const TObjectPtr<U>& object) : FSoftObjectPtr(object.Get()) {}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TSoftObjectPtr(const TSoftObjectPtr<U>& other) : FSoftObjectPtr(other) {}
	/** Assigns a path. A template, so that it accepts only an FSoftObjectPath, and no values that convert to one. */
	template <typename Path>
	requires std::is_same_v<Path, FSoftObjectPath> TSoftObjectPtr& operator=(const Path& path)
	{
		FSoftObjectPtr::operator=(path);
		return *this;
	}

	T* Get() const { return CastTo(FSoftObjectPtr::Get()); }
	T* LoadSynchronous() const { return CastTo(FSoftObjectPtr::LoadSynchronous()); }
	bool IsValid() const { return Get() != nullptr; }
	bool IsPending() const { return !IsNull() && !IsValid(); }
	explicit operator bool() const { return IsValid(); }
	T* operator->() const { return Get(); }
	T& operator*() const { return *Get(); }

private:
	static T* CastTo(UObject* object)
	{
		return object && object->IsA(std::remove_const_t<T>::StaticClass()) ? static_cast<T*>(object) : nullptr;
	}
};

/** Soft reference to T or a class derived from it. Counts as null if the path leads to anything else. */
template <typename T = UObject>
struct TSoftClassPtr : FSoftObjectPtr
{
	TSoftClassPtr() = default;
	TSoftClassPtr(TYPE_OF_NULLPTR) {}
	explicit TSoftClassPtr(const FSoftObjectPath& path) : FSoftObjectPtr(path) {}
	/** Accepts UClass* and TSubclassOf. */
	template <typename Class>
	requires std::is_convertible_v<Class, const UClass*> TSoftClassPtr(const Class& type)
		: FSoftObjectPtr(static_cast<const UClass*>(type))
	{
	}
	template <typename U>
	requires std::is_convertible_v<U*, T*> TSoftClassPtr(const TSoftClassPtr<U>& other) : FSoftObjectPtr(other) {}
	/** Assigns a path. A template, so that it accepts only an FSoftObjectPath, and no values that convert to one. */
	template <typename Path>
	requires std::is_same_v<Path, FSoftObjectPath> TSoftClassPtr& operator=(const Path& path)
	{
		FSoftObjectPtr::operator=(path);
		return *this;
	}

	UClass* Get() const { return CastToClass(FSoftObjectPtr::Get(), T::StaticClass()); }
	UClass* LoadSynchronous() const { return CastToClass(FSoftObjectPtr::LoadSynchronous(), T::StaticClass()); }
	bool IsValid() const { return Get() != nullptr; }
	bool IsPending() const { return !IsNull() && !IsValid(); }
	explicit operator bool() const { return IsValid(); }
	UClass* operator->() const { return Get(); }
	UClass* operator*() const { return Get(); }
};
