#pragma once

#include "Containers/Array.h"
#include "Delegates/DelegateHandle.h"
#include "Templates/Function.h"
#include "Templates/SharedPointer.h"

class UObject;
struct FWeakObjectPtr;

// Callbacks that are bound at run time. A TDelegate has one listener, a TMulticastDelegate has any number.
//
// A listener consists of a function and its owner. If the owner is a UObject or is held by a shared pointer, the delegate does not keep it
// alive. The listener is skipped once such an owner is destroyed. Raw owners must unbind before they are destroyed. Functions can be bound
// with extra arguments, which are passed after the arguments of the call.

namespace UE::Delegates
{
	/** Owner type of listeners without an owner: functions and lambdas. */
	struct FNoOwner
	{
		bool Pin() const { return true; }
		const void* GetAddress() const { return nullptr; }
		UObject* GetObject() const { return nullptr; }
	};

	struct FRawOwner
	{
		const void* Address;

		bool Pin() const { return true; }
		const void* GetAddress() const { return Address; }
		UObject* GetObject() const { return nullptr; }
	};

	/** Owner held by a shared pointer. Pin keeps the owner alive during a call. */
	template <typename T, ESPMode Mode>
	struct TSharedOwner
	{
		TWeakPtr<T, Mode> Weak;
		const void* Address;

		TSharedPtr<T, Mode> Pin() const { return Weak.Pin(); }
		const void* GetAddress() const { return Address; }
		UObject* GetObject() const { return nullptr; }
	};

	/** Weak reference to a UObject. The condition is always true. It lets this header compile while FWeakObjectPtr is only declared. */
	template <typename T>
	struct TObjectOwner
	{
		std::conditional_t<(sizeof(T) > 0), FWeakObjectPtr, T> Weak;

		UObject* Pin() const { return Weak.Get(); }
		const void* GetAddress() const { return Weak.Get(true); }
		UObject* GetObject() const { return Weak.Get(); }
	};

	/** A listener with its owner. Copies of a delegate share it. A running call keeps it alive. */
	template <typename Result, typename... Args>
	class TBinding
	{
	public:
		explicit TBinding(FDelegateHandle handle) : Handle(handle) {}
		virtual ~TBinding() = default;

		virtual bool IsSafeToExecute() const = 0;
		virtual const void* GetOwner() const = 0;
		virtual UObject* GetObject() const = 0;
		virtual Result Execute(Args&&... args) = 0;
		/** Calls the listener unless its owner was destroyed. Returns true if the listener was called. */
		virtual bool ExecuteIfSafe(Args&&... args) = 0;

		void AddRef() { NumRefs.FetchAdd(1, EMemoryOrder::Relaxed); }
		void Release()
		{
			if (NumRefs.FetchSub(1, EMemoryOrder::AcquireRelease) == 1)
			{
				delete this;
			}
		}

		const FDelegateHandle Handle;

	private:
		TAtomic<int32> NumRefs = 1;
	};

	template <typename Owner, typename Callable, typename Result, typename... Args>
	class TBindingTo final : public TBinding<Result, Args...>
	{
		using Super = TBinding<Result, Args...>;

	public:
		TBindingTo(FDelegateHandle handle, const Owner& owner, Callable callable)
			: Super(handle), ListenerOwner(owner), Listener(static_cast<Callable&&>(callable))
		{
		}

		bool IsSafeToExecute() const override { return bool(ListenerOwner.Pin()); }
		const void* GetOwner() const override { return ListenerOwner.GetAddress(); }
		UObject* GetObject() const override { return ListenerOwner.GetObject(); }
		Result Execute(Args&&... args) override
		{
			const auto pinned = ListenerOwner.Pin();
			check(pinned);
			return Functions::Call<Result, Callable, Args...>(&Listener, static_cast<Args&&>(args)...);
		}
		bool ExecuteIfSafe(Args&&... args) override
		{
			if (const auto pinned = ListenerOwner.Pin())
			{
				(void)Functions::Call<Result, Callable, Args...>(&Listener, static_cast<Args&&>(args)...);
				return true;
			}
			return false;
		}

