#pragma once

#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"

#include <type_traits>

namespace ECastCheckedType
{
	enum Type
	{
		NullAllowed,
		NullChecked
	};
}

/** Reports "Cast of %s to %s failed", or "Cast of nullptr to %s failed", and does not return. */
[[noreturn]] ENGINE_API void CastLogError(const UObject* from, const UClass* to);

template <typename T>
concept CHasClass = requires
{
	T::StaticClass();
};
template <typename T>
concept CHasInterfaceClass = requires
{
	typename T::UClassType;
};
/** True for the native half of an interface: `IFoo`. Classes that implement it inherit the name, but have a class of their own. */
template <typename T>
concept CNativeInterface = CHasInterfaceClass<T> && !CHasClass<T>;

/** The reflection class of a class or of the native half of an interface. */
template <typename T>
UClass* GetCastClass()
{
	if constexpr (CNativeInterface<T>)
	{
		return T::UClassType::StaticClass();
	}
	else
	{
		return T::StaticClass();
	}
}

/** The object behind any pointer that casts start from. */
template <typename From>
UObject* GetCastSource(From* source)
{
	using Plain = std::remove_cv_t<From>;
	if constexpr (CNativeInterface<From>)
	{
		return source ? const_cast<Plain*>(source)->_getUObject() : nullptr;
	}
	else
	{
		return const_cast<Plain*>(source);
	}
}

/**
 * The same object as another class, or null when it is not of that class.
 *
 * Goes between classes, from an object to the native half of an interface (null when only content implements it), and back.
 */
template <typename To, typename From>
To* Cast(From* source)
{
	UObject* const object = GetCastSource(source);
	if (!object)
	{
		return nullptr;
	}
	if constexpr (CNativeInterface<To>)
	{
		const FImplementedInterface* found = object->GetClass()->FindInterface(GetCastClass<To>());
		const bool native = found && found->PointerOffset != INDEX_NONE;
		return native ? reinterpret_cast<To*>(reinterpret_cast<uint8*>(object) + found->PointerOffset) : nullptr;
	}
	else
	{
		return object->GetClass()->IsChildOf(To::StaticClass()) ? static_cast<To*>(object) : nullptr;
	}
}

/** Like Cast, but anything else than that class is fatal. */
template <typename To, typename From>
To* CastChecked(From* source, ECastCheckedType::Type nullCheck = ECastCheckedType::NullChecked)
{
	To* const result = Cast<To>(source);
	if (UNLIKELY(!result) && (source || nullCheck == ECastCheckedType::NullChecked))
	{
		CastLogError(GetCastSource(source), GetCastClass<To>());
	}
	return result;
}

/** The same object only if its class is exactly that one. */
template <typename To, typename From>
To* ExactCast(From* source)
{
	UObject* const object = GetCastSource(source);
	return object && object->GetClass() == To::StaticClass() ? static_cast<To*>(object) : nullptr;
}

// The same from the pointers that members are.

template <typename To, typename From>
To* Cast(const TObjectPtr<From>& source)
{
	return Cast<To>(source.Get());
}

template <typename To, typename From>
To* CastChecked(const TObjectPtr<From>& source, ECastCheckedType::Type nullCheck = ECastCheckedType::NullChecked)
{
	return CastChecked<To>(source.Get(), nullCheck);
}

template <typename To, typename From>
To* ExactCast(const TObjectPtr<From>& source)
{
	return ExactCast<To>(source.Get());
}
