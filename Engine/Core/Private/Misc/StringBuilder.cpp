#include "Misc/StringBuilder.h"

#include "HAL/Memory.h"
#include "Misc/AssertionMacros.h"
#include "Templates/Utility.h"

#include <cstring>
#include <unicode/ustring.h>

FStringBuilderBase::~FStringBuilderBase()
{
	if (Text != Buffer)
	{
		FMemory::Free(Text);
	}
}

const TCHAR* FStringBuilderBase::ToString() const
{
	// One character of the capacity is always free for the terminating zero.
	Text[Length] = 0;
	return Text;
}

FStringBuilderBase& FStringBuilderBase::Append(FStringView text)
{
	if (!text.IsEmpty())
	{
		std::memcpy(Extend(text.Len()), text.GetData(), text.Len() * sizeof(TCHAR));
	}
	return *this;
}

FStringBuilderBase& FStringBuilderBase::AppendUtf8(const ANSICHAR* text, int32 length)
{
	// A text never has more UTF-16 code units than bytes in UTF-8.
	TCHAR* const end = Extend(length);
	int32 written = 0;
	UErrorCode status = U_ZERO_ERROR;
	u_strFromUTF8WithSub(end, length, &written, text, length, 0xFFFD, nullptr, &status);
	RemoveSuffix(length - written);
	return *this;
}

void FStringBuilderBase::Grow(int32 count)
{
	const int64 needed = int64(Length) + count + 1, doubled = int64(Capacity) * 2;
	checkf(needed <= TNumericLimits<int32>::Max(), TEXT("A text of %lld characters is too long"), needed);
	Capacity = int32(doubled > TNumericLimits<int32>::Max() ? needed : doubled > needed ? doubled : needed);
	TCHAR* const grown = static_cast<TCHAR*>(FMemory::Malloc(Capacity * sizeof(TCHAR)));
	std::memcpy(grown, Text, Length * sizeof(TCHAR));
	if (Text != Buffer)
	{
		FMemory::Free(Text);
	}
	Text = grown;
}
