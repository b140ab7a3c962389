#pragma once

#include "CoreTypes.h"

#include <cfloat>
#include <climits>

// Small templates that many headers need. The versions in the standard library take too long to compile.

// Concepts for template parameters, used in place of `typename`.

/** True if From* converts to To*. Usage: template <CPointerConvertible<T> U>. */
template <typename From, typename To>
concept CPointerConvertible = std::is_convertible_v<From*, To*>;
template <typename T>
concept CMethod = std::is_member_function_pointer_v<T>;
template <typename T>
concept CIntegerOrEnum = std::is_integral_v<T> || std::is_enum_v<T>;

/** Allows a value to be moved: MoveTemp(array). The value must be neither const nor temporary. */
template <typename T>
[[nodiscard]] FORCEINLINE constexpr std::remove_reference_t<T>&& MoveTemp(T&& value)
{
	static_assert(std::is_lvalue_reference_v<T>, "what is temporary already needs no MoveTemp");
	static_assert(!std::is_const_v<std::remove_reference_t<T>>, "a const value can only be copied");
	return static_cast<std::remove_reference_t<T>&&>(value);
}

/** Passes a parameter on as an lvalue or rvalue, as the caller passed it. */
template <typename T>
[[nodiscard]] FORCEINLINE constexpr T&& Forward(std::remove_reference_t<T>& value)
{
	return static_cast<T&&>(value);
}
template <typename T>
[[nodiscard]] FORCEINLINE constexpr T&& Forward(std::remove_reference_t<T>&& value)
{
	return static_cast<T&&>(value);
}

template <typename T>
constexpr void Swap(T& a, T& b)
{
	T temporary = static_cast<T&&>(a);
	a = static_cast<T&&>(b);
	b = static_cast<T&&>(temporary);
}

/** Sets a new value and returns the old one. */
template <typename T, typename U = T>
[[nodiscard]] constexpr T Exchange(T& value, U&& next)
{
	T old = static_cast<T&&>(value);
	value = static_cast<U&&>(next);
	return old;
}

template <typename T>
[[nodiscard]] constexpr std::add_const_t<T>& AsConst(T& value)
{
	return value;
}

template <typename T, SIZE_T Count>
char (&ArrayCountHelper(const T (&)[Count]))[Count];
#define UE_ARRAY_COUNT(array) (sizeof(ArrayCountHelper(array)))

/** Sets a variable to a new value, and restores the old value at the end of the scope. */
template <typename RefType, typename AssignedType = RefType>
class TGuardValue
{
public:
	[[nodiscard]] TGuardValue(RefType& value, const AssignedType& newValue) : Value(value), Old(static_cast<RefType&&>(value))
	{
		Value = newValue;
	}
	~TGuardValue() { Value = static_cast<RefType&&>(Old); }
	TGuardValue(const TGuardValue&) = delete;
	TGuardValue& operator=(const TGuardValue&) = delete;

private:
	RefType& Value;
	RefType Old;
};

/** Limits of an integer type. The specializations for float and double are below. Their Min is the smallest positive value. */
template <typename T>
struct TNumericLimits
{
	static_assert(std::is_integral_v<T>);
	using NumericType = T;
	static constexpr T Max()
	{
		return std::is_signed_v<T> ? T(std::make_unsigned_t<T>(~std::make_unsigned_t<T>(0)) >> 1) : T(~T(0));
	}
	static constexpr T Min() { return std::is_signed_v<T> ? T(-Max() - 1) : T(0); }
	static constexpr T Lowest() { return Min(); }
};
template <typename T>
struct TNumericLimits<const T> : TNumericLimits<T>
{
};
template <>
struct TNumericLimits<float>
{
	using NumericType = float;
	static constexpr float Min() { return FLT_MIN; }
	static constexpr float Max() { return FLT_MAX; }
	static constexpr float Lowest() { return -FLT_MAX; }
};
template <>
struct TNumericLimits<double>
{
	using NumericType = double;
	static constexpr double Min() { return DBL_MIN; }
	static constexpr double Max() { return DBL_MAX; }
	static constexpr double Lowest() { return -DBL_MAX; }
};

/**
 * True if an object can be moved by copying its bytes, without constructors or destructors. The object must not contain a pointer to
 * itself, and no other object may store its address. Containers of such types grow faster.
 *
 * True by default for trivially copyable types. For other classes, specialize this template: `template <> struct
 * TIsTriviallyRelocatable<FFoo> : std::true_type {};`
 */
template <typename T>
struct TIsTriviallyRelocatable : std::is_trivially_copyable<T>
{
};

/** True if the default constructor only sets all bytes to zero. */
template <typename T>
struct TIsZeroConstructType : std::bool_constant<std::is_arithmetic_v<T> || std::is_pointer_v<T> || std::is_enum_v<T>>
{
};

/** Type T, in a form from which the compiler cannot deduce a template parameter. */
template <typename T>
struct TIdentity
{
	using Type = T;
};
template <typename T>
using TIdentity_T = typename TIdentity<T>::Type;

/** Constructor argument of TOptional. All further arguments are passed to the constructor of the value. */
enum EInPlace
{
	InPlace
};
