#pragma once

#include "HAL/Memory.h"
#include "Misc/AssertionMacros.h"
#include "Templates/Invoke.h"

#include <new>

template <typename Signature>
class TFunction;
template <typename Signature>
class TUniqueFunction;
template <typename Signature>
class TFunctionRef;

namespace UE::Functions
{
	template <typename T>
	inline constexpr bool IsFunction = false;
	template <typename Signature>
	inline constexpr bool IsFunction<TFunction<Signature>> = true;
	template <typename Signature>
	inline constexpr bool IsFunction<TUniqueFunction<Signature>> = true;

	/** Any type except `Function` itself that can be called with these arguments. */
	template <typename Callable, typename Function, typename Result, typename... Args>
	concept CCallableFor =
		!std::is_same_v<std::decay_t<Callable>, Function> && std::is_invocable_r_v<Result, std::decay_t<Callable>&, Args...>;

	/** Returns true for a null function pointer and for an unset function object. */
	template <typename Callable>
	bool IsUnset(const Callable& callable)
	{
		if constexpr (std::is_pointer_v<Callable> || std::is_member_pointer_v<Callable>)
		{
			return callable == nullptr;
		}
		else if constexpr (IsFunction<Callable>)
		{
			return !callable;
		}
		else
		{
			return false;
		}
	}

	template <typename Result, typename Callable, typename... Args>
	Result Call(void* callable, Args&&... args)
	{
		if constexpr (std::is_void_v<Result>)
		{
			Invoke(*static_cast<Callable*>(callable), static_cast<Args&&>(args)...);
		}
		else
		{
			return Invoke(*static_cast<Callable*>(callable), static_cast<Args&&>(args)...);
		}
	}

	/**
	 * Stores a callable object of any type. Only small trivial objects are stored in place, so an FStorage can be moved byte by byte.
	 *
	 * Copy it only if the callable object can be copied.
	 */
	class FStorage
	{
	public:
		FStorage() = default;
		FStorage(FStorage&& other) noexcept { TakeFrom(other); }
		FStorage(const FStorage& other) : Kind(other.Kind)
		{
			if (Kind)
			{
				Heap = Kind->Copy(other.Heap);
			}
			else
			{
				FMemory::Memcpy(InPlace, other.InPlace, sizeof(InPlace));
			}
		}
		~FStorage()
		{
			if (Kind)
			{
				Kind->Delete(Heap);
			}
		}
		FStorage& operator=(FStorage other) noexcept
		{
			FStorage old(static_cast<FStorage&&>(*this));
			TakeFrom(other);
			return *this;
		}

		template <typename Callable, typename Source>
		void Emplace(Source&& source)
		{
			if constexpr (std::is_trivially_copyable_v<Callable> && sizeof(Callable) <= sizeof(InPlace) && alignof(Callable) <= 8)
			{
				::new (static_cast<void*>(InPlace)) Callable(static_cast<Source&&>(source));
			}
			else
			{
				Heap = new Callable(static_cast<Source&&>(source));
				Kind = &KindOf<Callable>;
			}
		}

		FORCEINLINE void* Get() const { return Kind ? Heap : const_cast<uint8*>(InPlace); }

	private:
		struct FKind
		{
			void* (*Copy)(const void* callable);
			void (*Delete)(void* callable);
		};
		template <typename Callable>
		static void* Copy(const void* callable)
		{
			if constexpr (std::is_copy_constructible_v<Callable>)
			{
				return new Callable(*static_cast<const Callable*>(callable));
			}
			else
			{
				return nullptr;
			}
		}
		template <typename Callable>
		static void Delete(void* callable)
		{
			delete static_cast<Callable*>(callable);
		}
		template <typename Callable>
		static constexpr FKind KindOf{&Copy<Callable>, &Delete<Callable>};

		void TakeFrom(FStorage& other)
		{
			FMemory::Memcpy(InPlace, other.InPlace, sizeof(InPlace));
			Kind = Exchange(other.Kind, nullptr);
		}

		union
		{
			alignas(8) uint8 InPlace[32];
			void* Heap;
		};
		/** Functions that copy and destroy the object on the heap. Null if the object is stored directly in this class. */
		const FKind* Kind = nullptr;
	};
}

