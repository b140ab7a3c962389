#pragma once

#include "Misc/AssertionMacros.h"
#include "Templates/Atomic.h"
#include "Templates/TypeHash.h"
#include "Templates/Utility.h"

#include <new>

/** Whether shared pointers to the same object can be used on several threads. The object itself is not protected. */
enum class ESPMode : uint8
{
	NotThreadSafe,
	ThreadSafe,
};

template <typename T, ESPMode Mode = ESPMode::ThreadSafe>
class TSharedRef;
template <typename T, ESPMode Mode = ESPMode::ThreadSafe>
class TSharedPtr;
template <typename T, ESPMode Mode = ESPMode::ThreadSafe>
class TWeakPtr;
template <typename T, ESPMode Mode = ESPMode::ThreadSafe>
class TSharedFromThis;

namespace UE::SharedPointers
{
	/** Counts the shared and weak pointers to an object. Deleted when no pointer of either kind is left. */
	class FController
	{
	public:
		virtual ~FController() = default;
		virtual void DestroyObject() = 0;

		template <ESPMode Mode>
		void AddOwner()
		{
			Add<Mode>(Owners, 1);
		}
		/** Converts a weak pointer to a shared one: increments the number of owners. Returns false if the object no longer exists. */
		template <ESPMode Mode>
		bool TryAddOwner()
		{
			int32 owners = GetNumOwners();
			while (owners != 0 && !Owners.CompareExchange(owners, owners + 1, EMemoryOrder::Acquire))
			{
			}
			return owners != 0;
		}
		template <ESPMode Mode>
		void RemoveOwner()
		{
			if (Add<Mode>(Owners, -1) == 1)
			{
				DestroyObject();
				RemoveWatcher<Mode>();
			}
		}
		template <ESPMode Mode>
		void AddWatcher()
		{
			Add<Mode>(Watchers, 1);
		}
		template <ESPMode Mode>
		void RemoveWatcher()
		{
			if (Add<Mode>(Watchers, -1) == 1)
			{
				delete this;
			}
		}
		int32 GetNumOwners() const { return Owners.Load(EMemoryOrder::Relaxed); }

	private:
		/** Returns the previous count. */
		template <ESPMode Mode>
		static FORCEINLINE int32 Add(TAtomic<int32>& count, int32 change)
		{
			if constexpr (Mode == ESPMode::ThreadSafe)
			{
				return count.FetchAdd(change, EMemoryOrder::AcquireRelease);
			}
			else
			{
				const int32 before = count.Load(EMemoryOrder::Relaxed);
				count.Store(before + change, EMemoryOrder::Relaxed);
				return before;
			}
		}

		TAtomic<int32> Owners = 1;
		/** Number of weak pointers, plus one while there are any shared pointers. */
		TAtomic<int32> Watchers = 1;
	};

	/** Reference counter of an object that was allocated separately. */
	template <typename T, typename Deleter>
	class TControllerWithDeleter final : public FController
	{
	public:
		TControllerWithDeleter(T* object, Deleter deleter) : Object(object), Delete(static_cast<Deleter&&>(deleter)) {}
		void DestroyObject() override { Delete(Object); }

	private:
		T* Object;
		[[no_unique_address]] Deleter Delete;
	};

	/** Reference counter that contains the object, so that both need only one allocation. */
	template <typename T>
	class TControllerWithObject final : public FController
	{
	public:
		template <typename... Args>
		explicit TControllerWithObject(Args&&... args)
		{
			::new (static_cast<void*>(Memory)) T(static_cast<Args&&>(args)...);
		}
		void DestroyObject() override { Get()->~T(); }
		T* Get() { return reinterpret_cast<T*>(Memory); }

	private:
		alignas(T) uint8 Memory[sizeof(T)];
	};

	/** Result of MakeShareable, from which a shared pointer is constructed. */
	template <typename T>
	struct TNewObject
	{
		T* Object;
		FController* Controller;
	};

	struct FPointerAccess;

	/** Lets an object that derives from TSharedFromThis create shared pointers to itself. The overload for other objects does nothing. */
	template <ESPMode Mode, typename T>
	void EnableSharedFromThis(FController* controller, const TSharedFromThis<T, Mode>* object)
	{
		object->SetController(controller);
	}
	template <ESPMode Mode>
	void EnableSharedFromThis(FController*, ...)
	{
	}
}

/** Shared pointer that is never null. See TSharedPtr. */
template <typename T, ESPMode Mode>
class TSharedRef
{
public:
	using ElementType = T;