	private:
		[[no_unique_address]] Owner ListenerOwner;
		Callable Listener;
	};

	/** Returns a function object that passes its own arguments to `function`, followed by the bound arguments. */
	template <typename Function, typename... Bound>
	auto BindArguments(Function function, Bound&&... bound)
	{
		return [function, ... bound = std::decay_t<Bound>(static_cast<Bound&&>(bound))](auto&&... args) mutable -> decltype(auto)
		{ return Invoke(function, static_cast<decltype(args)&&>(args)..., bound...); };
	}
	template <typename T, typename Method, typename... Bound>
	auto BindMethod(T* object, Method method, Bound&&... bound)
	{
		return [object, method, ... bound = std::decay_t<Bound>(static_cast<Bound&&>(bound))](
				   auto&&... args) mutable -> decltype(auto)
		{ return (object->*method)(static_cast<decltype(args)&&>(args)..., bound...); };
	}
}

template <typename Signature>
class TDelegate;
template <typename Signature>
class TMulticastDelegate;

/** Delegate with at most one listener. Copies share the listener, but binding or unbinding one copy does not change the others. */
template <typename Result, typename... Args>
class TDelegate<Result(Args...)>
{
public:
	TDelegate() = default;
	TDelegate(TYPE_OF_NULLPTR) {}
	TDelegate(const TDelegate& other) : Binding(other.Binding)
	{
		if (Binding)
		{
			Binding->AddRef();
		}
	}
	TDelegate(TDelegate&& other) noexcept : Binding(Exchange(other.Binding, nullptr)) {}
	~TDelegate()
	{
		if (Binding)
		{
			Binding->Release();
		}
	}
	TDelegate& operator=(TDelegate other) noexcept
	{
		::Swap(Binding, other.Binding);
		return *this;
	}

	// Functions that create a delegate with a listener. The matching Bind functions change this delegate instead.

	/** Binds a method of a UObject. The delegate does not keep the object alive. */
	template <typename T, CMethod Method, typename... Bound>
	static TDelegate CreateUObject(T* object, Method method, Bound&&... bound)
	{
		return Make(
			UE::Delegates::TObjectOwner<T>{object}, UE::Delegates::BindMethod(object, method, static_cast<Bound&&>(bound)...));
	}
	/** Binds a lambda that is called only while `object` exists. */
	template <typename T, typename Lambda, typename... Bound>
	static TDelegate CreateWeakLambda(T* object, Lambda&& lambda, Bound&&... bound)
	{
		return Make(UE::Delegates::TObjectOwner<T>{object},
			UE::Delegates::BindArguments(static_cast<Lambda&&>(lambda), static_cast<Bound&&>(bound)...));
	}
	template <typename Lambda, typename... Bound>
	static TDelegate CreateLambda(Lambda&& lambda, Bound&&... bound)
	{
		return Make(UE::Delegates::FNoOwner(),
			UE::Delegates::BindArguments(static_cast<Lambda&&>(lambda), static_cast<Bound&&>(bound)...));
	}
	template <typename Function, typename... Bound>
	static TDelegate CreateStatic(Function* function, Bound&&... bound)
	{
		return CreateLambda(function, static_cast<Bound&&>(bound)...);
	}
	/** Binds a method of any C++ object. The object must unbind the method before it is destroyed. */
	template <typename T, CMethod Method, typename... Bound>
	static TDelegate CreateRaw(T* object, Method method, Bound&&... bound)
	{
		return Make(UE::Delegates::FRawOwner{object}, UE::Delegates::BindMethod(object, method, static_cast<Bound&&>(bound)...));
	}
	/** Binds a method of an object that is held by a shared pointer. The delegate does not keep the object alive. */
	template <typename T, ESPMode Mode, typename Method, typename... Bound>
	static TDelegate CreateSP(const TSharedRef<T, Mode>& object, Method method, Bound&&... bound)
	{
		T* const address = &object.Get();
		return Make(UE::Delegates::TSharedOwner<T, Mode>{object, address},
			UE::Delegates::BindMethod(address, method, static_cast<Bound&&>(bound)...));
	}
	/** Binds a method of an object that is held by a shared pointer. Used by the object itself: CreateSP(this, ...). */
	template <typename T, CMethod Method, typename... Bound>
	static TDelegate CreateSP(T* object, Method method, Bound&&... bound)
	{
		return CreateSP(StaticCastSharedRef<T>(object->AsShared()), method, static_cast<Bound&&>(bound)...);
	}

