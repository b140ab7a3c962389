#pragma once

#include "CoreTypes.h"

class FStringBuilderBase;

/**
 * One argument of a printf-style format, together with what it is.
 *
 * The front that takes the arguments is a template, the formatter behind it is not: a call site costs the compiler little.
 * Objects do not convert, so a string is passed as `*String`.
 */
class FFormatArgument
{
public:
	enum class EKind : uint8
	{
		None,
		Int32,
		UInt32,
		Int64,
		UInt64,
		Double,
		Pointer,
		WideText,
		NarrowText,
	};

	constexpr FFormatArgument() : Integer(0), Kind(EKind::None) {}
	constexpr FFormatArgument(int value) : Integer(value), Kind(EKind::Int32) {}
	constexpr FFormatArgument(unsigned value) : Integer(value), Kind(EKind::UInt32) {}
	constexpr FFormatArgument(long value) : Integer(value), Kind(EKind::Int64) {}
	constexpr FFormatArgument(long long value) : Integer(value), Kind(EKind::Int64) {}
	constexpr FFormatArgument(unsigned long value) : Integer(int64(value)), Kind(EKind::UInt64) {}
	constexpr FFormatArgument(unsigned long long value) : Integer(int64(value)), Kind(EKind::UInt64) {}
	constexpr FFormatArgument(double value) : Real(value), Kind(EKind::Double) {}
	constexpr FFormatArgument(const TCHAR* value) : Pointer(value), Kind(EKind::WideText) {}
	constexpr FFormatArgument(const ANSICHAR* value) : Pointer(value), Kind(EKind::NarrowText) {}
	constexpr FFormatArgument(const void* value) : Pointer(value), Kind(EKind::Pointer) {}
	template <typename Enum>
	requires std::is_enum_v<Enum>
	constexpr FFormatArgument(Enum value) : FFormatArgument(+TUnderlying<Enum>(value)) {}
	template <typename Class>
	requires std::is_class_v<Class> FFormatArgument(const Class& pass_its_text_with_an_asterisk)
	= delete;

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
ENGINE_API void FormatText(FStringBuilderBase& out, const TCHAR* format, const FFormatArgument* arguments, int32 count);