	/** Takes ownership of an object that was created with `new`. */
	template <CPointerConvertible<T> U>
	explicit TSharedRef(U* object) : TSharedRef(MakeShareable(object))
	{
	}
	template <CPointerConvertible<T> U>
	TSharedRef(const UE::SharedPointers::TNewObject<U>& made) : Object(made.Object), Controller(made.Controller)
	{
		check(made.Object != nullptr);
		UE::SharedPointers::EnableSharedFromThis<Mode>(Controller, made.Object);
	}
	TSharedRef(const TSharedRef& other) : TSharedRef(other.Object, other.Controller) {}
	template <CPointerConvertible<T> U>
	TSharedRef(const TSharedRef<U, Mode>& other) : TSharedRef(other.Object, other.Controller)
	{
	}
	~TSharedRef() { Controller->template RemoveOwner<Mode>(); }
	TSharedRef& operator=(TSharedRef other) noexcept
	{
		::Swap(Object, other.Object);
		::Swap(Controller, other.Controller);
		return *this;
	}

	FORCEINLINE T& Get() const { return *Object; }
	FORCEINLINE T* operator->() const { return Object; }
	FORCEINLINE T& operator*() const { return *Object; }
	TSharedPtr<T, Mode> ToSharedPtr() const { return *this; }
	int32 GetSharedReferenceCount() const { return Controller->GetNumOwners(); }

	template <typename U>
	friend bool operator==(const TSharedRef& a, const TSharedRef<U, Mode>& b)
	{
		return &a.Get() == &b.Get();
	}
	friend uint32 GetTypeHash(const TSharedRef& pointer) { return PointerHash(pointer.Object); }

private:
	template <typename U, ESPMode>
	friend class TSharedRef;
	template <typename U, ESPMode>
	friend class TSharedPtr;
	template <typename U, ESPMode>
	friend class TWeakPtr;
	friend UE::SharedPointers::FPointerAccess;

	TSharedRef(T* object, UE::SharedPointers::FController* controller) : Object(object), Controller(controller)
	{
		Controller->template AddOwner<Mode>();
	}

	T* Object;
	UE::SharedPointers::FController* Controller;
};

/**
 * Shared pointer, which may be null. The object is destroyed with its last shared pointer. Dereferencing null is fatal.
 *
 * Create objects with MakeShared, or pass an object from `new` to MakeShareable. Two pointers to the same object are equal.
 */
template <typename T, ESPMode Mode>
class TSharedPtr
{
public:
	using ElementType = T;

	TSharedPtr() = default;
	TSharedPtr(TYPE_OF_NULLPTR) {}
	/** Takes ownership of an object created with `new`. */
	template <CPointerConvertible<T> U>
	explicit TSharedPtr(U* object) : TSharedPtr(MakeShareable(object))
	{
	}
	template <CPointerConvertible<T> U>
	TSharedPtr(const UE::SharedPointers::TNewObject<U>& made) : Object(made.Object), Controller(made.Controller)
	{
		if (Object)
		{
			UE::SharedPointers::EnableSharedFromThis<Mode>(Controller, made.Object);
		}
	}
	TSharedPtr(const TSharedPtr& other) : TSharedPtr(other.Object, other.Controller) {}
	TSharedPtr(TSharedPtr&& other) noexcept
		: Object(Exchange(other.Object, nullptr)), Controller(Exchange(other.Controller, nullptr))
	{
	}
	template <CPointerConvertible<T> U>
	TSharedPtr(const TSharedPtr<U, Mode>& other) : TSharedPtr(other.Object, other.Controller)
	{
	}
	template <CPointerConvertible<T> U>
	TSharedPtr(TSharedPtr<U, Mode>&& other) noexcept
		: Object(Exchange(other.Object, nullptr)), Controller(Exchange(other.Controller, nullptr))
	{
	}
	template <CPointerConvertible<T> U>
	TSharedPtr(const TSharedRef<U, Mode>& other) : TSharedPtr(other.Object, other.Controller)
	{
	}
	~TSharedPtr()
	{
		if (Controller)
		{
			Controller->template RemoveOwner<Mode>();
		}
	}
	TSharedPtr& operator=(TSharedPtr other) noexcept
	{
		::Swap(Object, other.Object);
		::Swap(Controller, other.Controller);
		return *this;
	}

