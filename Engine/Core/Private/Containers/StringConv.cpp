#include "Containers/StringConv.h"

#include <cstring>
#include <unicode/ustring.h>

FTCHARToUTF8::FTCHARToUTF8(FStringView text)
{
	constexpr int32 mostBytesPerUnit = 3;
	checkf(text.Len() < TNumericLimits<int32>::Max() / mostBytesPerUnit, TEXT("A text of %d characters is too long to convert"),
		text.Len());
	Bytes.SetNumUninitialized(text.Len() * mostBytesPerUnit + 1);
	int32 written = 0;
	UErrorCode status = U_ZERO_ERROR;
	u_strToUTF8WithSub(Bytes.GetData(), Bytes.Num() - 1, &written, text.GetData(), text.Len(), 0xFFFD, nullptr, &status);
	Bytes[written] = 0;
	Bytes.SetNumUninitialized(written + 1, false);
}

FUTF8ToTCHAR::FUTF8ToTCHAR(const ANSICHAR* text) : FUTF8ToTCHAR(text, text ? int32(std::strlen(text)) : 0) {}