/** Stores a function, lambda or other callable object. Copies also copy the object's captures. Calling an empty TFunction is fatal. */
template <typename Result, typename... Args>
class TFunction<Result(Args...)>
{
public:
	TFunction() = default;
	TFunction(TYPE_OF_NULLPTR) {}
	template <UE::Functions::CCallableFor<TFunction, Result, Args...> Callable>
	TFunction(Callable&& callable)
	{
		static_assert(std::is_copy_constructible_v<std::decay_t<Callable>>, "what can only be moved needs a TUniqueFunction");
		if (!UE::Functions::IsUnset<std::decay_t<Callable>>(callable))
		{
			Storage.template Emplace<std::decay_t<Callable>>(static_cast<Callable&&>(callable));
			Caller = &UE::Functions::Call<Result, std::decay_t<Callable>, Args...>;
		}
	}
	TFunction(const TFunction&) = default;
	TFunction(TFunction&& other) noexcept
		: Storage(static_cast<UE::Functions::FStorage&&>(other.Storage)), Caller(Exchange(other.Caller, nullptr))
	{
	}
	TFunction& operator=(TFunction other) noexcept
	{
		Caller = other.Caller;
		Storage = static_cast<UE::Functions::FStorage&&>(other.Storage);
		return *this;
	}

	Result operator()(Args... args) const
	{
		check(IsSet());
		return Caller(Storage.Get(), static_cast<Args&&>(args)...);
	}

	bool IsSet() const { return Caller != nullptr; }
	explicit operator bool() const { return IsSet(); }
	void Reset() { *this = nullptr; }
	friend bool operator==(const TFunction& function, TYPE_OF_NULLPTR) { return !function.IsSet(); }

private:
	UE::Functions::FStorage Storage;
	Result (*Caller)(void*, Args&&...) = nullptr;
};

/** Like TFunction, but for callables that can only be moved, for example lambdas that own a TUniquePtr. */
template <typename Result, typename... Args>
class TUniqueFunction<Result(Args...)>
{
public:
	TUniqueFunction() = default;
	TUniqueFunction(TYPE_OF_NULLPTR) {}
	template <UE::Functions::CCallableFor<TUniqueFunction, Result, Args...> Callable>
	TUniqueFunction(Callable&& callable)
	{
		if (!UE::Functions::IsUnset<std::decay_t<Callable>>(callable))
		{
			Storage.template Emplace<std::decay_t<Callable>>(static_cast<Callable&&>(callable));
			Caller = &UE::Functions::Call<Result, std::decay_t<Callable>, Args...>;
		}
	}
	TUniqueFunction(const TUniqueFunction&) = delete;
	TUniqueFunction(TUniqueFunction&& other) noexcept
		: Storage(static_cast<UE::Functions::FStorage&&>(other.Storage)), Caller(Exchange(other.Caller, nullptr))
	{
	}
	TUniqueFunction& operator=(TUniqueFunction other) noexcept
	{
		Caller = other.Caller;
		Storage = static_cast<UE::Functions::FStorage&&>(other.Storage);
		return *this;
	}

	Result operator()(Args... args) const
	{
		check(IsSet());
		return Caller(Storage.Get(), static_cast<Args&&>(args)...);
	}

	bool IsSet() const { return Caller != nullptr; }
	explicit operator bool() const { return IsSet(); }
	void Reset() { *this = nullptr; }
	friend bool operator==(const TUniqueFunction& function, TYPE_OF_NULLPTR) { return !function.IsSet(); }

private:
	UE::Functions::FStorage Storage;
	Result (*Caller)(void*, Args&&...) = nullptr;
};

/** Reference to a callable object. Use it only for parameters, because it does not keep the object alive. */
template <typename Result, typename... Args>
class TFunctionRef<Result(Args...)>
{
public:
	template <UE::Functions::CCallableFor<TFunctionRef, Result, Args...> Callable>
	TFunctionRef(Callable&& callable)
	{
		using CallableType = std::remove_reference_t<Callable>;
		if constexpr (std::is_function_v<CallableType>)
		{
			Target = reinterpret_cast<void*>(&callable);
			Caller = [](void* target, Args&&... args) -> Result
			{ return reinterpret_cast<CallableType*>(target)(static_cast<Args&&>(args)...); };
		}
		else
		{
			Target = const_cast<void*>(static_cast<const volatile void*>(&callable));
			Caller = &UE::Functions::Call<Result, CallableType, Args...>;
		}
	}

	Result operator()(Args... args) const { return Caller(Target, static_cast<Args&&>(args)...); }

private:
	void* Target;
	Result (*Caller)(void*, Args&&...);
};

template <typename Signature>
struct TIsTriviallyRelocatable<TFunction<Signature>> : std::true_type
{
};
template <typename Signature>
struct TIsTriviallyRelocatable<TUniqueFunction<Signature>> : std::true_type
{
};