	FORCEINLINE T* Get() const { return Object; }
	FORCEINLINE bool IsValid() const { return Object != nullptr; }
	FORCEINLINE explicit operator bool() const { return IsValid(); }
	FORCEINLINE T* operator->() const
	{
		check(IsValid());
		return Object;
	}
	FORCEINLINE T& operator*() const
	{
		check(IsValid());
		return *Object;
	}
	/** Fatal if the pointer is null. */
	TSharedRef<T, Mode> ToSharedRef() const
	{
		check(IsValid());
		return TSharedRef<T, Mode>(Object, Controller);
	}
	void Reset() { *this = nullptr; }
	int32 GetSharedReferenceCount() const { return Controller ? Controller->GetNumOwners() : 0; }

	template <typename U>
	friend bool operator==(const TSharedPtr& a, const TSharedPtr<U, Mode>& b)
	{
		return a.Get() == b.Get();
	}
	template <typename U>
	friend bool operator==(const TSharedPtr& a, const TSharedRef<U, Mode>& b)
	{
		return a.Get() == &b.Get();
	}
	friend bool operator==(const TSharedPtr& a, TYPE_OF_NULLPTR) { return !a.Object; }
	friend uint32 GetTypeHash(const TSharedPtr& pointer) { return PointerHash(pointer.Object); }

private:
	template <typename U, ESPMode>
	friend class TSharedPtr;
	template <typename U, ESPMode>
	friend class TWeakPtr;
	friend UE::SharedPointers::FPointerAccess;

	TSharedPtr(T* object, UE::SharedPointers::FController* controller) : Object(object), Controller(controller)
	{
		if (Controller)
		{
			Controller->template AddOwner<Mode>();
		}
	}

	T* Object = nullptr;
	UE::SharedPointers::FController* Controller = nullptr;
};

/** Weak pointer, which does not keep its object alive. `Pin` returns null if the object no longer exists. */
template <typename T, ESPMode Mode>
class TWeakPtr
{
public:
	using ElementType = T;

	TWeakPtr() = default;
	TWeakPtr(TYPE_OF_NULLPTR) {}
	TWeakPtr(const TWeakPtr& other) : TWeakPtr(other.Object, other.Controller) {}
	TWeakPtr(TWeakPtr&& other) noexcept : Object(Exchange(other.Object, nullptr)), Controller(Exchange(other.Controller, nullptr))
	{
	}
	template <CPointerConvertible<T> U>
	TWeakPtr(const TWeakPtr<U, Mode>& other) : TWeakPtr(other.Object, other.Controller)
	{
	}
	template <CPointerConvertible<T> U>
	TWeakPtr(const TSharedPtr<U, Mode>& other) : TWeakPtr(other.Object, other.Controller)
	{
	}
	template <CPointerConvertible<T> U>
	TWeakPtr(const TSharedRef<U, Mode>& other) : TWeakPtr(other.Object, other.Controller)
	{
	}
	~TWeakPtr()
	{
		if (Controller)
		{
			Controller->template RemoveWatcher<Mode>();
		}
	}
	TWeakPtr& operator=(TWeakPtr other) noexcept
	{
		::Swap(Object, other.Object);
		::Swap(Controller, other.Controller);
		return *this;
	}

	TSharedPtr<T, Mode> Pin() const
	{
		TSharedPtr<T, Mode> pinned;
		if (Controller && Controller->template TryAddOwner<Mode>())
		{
			pinned.Object = Object;
			pinned.Controller = Controller;
		}
		return pinned;
	}
	bool IsValid() const { return Controller && Controller->GetNumOwners() > 0; }
	void Reset() { *this = nullptr; }
	bool HasSameObject(const void* other) const { return Pin().Get() == other; }

	/** Returns true if both pointers point to the same object, even if it was already destroyed. */
	template <typename U>
	friend bool operator==(const TWeakPtr& a, const TWeakPtr<U, Mode>& b)
	{
		return a.Controller == b.Controller;
	}
	friend bool operator==(const TWeakPtr& a, TYPE_OF_NULLPTR) { return !a.IsValid(); }
	friend uint32 GetTypeHash(const TWeakPtr& pointer) { return PointerHash(pointer.Controller); }

private:
	template <typename U, ESPMode>
	friend class TWeakPtr;
	template <typename U, ESPMode>
	friend class TSharedFromThis;

	TWeakPtr(T* object, UE::SharedPointers::FController* controller) : Object(object), Controller(controller)
	{
		if (Controller)
		{
			Controller->template AddWatcher<Mode>();
		}
	}

	T* Object = nullptr;
	UE::SharedPointers::FController* Controller = nullptr;
};

