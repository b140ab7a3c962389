#include "Misc/StringFormat.h"

#include "Misc/Char.h"
#include "Misc/StringBuilder.h"

#include <charconv>
#include <cmath>
#include <cstring>

namespace
{
	/** In characters. */
	constexpr int32 MaxWidth = 4096;
	// Maximum number of decimal places.
	constexpr int32 MaxFraction = 128;

	/** Format specifier. Begins with a percent sign and ends with a letter. */
	struct FPlace
	{
		bool AlignLeft = false;
		bool FillZeros = false;
		bool ShowBase = false;
		/** Character before positive numbers: '+' or ' '. '\0' if there is none. */
		TCHAR PositiveSign = 0;
		int32 Width = 0;
		int32 Precision = INDEX_NONE;
		/** Number of bits of an integer argument that are used. 0 means all bits of the argument. */
		int32 Bits = 0;
		TCHAR Conversion = 0;
	};

	/** Arguments that have not been used yet. */
	struct FArguments
	{
		const FFormatArgument* Next;
		const FFormatArgument* End;

		FFormatArgument Take() { return Next < End ? *Next++ : FFormatArgument(); }
	};

	int32 ReadNumber(const TCHAR*& format, FArguments& arguments)
	{
		int64 number = 0;
		if (*format == '*')
		{
			++format;
			number = arguments.Take().Integer;
		}
		for (; FChar::IsDigit(*format); ++format)
		{
			number = number > MaxWidth ? number : number * 10 + (*format - '0');
		}
		return int32(number > MaxWidth ? MaxWidth : number < -MaxWidth ? -MaxWidth : number);
	}

	void ReadFlags(const TCHAR*& format, FPlace& place)
	{
		for (;; ++format)
		{
			switch (*format)
			{
			case '-':
				place.AlignLeft = true;
				break;
			case '0':
				place.FillZeros = true;
				break;
			case '#':
				place.ShowBase = true;
				break;
			case '+':
				place.PositiveSign = '+';
				break;
			case ' ':
				place.PositiveSign = place.PositiveSign ? place.PositiveSign : ' ';
				break;
			default:
				return;
			}
		}
	}

	/** Parses a specifier, beginning after the percent sign. If it does not end with a known letter, `Conversion` is 0. */
	FPlace ReadPlace(const TCHAR*& format, FArguments& arguments)
	{
		FPlace place;
		ReadFlags(format, place);
		place.Width = ReadNumber(format, arguments);
		if (place.Width < 0)
		{
			place.AlignLeft = true;
			place.Width = -place.Width;
		}
		if (*format == '.')
		{
			place.Precision = ReadNumber(++format, arguments);
		}
		for (; *format && *format < 0x80 && std::strchr("hlzjt", *format); ++format)
		{
			place.Bits = *format != 'h' ? 64 : place.Bits == 16 ? 8 : 16;
		}
		if (*format && *format < 0x80 && std::strchr("diuxXocCsSpfFeEgG", *format))
		{
			place.Conversion = *format++;
		}
		return place;
	}

	void AppendRepeated(FStringBuilderBase& out, TCHAR c, int32 count)
	{
		for (; count > 0; --count)
		{
			out.AppendChar(c);
		}
	}

	/** Appends blanks, prefix, zeros and body. If the field is aligned left, the blanks are at the end. */
	void AppendField(FStringBuilderBase& out, const FPlace& place, FStringView prefix, int32 zeros, FStringView body)
	{
		const int32 missing = place.Width - prefix.Len() - zeros - body.Len();
		AppendRepeated(out, ' ', place.AlignLeft ? 0 : missing);
		out.Append(prefix);
		AppendRepeated(out, '0', zeros);
		out.Append(body);
		AppendRepeated(out, ' ', place.AlignLeft ? missing : 0);
	}

	void AppendText(FStringBuilderBase& out, const FPlace& place, FStringView text)
	{
		AppendField(out, place, FStringView(), 0, place.Precision >= 0 ? text.Left(place.Precision) : text);
	}

	/** Appends a number whose digits are in [first, last). */
	void AppendNumber(FStringBuilderBase& out, const FPlace& place, FStringView prefix, int32 minDigits, bool fillZeros,
		const char* first, const char* last)
	{
		TStringBuilder<512> digits;
		for (; first < last; ++first)
		{
			digits.AppendChar(FChar::IsUpper(place.Conversion) ? FChar::ToUpper(*first) : *first);
		}
		const int32 wanted = fillZeros && !place.AlignLeft ? place.Width - prefix.Len() : minDigits;
		AppendField(out, place, prefix, wanted > digits.Len() ? wanted - digits.Len() : 0, digits);
	}

