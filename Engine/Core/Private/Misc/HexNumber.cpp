#include "Misc/HexNumber.h"

#include "Misc/Char.h"

namespace
{
	FString ToDigits(const uint8* bytes, int32 count, const char* digits)
	{
		FString text;
		text.Reserve(count * 2);
		for (; count > 0; --count, ++bytes)
		{
			text.AppendChar(digits[*bytes >> 4]).AppendChar(digits[*bytes & 15]);
		}
		return text;
	}
}

FString BytesToHex(const uint8* bytes, int32 count)
{
	return ToDigits(bytes, count, "0123456789ABCDEF");
}

FString BytesToHexLower(const uint8* bytes, int32 count)
{
	return ToDigits(bytes, count, "0123456789abcdef");
}

int32 HexToBytes(const FString& text, uint8* out)
{
	int32 count = 0;
	for (const TCHAR* digit = *text; FChar::IsHexDigit(digit[0]) && FChar::IsHexDigit(digit[1]); digit += 2)
	{
		out[count++] = uint8(FChar::HexDigitToInt(digit[0]) << 4 | FChar::HexDigitToInt(digit[1]));
	}
	return count;
}

TArray<uint8> HexToBytes(const FString& text)
{
	TArray<uint8> bytes;
	bytes.SetNum(text.Len() / 2);
	bytes.SetNum(HexToBytes(text, bytes.GetData()));
	return bytes;
}
