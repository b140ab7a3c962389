#pragma once

#include "CoreTypes.h"

#include <initializer_list>

class FStringBuilderBase;

/**
 * Argument of a printf-style format, with its type.
 *
 * Functions that format text are small templates, which convert their arguments to a list of this class and pass them to a single function.
 * This keeps compile times short, and causes a compile error for types that cannot be formatted.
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
	/** Objects cannot be passed. Pass a string as `*String`. */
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
 * Appends `format` with the arguments, like printf of the C library.
 *
 * `%s` needs a TCHAR text, `%S` and `%hs` need a UTF-8 text. An argument that does not match its specifier is written in the usual format
 * for its type. A missing argument is left out.
 */
ENGINE_API void FormatText(FStringBuilderBase& out, const TCHAR* format, std::initializer_list<FFormatArgument> arguments);