	template <typename... Params>
	void BindUObject(Params&&... params)
	{
		*this = CreateUObject(static_cast<Params&&>(params)...);
	}
	template <typename... Params>
	void BindWeakLambda(Params&&... params)
	{
		*this = CreateWeakLambda(static_cast<Params&&>(params)...);
	}
	template <typename... Params>
	void BindLambda(Params&&... params)
	{
		*this = CreateLambda(static_cast<Params&&>(params)...);
	}
	template <typename... Params>
	void BindSP(Params&&... params)
	{
		*this = CreateSP(static_cast<Params&&>(params)...);
	}
	void Unbind() { *this = nullptr; }

	/** Returns true if there is a listener and its owner still exists. */
	bool IsBound() const { return Binding && Binding->IsSafeToExecute(); }
	bool IsBoundToObject(const void* object) const { return Binding && object && Binding->GetOwner() == object; }
	/** Returns the owner if it is a UObject, otherwise null. */
	UObject* GetUObject() const { return Binding ? Binding->GetObject() : nullptr; }
	FDelegateHandle GetHandle() const { return Binding ? Binding->Handle : FDelegateHandle(); }

	/** Calls the listener, which may unbind or replace this delegate. Fatal if there is no listener. */
	Result Execute(Args... args) const
	{
		check(IsBound());
		const TDelegate held(*this);
		return held.Binding->Execute(static_cast<Args&&>(args)...);
	}
	/** Returns true if the listener was called. */
	bool ExecuteIfBound(Args... args) const
	{
		const TDelegate held(*this);
		return held.Binding && held.Binding->ExecuteIfSafe(static_cast<Args&&>(args)...);
	}

private:
	template <typename Signature>
	friend class TMulticastDelegate;
	using BindingType = UE::Delegates::TBinding<Result, Args...>;

	template <typename Owner, typename Callable>
	static TDelegate Make(const Owner& owner, Callable&& callable)
	{
		TDelegate result;
		result.Binding = new UE::Delegates::TBindingTo<Owner, std::decay_t<Callable>, Result, Args...>(
			FDelegateHandle(FDelegateHandle::GenerateNewHandle), owner, static_cast<Callable&&>(callable));
		return result;
	}

	BindingType* Binding = nullptr;
};

/**
 * Delegate with any number of listeners. The last one is called first. Listeners may change, call or destroy the delegate during a call.
 * New listeners are first called in the next call. Not thread-safe.
 */
template <typename... Args>
class TMulticastDelegate<void(Args...)>
{
public:
	using FDelegate = TDelegate<void(Args...)>;

	TMulticastDelegate() = default;
	TMulticastDelegate(const TMulticastDelegate& other)
	{
		if (other.List)
		{
			for (BindingType* binding : other.List->Bindings)
			{
				if (binding)
				{
					binding->AddRef();
					Append(binding);
				}
			}
		}
	}
	TMulticastDelegate(TMulticastDelegate&& other) noexcept : List(Exchange(other.List, nullptr)) {}
	~TMulticastDelegate()
	{
		if (List)
		{
			List->Clear();
			List->Release();
		}
	}
	TMulticastDelegate& operator=(TMulticastDelegate other) noexcept
	{
		::Swap(List, other.List);
		return *this;
	}

