#pragma once

#include "CoreTypes.h"

#include <cfloat>
#include <climits>

// Small words that every template speaks. The standard library's own are too heavy for a header that everyone includes.

// What templates ask of a type, written in the place of `typename`.

/** U* converts to T*: template <CPointerConvertible<T> U>. */
template <typename From, typename To>
concept CPointerConvertible = std::is_convertible_v<From*, To*>;
template <typename T>
concept CMethod = std::is_member_function_pointer_v<T>;
template <typename T>
concept CIntegerOrEnum = std::is_integral_v<T> || std::is_enum_v<T>;

/** Lets a value be moved out of: MoveTemp(array). Only for what may be changed. */
template <typename T>
[[nodiscard]] FORCEINLINE constexpr std::remove_reference_t<T>&& MoveTemp(T&& value)
{
	static_assert(std::is_lvalue_reference_v<T>, "what is temporary already needs no MoveTemp");
	static_assert(!std::is_const_v<std::remove_reference_t<T>>, "a const value can only be copied");
	return static_cast<std::remove_reference_t<T>&&>(value);
}

/** Passes a parameter on as it came in. */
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

/** Puts a new value in and hands back the old one. */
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
/** How many elements a plain array has. */
#define UE_ARRAY_COUNT(array) (sizeof(ArrayCountHelper(array)))

/** Sets a value for as long as a scope lasts, and puts the old one back. */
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

/** The bounds of a number type. As on this platform everywhere, Min of a floating-point type is its smallest positive value. */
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
 * Whether a value may be moved by copying its bytes and forgetting the old place: true for anything that keeps no pointer into
 * itself and is known to nobody by its address. Containers then grow without calling a constructor for each element.
 *
 * Plain data says so by itself. A class with constructors opts in: `template <> struct TIsTriviallyRelocatable<FFoo> : std::true_type {};`
 */
template <typename T>
struct TIsTriviallyRelocatable : std::is_trivially_copyable<T>
{
};

/** Whether bytes of zero are what the default constructor makes. */
template <typename T>
struct TIsZeroConstructType : std::bool_constant<std::is_arithmetic_v<T> || std::is_pointer_v<T> || std::is_enum_v<T>>
{
};

/** A type parameter that is not deduced from its argument. */
template <typename T>
struct TIdentity
{
	using Type = T;
};
template <typename T>
using TIdentity_T = typename TIdentity<T>::Type;

/** Says that the arguments behind it make the value in its place. */
enum EInPlace
{
	InPlace
};
