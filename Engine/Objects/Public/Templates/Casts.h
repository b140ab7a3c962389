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

/** Reports the fatal error "Cast of %s to %s failed" or "Cast of nullptr to %s failed". */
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
/** True for the native class of an interface, such as IFoo. False for classes that implement the interface. */
template <typename T>
concept CNativeInterface = CHasInterfaceClass<T> && !CHasClass<T>;

/** Returns the UClass of T. For the native class of an interface, such as IFoo, this is UFoo. */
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

/** Returns the UObject to which `source` points. `source` may also be a pointer to the native class of an interface. */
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
 * Casts an object to another class. Returns null if the object is not of this class.
 *
 * Also casts to and from native interface classes. Returns null if a Blueprint implements the interface without C++ code.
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

/** Like Cast, but fatal if the object is not of class To. */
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

/** Casts the object only if its class is exactly `To`, not a subclass. */
template <typename To, typename From>
To* ExactCast(From* source)
{
	UObject* const object = GetCastSource(source);
	return object && object->GetClass() == To::StaticClass() ? static_cast<To*>(object) : nullptr;
}

// Overloads for the pointer types that are used for members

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