	/** Adds the function bound to `delegate`. Returns an invalid handle if `delegate` is unbound. */
	FDelegateHandle Add(FDelegate delegate)
	{
		if (!delegate.IsBound())
		{
			return FDelegateHandle();
		}
		BindingType* const binding = Exchange(delegate.Binding, nullptr);
		Append(binding);
		return binding->Handle;
	}
	template <typename... Params>
	FDelegateHandle AddUObject(Params&&... params)
	{
		return Add(FDelegate::CreateUObject(static_cast<Params&&>(params)...));
	}
	template <typename... Params>
	FDelegateHandle AddWeakLambda(Params&&... params)
	{
		return Add(FDelegate::CreateWeakLambda(static_cast<Params&&>(params)...));
	}
	template <typename... Params>
	FDelegateHandle AddLambda(Params&&... params)
	{
		return Add(FDelegate::CreateLambda(static_cast<Params&&>(params)...));
	}
	template <typename... Params>
	FDelegateHandle AddStatic(Params&&... params)
	{
		return Add(FDelegate::CreateStatic(static_cast<Params&&>(params)...));
	}
	template <typename... Params>
	FDelegateHandle AddRaw(Params&&... params)
	{
		return Add(FDelegate::CreateRaw(static_cast<Params&&>(params)...));
	}
	template <typename... Params>
	FDelegateHandle AddSP(Params&&... params)
	{
		return Add(FDelegate::CreateSP(static_cast<Params&&>(params)...));
	}

	bool Remove(FDelegateHandle handle)
	{
		return List && handle.IsValid() &&
			   List->RemoveWhere([handle](const BindingType& binding) { return binding.Handle == handle; }) != 0;
	}
	/** Removes all listeners of `owner`, and of destroyed owners. Returns how many belonged to `owner`. */
	int32 RemoveAll(const void* owner)
	{
		int32 removed = 0;
		if (List)
		{
			List->RemoveWhere(
				[owner, &removed](const BindingType& binding)
				{
					const bool isOwners = owner && binding.GetOwner() == owner;
					removed += isOwners;
					return isOwners || !binding.IsSafeToExecute();
				});
		}
		return removed;
	}
	void Clear()
	{
		if (List)
		{
			List->Clear();
		}
	}

	/** Returns true if there is a listener whose owner still exists. */
	bool IsBound() const
	{
		return HasWhere([](const BindingType& binding) { return binding.IsSafeToExecute(); });
	}
	bool IsBoundToObject(const void* owner) const
	{
		return owner && HasWhere([owner](const BindingType& binding) { return binding.GetOwner() == owner; });
	}

	void Broadcast(Args... args) const
	{
		if (!List)
		{
			return;
		}
		FListeners& listeners = *List;
		const FCall call(listeners);
		for (int32 index = listeners.Bindings.Num(); index-- > 0;)
		{
			BindingType* const binding = listeners.Bindings[index];
			// Copies arguments passed by value, so that no listener can change them for the next one.
			if (binding && !binding->ExecuteIfSafe(static_cast<Args>(args)...))
			{
				listeners.End(index);
			}
		}
	}

private:
	using BindingType = UE::Delegates::TBinding<void, Args...>;

	/** Listeners of the delegate. Allocated separately, because a listener may destroy the delegate during a call. */
	struct FListeners
	{
		/** Listeners in the order in which they were bound. A listener that was removed during a call is replaced with null. */
		TArray<BindingType*> Bindings;
		/** Listeners that were removed during a call and may still be running. */
		TArray<BindingType*> Ended;
		int32 NumCalls = 0;
		/** Number of references: one for the delegate, and one for each running call. */
		int32 NumRefs = 1;

		void Release()
		{
			if (--NumRefs == 0)
			{
				delete this;
			}
		}
		void End(int32 index)
		{
			if (BindingType* const binding = Exchange(Bindings[index], nullptr))
			{
				Ended.Add(binding);
			}
		}
		template <typename Predicate>
		int32 RemoveWhere(Predicate predicate)
		{
			const FCall call(*this);
			int32 removed = 0;
			for (int32 index = 0; index < Bindings.Num(); ++index)
			{
				if (Bindings[index] && predicate(*Bindings[index]))
				{
					End(index);
					++removed;
				}
			}
			return removed;
		}
		void Clear()
		{
			RemoveWhere([](const BindingType&) { return true; });
		}
	};

