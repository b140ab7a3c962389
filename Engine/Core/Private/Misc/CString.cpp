#include "Misc/CString.h"

#include "Containers/StringView.h"
#include "Misc/Char.h"
#include "Templates/Utility.h"

#include <cstdlib>
#include <string>

namespace
{
	/** Sign of a number in a text, and the start of its digits. */
	struct FSignedText
	{
		const TCHAR* Digits;
		bool Negative;
	};

	FSignedText SkipBlanksAndSign(const TCHAR* text)
	{
		while (FChar::IsWhitespace(*text))
		{
			++text;
		}
		const bool sign = *text == '-' || *text == '+';
		return {text + sign, *text == '-'};
	}

	/** Reads the digits of a number. Returns the largest possible value if it is too large. */
	uint64 ReadDigits(const TCHAR*& text, uint32 base)
	{
		uint64 number = 0;
		bool overflow = false;
		for (;; ++text)
		{
			const uint32 digit = FChar::IsDigit(*text) ? *text - '0' : FChar::IsAlpha(*text) ? (*text | 0x20) - 'a' + 10 : base;
			if (digit >= base)
			{
				return overflow ? TNumericLimits<uint64>::Max() : number;
			}
			overflow |=
				__builtin_mul_overflow(number, uint64(base), &number) || __builtin_add_overflow(number, uint64(digit), &number);
		}
	}

	int64 ReadInteger(const TCHAR* text, int64 lowest, int64 highest)
	{
		FSignedText number = SkipBlanksAndSign(text);
		const uint64 value = ReadDigits(number.Digits, 10);
		if (number.Negative)
		{
			return value >= uint64(0) - uint64(lowest) ? lowest : -int64(value);
		}
		return value > uint64(highest) ? highest : int64(value);
	}

	/** Copies only the decimal number for the C library, which would also accept hexadecimal numbers and "inf". */
	std::string CopyReal(const TCHAR* text)
	{
		const FSignedText number = SkipBlanksAndSign(text);
		std::string copy(number.Negative, '-');
		for (const TCHAR* c = number.Digits;; ++c)
		{
			const bool isExponentSign = (*c == '-' || *c == '+') && c > number.Digits && (c[-1] | 0x20) == 'e';
			if (!FChar::IsDigit(*c) && *c != '.' && (*c | 0x20) != 'e' && !isExponentSign)
			{
				return copy;
			}
			copy += char(*c);
		}
	}
}

int32 FCString::Strlen(const TCHAR* text)
{
	return int32(std::char_traits<TCHAR>::length(text));
}

int32 FCString::Stricmp(const TCHAR* a, const TCHAR* b)
{
	return FStringView(a).Compare(b, ESearchCase::IgnoreCase);
}

int32 FCString::Strnicmp(const TCHAR* a, const TCHAR* b, int32 count)
{
	for (; count > 0; --count, ++a, ++b)
	{
		const int32 difference = int32(FChar::ToLower(*a)) - int32(FChar::ToLower(*b));
		if (difference || !*a)
		{
			return difference;
		}
	}
	return 0;
}

const TCHAR* FCString::Strchr(const TCHAR* text, TCHAR c)
{
	for (; *text != c; ++text)
	{
		if (!*text)
		{
			return nullptr;
		}
	}
	return text;
}

const TCHAR* FCString::Strrchr(const TCHAR* text, TCHAR c)
{
	const TCHAR* found = nullptr;
	while ((text = Strchr(text, c)))
	{
		found = text;
		if (!*text++)
		{
			break;
		}
	}
	return found;
}

int32 FCString::Atoi(const TCHAR* text)
{
	return int32(ReadInteger(text, TNumericLimits<int32>::Min(), TNumericLimits<int32>::Max()));
}

int64 FCString::Atoi64(const TCHAR* text)
{
	return ReadInteger(text, TNumericLimits<int64>::Min(), TNumericLimits<int64>::Max());
}

uint64 FCString::Strtoui64(const TCHAR* text, const TCHAR** end, int32 base)
{
	FSignedText number = SkipBlanksAndSign(text);
	const TCHAR* const first = number.Digits;
	const uint64 value = ReadDigits(number.Digits, base);
	if (end)
	{
		*end = number.Digits == first ? text : number.Digits;
	}
	// Negative numbers wrap around, as in C.
	return number.Negative ? uint64(0) - value : value;
}

float FCString::Atof(const TCHAR* text)
{
	return std::strtof(CopyReal(text).c_str(), nullptr);
}

double FCString::Atod(const TCHAR* text)
{
	return std::strtod(CopyReal(text).c_str(), nullptr);
}

bool FCString::IsNumeric(const TCHAR* text)
{
	text += *text == '-' || *text == '+';
	for (bool point = false; *text; ++text)
	{
		if (!FChar::IsDigit(*text) && (*text != '.' || Exchange(point, true)))
		{
			return false;
		}
	}
	return true;
}

bool FToBoolHelper::FromCStringWide(const TCHAR* text)
{
	const FStringView word(text);
	if (word == TEXT("True") || word == TEXT("Yes") || word == TEXT("On"))
	{
		return true;
	}
	return FCString::Atod(text) != 0;
}
