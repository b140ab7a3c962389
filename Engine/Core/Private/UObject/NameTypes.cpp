#include "UObject/NameTypes.h"

#include "Containers/String.h"
#include "Misc/Char.h"
#include "Misc/StringBuilder.h"
#include "Templates/Utility.h"
#include "UObject/NameTable.h"

namespace
{
	/**
	 * Removes a suffix such as "_3" from the text, and returns the number that an FName stores for it. A number with a leading zero is not
	 * a suffix.
	 */
	uint32 SplitNumber(FStringView& text)
	{
		int32 first = text.Len();
		while (first > 0 && FChar::IsDigit(text[first - 1]))
		{
			--first;
		}
		const FStringView digits = text.Mid(first);
		if (digits.IsEmpty() || digits.Len() > 10 || first < 2 || text[first - 1] != '_' ||
			(digits.Len() > 1 && digits[0] == '0'))
		{
			return NAME_NO_NUMBER_INTERNAL;
		}
		uint64 number = 0;
		for (const TCHAR digit : digits)
		{
			number = number * 10 + (digit - '0');
		}
		if (NAME_EXTERNAL_TO_INTERNAL(number) > TNumericLimits<uint32>::Max())
		{
			return NAME_NO_NUMBER_INTERNAL;
		}
		text = text.Left(first - 1);
		return uint32(NAME_EXTERNAL_TO_INTERNAL(number));
	}
}

FName::FName(const ANSICHAR* text, EFindName find) : FName(FStringView(FString(text)), find) {}

FName::FName(FStringView text, EFindName find)
{
	if (text.IsEmpty())
	{
		return;
	}
	const uint32 number = SplitNumber(text);
	const int32 index = find == FNAME_Add ? FNameTable::Get().FindOrAdd(text) : FNameTable::Get().Find(text);
	if (index != INDEX_NONE)
	{
		ComparisonIndex = index;
		Number = number;
	}
}

FName::FName(const TCHAR* text, uint32 number)
{
	if (number == NAME_NO_NUMBER_INTERNAL)
	{
		*this = FName(text);
	}
	else if (const FStringView whole(text); !whole.IsEmpty())
	{
		ComparisonIndex = FNameTable::Get().FindOrAdd(whole);
		Number = number;
	}
}

/** Appends a number to the text. A format string would be too slow for saves with millions of names. */
template <typename TextType>
static void AppendNumber(TextType& out, uint32 number)
{
	TCHAR digits[11];
	TCHAR* const end = digits + UE_ARRAY_COUNT(digits);
	TCHAR* begin = end;
	do
	{
		*--begin = TCHAR(u'0' + number % 10);
		number /= 10;
	} while (number > 0);
	*--begin = u'_';
	out.Append(FStringView(begin, int32(end - begin)));
}

void FName::AppendString(FStringBuilderBase& out) const
{
	out.Append(FNameTable::Get().GetText(ComparisonIndex));
	if (Number != NAME_NO_NUMBER_INTERNAL)
	{
		AppendNumber(out, uint32(NAME_INTERNAL_TO_EXTERNAL(Number)));
	}
}

void FName::AppendString(FString& out) const
{
	out.Append(FNameTable::Get().GetText(ComparisonIndex));
	if (Number != NAME_NO_NUMBER_INTERNAL)
	{
		AppendNumber(out, uint32(NAME_INTERNAL_TO_EXTERNAL(Number)));
	}
}

void FName::ToString(FString& out) const
{
	out.Reset();
	AppendString(out);
}

FString FName::ToString() const
{
	FString text;
	AppendString(text);
	return text;
}

int32 FName::Compare(const FName& other) const
{
	if (*this == other)
	{
		return 0;
	}
	if (Number == NAME_NO_NUMBER_INTERNAL && other.Number == NAME_NO_NUMBER_INTERNAL)
	{
		const FNameTable& table = FNameTable::Get();
		return table.GetText(ComparisonIndex).Compare(table.GetText(other.ComparisonIndex), ESearchCase::IgnoreCase);
	}
	TStringBuilder<256> text, otherText;
	AppendString(text);
	other.AppendString(otherText);
	return text.ToView().Compare(otherText, ESearchCase::IgnoreCase);
}

FString FName::NameToDisplayString(const FString& name, bool isBool)
{
	FStringView text(name);
	if (isBool && text.Len() > 1 && text[0] == 'b' && FChar::IsUpper(text[1]))
	{
		text = text.Mid(1);
	}
	TStringBuilder<256> display;
	for (int32 index = 0; index < text.Len(); ++index)
	{
		const TCHAR c = text[index];
		const TCHAR before = index > 0 ? text[index - 1] : '_';
		if (c == '_' || before == '_')
		{
			display.AppendChar(c == '_' ? ' ' : FChar::ToUpper(c));
			continue;
		}
		// A capital letter begins a new word after a lowercase letter or a digit. So does the S in "HTTPServer".
		const bool endsCapitals = FChar::IsUpper(before) && index + 1 < text.Len() && FChar::IsLower(text[index + 1]);
		if (FChar::IsUpper(c) && (endsCapitals || FChar::IsLower(before) || FChar::IsDigit(before)))
		{
			display.AppendChar(' ');
		}
		display.AppendChar(c);
	}
	return FString(display.ToView().TrimStartAndEnd());
}

FString LexToString(const FName& name)
{
	return name.ToString();
}

void LexFromString(FName& out, const TCHAR* text)
{
	out = FName(text);
}