	void AppendInteger(FStringBuilderBase& out, const FPlace& place, int64 value, int32 argumentBits)
	{
		const TCHAR conversion = place.Conversion;
		if (conversion == 'c' || conversion == 'C')
		{
			const TCHAR character = TCHAR(value);
			return AppendText(out, place, FStringView(&character, 1));
		}
		const int32 unused = 64 - (place.Bits ? place.Bits : argumentBits);
		uint64 magnitude = uint64(value) << unused >> unused;
		TStringBuilder<4> prefix;
		int32 base = 10;
		if (conversion == 'x' || conversion == 'X' || conversion == 'o')
		{
			base = conversion == 'o' ? 8 : 16;
			if (place.ShowBase && magnitude)
			{
				prefix.Append(conversion == 'o' ? TEXT("0") : conversion == 'x' ? TEXT("0x") : TEXT("0X"));
			}
		}
		else if (conversion != 'u')
		{
			const int64 number = int64(uint64(value) << unused) >> unused;
			magnitude = number < 0 ? 0 - uint64(number) : uint64(number);
			if (const TCHAR sign = number < 0 ? '-' : place.PositiveSign)
			{
				prefix.AppendChar(sign);
			}
		}
		char digits[32];
		const char* const end = std::to_chars(digits, digits + sizeof(digits), magnitude, base).ptr;
		// If the precision is 0, nothing is written for the number 0, as in the C library.
		AppendNumber(out, place, prefix, place.Precision, place.FillZeros && place.Precision < 0, digits,
			place.Precision == 0 && !magnitude ? digits : end);
	}

	void AppendReal(FStringBuilderBase& out, const FPlace& place, double value)
	{
		std::chars_format format = std::chars_format::fixed;
		if (const TCHAR kind = FChar::ToLower(place.Conversion); kind == 'e' || kind == 'g')
		{
			format = kind == 'e' ? std::chars_format::scientific : std::chars_format::general;
		}
		const int32 precision = place.Precision < 0 ? 6 : place.Precision < MaxFraction ? place.Precision : MaxFraction;
		const bool negative = std::signbit(value);
		char digits[512];
		const char* const end = std::to_chars(digits, digits + sizeof(digits), negative ? -value : value, format, precision).ptr;
		const TCHAR sign = negative ? '-' : place.PositiveSign;
		AppendNumber(out, place, FStringView(&sign, sign != 0), 0, place.FillZeros && std::isfinite(value), digits, end);
	}

	void AppendPointer(FStringBuilderBase& out, FPlace place, const void* pointer)
	{
		if (!pointer)
		{
			return AppendText(out, place, place.Conversion == 'p' ? TEXT("(nil)") : TEXT("(null)"));
		}
		place.Conversion = 'x';
		place.ShowBase = true;
		AppendInteger(out, place, int64(pointer), 64);
	}

	/** Appends an argument in the format of its type. The specifier only selects a variant, such as hexadecimal. */
	void AppendArgument(FStringBuilderBase& out, const FPlace& place, const FFormatArgument& argument)
	{
		const bool isText = argument.Pointer && place.Conversion != 'p';
		switch (argument.Kind)
		{
		case FFormatArgument::EKind::None:
			return;
		case FFormatArgument::EKind::Int32:
			return AppendInteger(out, place, argument.Integer, 32);
		case FFormatArgument::EKind::Int64:
			return AppendInteger(out, place, argument.Integer, 64);
		case FFormatArgument::EKind::Double:
			return AppendReal(out, place, argument.Real);
		case FFormatArgument::EKind::WideText:
			if (isText)
			{
				// If there is a precision, the text need not be zero-terminated, so no characters beyond the precision are read.
				const TCHAR* const text = static_cast<const TCHAR*>(argument.Pointer);
				int32 length = 0;
				while (length != place.Precision && text[length])
				{
					++length;
				}
				return AppendText(out, place, FStringView(text, length));
			}
			break;
		case FFormatArgument::EKind::NarrowText:
			if (isText)
			{
				const ANSICHAR* const text = static_cast<const ANSICHAR*>(argument.Pointer);
				TStringBuilder<256> wide;
				wide.AppendUtf8(text, int32(std::strlen(text)));
				return AppendText(out, place, wide);
			}
			break;
		case FFormatArgument::EKind::Pointer:
			break;
		}
		AppendPointer(out, place, argument.Pointer);
	}
}

void FormatText(FStringBuilderBase& out, const TCHAR* format, std::initializer_list<FFormatArgument> arguments)
{
	FArguments remaining{arguments.begin(), arguments.end()};
	for (;;)
	{
		const TCHAR* const plain = format;
		while (*format && *format != '%')
		{
			++format;
		}
		out.Append(FStringView(plain, int32(format - plain)));
		if (!*format)
		{
			return;
		}
		const TCHAR* const start = format++;
		if (*format == '%')
		{
			out.AppendChar(*format++);
			continue;
		}
		const FPlace place = ReadPlace(format, remaining);
		if (place.Conversion)
		{
			AppendArgument(out, place, remaining.Take());
		}
		else
		{
			out.Append(FStringView(start, int32(format - start)));
		}
	}
}