	/** A running call of the delegate. Listeners removed during a call become null, and are erased after the last call. */
	class FCall
	{
	public:
		explicit FCall(FListeners& listeners) : Listeners(listeners)
		{
			++Listeners.NumRefs;
			++Listeners.NumCalls;
		}
		~FCall()
		{
			if (--Listeners.NumCalls == 0 && !Listeners.Ended.IsEmpty())
			{
				Listeners.Bindings.RemoveAll([](const BindingType* binding) { return !binding; });
				// Releases the removed listeners last, because the destructors of bound objects may use this delegate.
				const TArray<BindingType*> ended = MoveTemp(Listeners.Ended);
				for (BindingType* binding : ended)
				{
					binding->Release();
				}
			}
			Listeners.Release();
		}
		FCall(const FCall&) = delete;
		FCall& operator=(const FCall&) = delete;

	private:
		FListeners& Listeners;
	};

	void Append(BindingType* binding)
	{
		if (!List)
		{
			List = new FListeners;
		}
		else if (List->Bindings.GetSlack() == 0)
		{
			// Removes listeners of destroyed owners before the array grows. Otherwise, a delegate that is never called would grow forever.
			RemoveAll(nullptr);
		}
		List->Bindings.Add(binding);
	}

	template <typename Predicate>
	bool HasWhere(Predicate predicate) const
	{
		return List && List->Bindings.ContainsByPredicate(
						   [&predicate](const BindingType* binding) { return binding && predicate(*binding); });
	}

	FListeners* List = nullptr;
};

template <typename Signature>
struct TIsTriviallyRelocatable<TDelegate<Signature>> : std::true_type
{
};
template <typename Signature>
struct TIsTriviallyRelocatable<TMulticastDelegate<Signature>> : std::true_type
{
};

using FSimpleDelegate = TDelegate<void()>;
using FSimpleMulticastDelegate = TMulticastDelegate<void()>;

// Declarations of delegate types, for example DECLARE_DELEGATE_OneParam(FOnDone, bool).

#define DECLARE_DELEGATE(Name) using Name = TDelegate<void()>
#define DECLARE_DELEGATE_RetVal(Result, Name) using Name = TDelegate<Result()>
#define DECLARE_MULTICAST_DELEGATE(Name) using Name = TMulticastDelegate<void()>

#define DECLARE_DELEGATE_OneParam(Name, ...) using Name = TDelegate<void(__VA_ARGS__)>
#define DECLARE_DELEGATE_TwoParams(Name, ...) using Name = TDelegate<void(__VA_ARGS__)>
#define DECLARE_DELEGATE_ThreeParams(Name, ...) using Name = TDelegate<void(__VA_ARGS__)>

#define DECLARE_DELEGATE_RetVal_OneParam(Result, Name, ...) using Name = TDelegate<Result(__VA_ARGS__)>
#define DECLARE_DELEGATE_RetVal_TwoParams(Result, Name, ...) using Name = TDelegate<Result(__VA_ARGS__)>
#define DECLARE_DELEGATE_RetVal_ThreeParams(Result, Name, ...) using Name = TDelegate<Result(__VA_ARGS__)>
#define DECLARE_DELEGATE_RetVal_FourParams(Result, Name, ...) using Name = TDelegate<Result(__VA_ARGS__)>

#define DECLARE_MULTICAST_DELEGATE_OneParam(Name, ...) using Name = TMulticastDelegate<void(__VA_ARGS__)>
#define DECLARE_MULTICAST_DELEGATE_TwoParams(Name, ...) using Name = TMulticastDelegate<void(__VA_ARGS__)>
#define DECLARE_MULTICAST_DELEGATE_ThreeParams(Name, ...) using Name = TMulticastDelegate<void(__VA_ARGS__)>
#define DECLARE_MULTICAST_DELEGATE_FourParams(Name, ...) using Name = TMulticastDelegate<void(__VA_ARGS__)>
#define DECLARE_MULTICAST_DELEGATE_FiveParams(Name, ...) using Name = TMulticastDelegate<void(__VA_ARGS__)>
