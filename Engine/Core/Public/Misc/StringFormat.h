#pragma once

#include "CoreTypes.h"

#include <initializer_list>

class FStringBuilderBase;

/**
 * One argument of a printf-style format, together with what it is.
 *
 * Functions that format are thin templates, which turn their arguments into a list of these for one formatter: a call costs the
 * compiler little, and cannot pass what the formatter does not know.
 */
class FFormatArgument
{
public:
	enum class EKind : uint8
	{
		None,
		Int32,
		Int64,
		Double,
		Pointer,
		WideText,
		NarrowText,
	};

	constexpr FFormatArgument() : Integer(0), Kind(EKind::None) {}
	constexpr FFormatArgument(int value) : Integer(value), Kind(EKind::Int32) {}
	constexpr FFormatArgument(unsigned value) : Integer(value), Kind(EKind::Int32) {}
	constexpr FFormatArgument(long value) : Integer(value), Kind(EKind::Int64) {}
	constexpr FFormatArgument(long long value) : Integer(value), Kind(EKind::Int64) {}
	constexpr FFormatArgument(unsigned long value) : Integer(int64(value)), Kind(EKind::Int64) {}
	constexpr FFormatArgument(unsigned long long value) : Integer(int64(value)), Kind(EKind::Int64) {}
	constexpr FFormatArgument(double value) : Real(value), Kind(EKind::Double) {}
	constexpr FFormatArgument(const TCHAR* value) : Pointer(value), Kind(EKind::WideText) {}
	constexpr FFormatArgument(const ANSICHAR* value) : Pointer(value), Kind(EKind::NarrowText) {}
	constexpr FFormatArgument(const void* value) : Pointer(value), Kind(EKind::Pointer) {}
	template <typename Enum, typename = std::enable_if_t<std::is_enum_v<Enum>>>
	constexpr FFormatArgument(Enum value) : FFormatArgument(+TUnderlying<Enum>(value))
	{
	}
	/** The text of a string is passed as `*String`. */
	template <typename Class, typename = std::enable_if_t<std::is_class_v<Class>>, typename = void>
	FFormatArgument(const Class& object) = delete;

	union
	{
		int64 Integer;
		double Real;
		const void* Pointer;
	};
	EKind Kind;
};

/**
 * Appends `format` filled with the arguments, letter for letter as the C library's printf writes it.
 *
 * `%s` takes wide text, `%S` and `%hs` narrow text in UTF-8. An argument that does not fit its place is written as what it is,
 * a missing one as nothing.
 */
ENGINE_API void FormatText(FStringBuilderBase& out, const TCHAR* format, std::initializer_list<FFormatArgument> arguments);