/** Base class of objects that create shared pointers to themselves. A shared pointer to the object must already exist. */
template <typename T, ESPMode Mode>
class TSharedFromThis
{
public:
	TSharedRef<T, Mode> AsShared() { return WeakThis.Pin().ToSharedRef(); }
	TSharedRef<const T, Mode> AsShared() const { return WeakThis.Pin().ToSharedRef(); }
	TWeakPtr<T, Mode> AsWeak() { return WeakThis; }
	TWeakPtr<const T, Mode> AsWeak() const { return WeakThis; }

protected:
	TSharedFromThis() = default;
	/** Does not copy WeakThis, because the copy is another object with its own shared pointers. */
	TSharedFromThis(const TSharedFromThis&) {}
	TSharedFromThis& operator=(const TSharedFromThis&) { return *this; }
	~TSharedFromThis() = default;

private:
	template <ESPMode OtherMode, typename U>
	friend void UE::SharedPointers::EnableSharedFromThis(
		UE::SharedPointers::FController* controller, const TSharedFromThis<U, OtherMode>* object);

	void SetController(UE::SharedPointers::FController* controller) const
	{
		if (!WeakThis.IsValid())
		{
			WeakThis = TWeakPtr<T, Mode>(const_cast<T*>(static_cast<const T*>(this)), controller);
		}
	}

	mutable TWeakPtr<T, Mode> WeakThis;
};

namespace UE::SharedPointers
{
	struct FPointerAccess
	{
		/** MakePtr and MakeRef return a shared pointer that uses the reference count of an existing `controller`. */
		template <typename To, ESPMode Mode>
		static TSharedPtr<To, Mode> MakePtr(To* object, FController* controller)
		{
			return TSharedPtr<To, Mode>(object, controller);
		}
		template <typename To, ESPMode Mode>
		static TSharedRef<To, Mode> MakeRef(To* object, FController* controller)
		{
			return TSharedRef<To, Mode>(object, controller);
		}
		template <typename Pointer>
		static FController* GetController(const Pointer& pointer)
		{
			return pointer.Controller;
		}
	};
}

/** Takes ownership of an object created with `new`. Assign the result to a shared pointer immediately. */
template <typename T, typename Deleter>
UE::SharedPointers::TNewObject<T> MakeShareable(T* object, Deleter deleter)
{
	return {object,
		object ? new UE::SharedPointers::TControllerWithDeleter<T, Deleter>(object, static_cast<Deleter&&>(deleter)) : nullptr};
}
template <typename T>
UE::SharedPointers::TNewObject<T> MakeShareable(T* object)
{
	return MakeShareable(object, [](T* ended) { delete ended; });
}

template <typename T, ESPMode Mode = ESPMode::ThreadSafe, typename... Args>
TSharedRef<T, Mode> MakeShared(Args&&... args)
{
	auto* const controller = new UE::SharedPointers::TControllerWithObject<std::remove_const_t<T>>(static_cast<Args&&>(args)...);
	return UE::SharedPointers::TNewObject<T>{controller->Get(), controller};
}

template <typename To, typename From, ESPMode Mode>
TSharedPtr<To, Mode> StaticCastSharedPtr(const TSharedPtr<From, Mode>& pointer)
{
	using Access = UE::SharedPointers::FPointerAccess;
	return Access::MakePtr<To, Mode>(static_cast<To*>(pointer.Get()), Access::GetController(pointer));
}
template <typename To, typename From, ESPMode Mode>
TSharedRef<To, Mode> StaticCastSharedRef(const TSharedRef<From, Mode>& pointer)
{
	using Access = UE::SharedPointers::FPointerAccess;
	return Access::MakeRef<To, Mode>(static_cast<To*>(&pointer.Get()), Access::GetController(pointer));
}
template <typename To, typename From, ESPMode Mode>
TSharedRef<To, Mode> ConstCastSharedRef(const TSharedRef<From, Mode>& pointer)
{
	using Access = UE::SharedPointers::FPointerAccess;
	return Access::MakeRef<To, Mode>(const_cast<To*>(&pointer.Get()), Access::GetController(pointer));
}

template <typename T, ESPMode Mode>
struct TIsTriviallyRelocatable<TSharedRef<T, Mode>> : std::true_type
{
};
template <typename T, ESPMode Mode>
struct TIsTriviallyRelocatable<TSharedPtr<T, Mode>> : std::true_type
{
};
template <typename T, ESPMode Mode>
struct TIsTriviallyRelocatable<TWeakPtr<T, Mode>> : std::true_type
{
};
