#include "Containers/StringView.h"

#include "Containers/CaseFolding.h"
#include "Templates/Utility.h"

namespace
{
	bool IsEqual(const TCHAR* a, const TCHAR* b, int32 length, ESearchCase searchCase)
	{
		if (searchCase == ESearchCase::CaseSensitive)
		{
			return length == 0 || std::memcmp(a, b, length * sizeof(TCHAR)) == 0;
		}
		for (; length >= 4; length -= 4, a += 4, b += 4)
		{
			const uint64 fourOfA = LoadFourCharacters(a), fourOfB = LoadFourCharacters(b);
			if (fourOfA != fourOfB && FoldFourCharacters(fourOfA) != FoldFourCharacters(fourOfB))
			{
				return false;
			}
		}
		for (; length > 0; --length, ++a, ++b)
		{
			if (FChar::ToLower(*a) != FChar::ToLower(*b))
			{
				return false;
			}
		}
		return true;
	}
}

FStringView::FStringView(const TCHAR* text) : Text(text), Length(text ? FCString::Strlen(text) : 0) {}

FStringView FStringView::Left(int32 count) const
{
	return FStringView(Text, count < 0 ? 0 : count < Length ? count : Length);
}

FStringView FStringView::Right(int32 count) const
{
	count = count < 0 ? 0 : count < Length ? count : Length;
	return FStringView(Text + Length - count, count);
}

FStringView FStringView::Mid(int32 start, int32 count) const
{
	const int64 end = int64(start) + count;
	const FStringView head = Left(end < Length ? int32(end) : Length);
	return head.Right(start > 0 ? head.Length - start : head.Length);
}

FStringView FStringView::TrimStart() const
{
	int32 blanks = 0;
	while (blanks < Length && FChar::IsWhitespace(Text[blanks]))
	{
		++blanks;
	}
	return Mid(blanks);
}

FStringView FStringView::TrimEnd() const
{
	int32 length = Length;
	while (length > 0 && FChar::IsWhitespace(Text[length - 1]))
	{
		--length;
	}
	return Left(length);
}

bool FStringView::Equals(FStringView other, ESearchCase searchCase) const
{
	return Length == other.Length && IsEqual(Text, other.Text, Length, searchCase);
}

int32 FStringView::Compare(FStringView other, ESearchCase searchCase) const
{
	const int32 common = Length < other.Length ? Length : other.Length;
	for (int32 index = 0; index < common; ++index)
	{
		TCHAR a = Text[index], b = other.Text[index];
		if (a != b)
		{
			if (searchCase == ESearchCase::IgnoreCase)
			{
				a = FChar::ToLower(a), b = FChar::ToLower(b);
			}
			if (a != b)
			{
				return int32(a) - int32(b);
			}
		}
	}
	return Length - other.Length;
}

bool FStringView::StartsWith(FStringView prefix, ESearchCase searchCase) const
{
	return prefix.Length <= Length && IsEqual(Text, prefix.Text, prefix.Length, searchCase);
}

bool FStringView::EndsWith(FStringView suffix, ESearchCase searchCase) const
{
	return suffix.Length <= Length && IsEqual(Text + Length - suffix.Length, suffix.Text, suffix.Length, searchCase);
}

int32 FStringView::Find(FStringView find, ESearchCase searchCase, ESearchDir searchDir, int32 start) const
{
	const int32 last = Length - find.Length;
	if (find.IsEmpty())
	{
		return searchDir == ESearchDir::FromStart ? 0 : Length;
	}
	// Tests the first character separately, because this test quickly excludes most positions.
	const TCHAR lower = searchCase == ESearchCase::IgnoreCase ? FChar::ToLower(find[0]) : find[0];
	const TCHAR upper = searchCase == ESearchCase::IgnoreCase ? FChar::ToUpper(find[0]) : find[0];
	const auto matches = [&](int32 index)
	{ return (Text[index] == lower || Text[index] == upper) && IsEqual(Text + index, find.Text, find.Length, searchCase); };

	if (searchDir == ESearchDir::FromStart)
	{
		for (int32 index = start > 0 ? start : 0; index <= last; ++index)
		{
			if (matches(index))
			{
				return index;
			}
		}
	}
	else
	{
		for (int32 index = start >= 0 && start < Length ? start - find.Length : last; index >= 0; --index)
		{
			if (matches(index))
			{
				return index;
			}
		}
	}
	return INDEX_NONE;
}

bool FStringView::FindChar(TCHAR c, int32& outIndex) const
{
	outIndex = Find(FStringView(&c, 1), ESearchCase::CaseSensitive);
	return outIndex != INDEX_NONE;
}

bool FStringView::FindLastChar(TCHAR c, int32& outIndex) const
{
	outIndex = Find(FStringView(&c, 1), ESearchCase::CaseSensitive, ESearchDir::FromEnd);
	return outIndex != INDEX_NONE;
}

uint32 GetTypeHash(FStringView text)
{
	constexpr uint64 factor = 0x9E3779B97F4A7C15;
	const TCHAR* characters = text.GetData();
	int32 length = text.Len();
	uint64 hash = uint64(length) * factor;
	const auto mix = [&hash](uint64 four)
	{
		hash = (hash ^ FoldFourCharacters(four)) * factor;
		hash ^= hash >> 32;
	};
	for (; length >= 4; length -= 4, characters += 4)
	{
		mix(LoadFourCharacters(characters));
	}
	if (length > 0)
	{
		uint64 rest = 0;
		std::memcpy(&rest, characters, length * sizeof(TCHAR));
		mix(rest);
	}
	return uint32(hash);
}
