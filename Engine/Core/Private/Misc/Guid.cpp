#include "Misc/Guid.h"

#include "Containers/String.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Base64.h"
#include "Misc/HexNumber.h"
#include "Templates/TypeHash.h"

#include <string.h>
#include <sys/random.h>

FGuid FGuid::NewGuid()
{
	FGuid guid;
	const ssize_t count = getrandom(&guid, sizeof(guid), 0);
	check(count == sizeof(guid));
	return guid;
}

FString FGuid::ToString(EGuidFormats format) const
{
	const uint32 b1 = B >> 16;
	const uint32 b2 = B & 0xFFFF;
	const uint32 c1 = C >> 16;
	const uint32 c2 = C & 0xFFFF;
	switch (format)
	{
	case EGuidFormats::Digits:
		return FString::Printf(TEXT("%08X%08X%08X%08X"), A, B, C, D);
	case EGuidFormats::DigitsWithHyphens:
		return FString::Printf(TEXT("%08X-%04X-%04X-%04X-%04X%08X"), A, b1, b2, c1, c2, D);
	case EGuidFormats::DigitsWithHyphensInBraces:
		return FString::Printf(TEXT("{%08X-%04X-%04X-%04X-%04X%08X}"), A, b1, b2, c1, c2, D);
	case EGuidFormats::Short:
		uint8 bytes[sizeof(FGuid)];
		memcpy(bytes, this, sizeof(bytes));
		return FBase64::Encode(bytes, sizeof(bytes)).Left(22).Replace(TEXT("+"), TEXT("-")).Replace(TEXT("/"), TEXT("_"));
	}
	return FString();
}

bool FGuid::Parse(const FString& text, FGuid& out)
{
	if (text.Len() == 22)
	{
		const FString encoded = text.Replace(TEXT("-"), TEXT("+")).Replace(TEXT("_"), TEXT("/")) + TEXT("==");
		TArray<uint8> bytes;
		if (!FBase64::Decode(encoded, bytes) || bytes.Num() != sizeof(FGuid))
		{
			return false;
		}
		memcpy(&out, bytes.GetData(), sizeof(FGuid));
		return true;
	}

	FString digits = text;
	if (text.Len() == 38 && text[0] == u'{' && text[37] == u'}')
	{
		digits = text.Mid(1, 36);
	}
	if (digits.Len() == 36 && digits[8] == u'-' && digits[13] == u'-' && digits[18] == u'-' && digits[23] == u'-')
	{
		digits = digits.Replace(TEXT("-"), TEXT(""));
	}
	uint8 bytes[sizeof(FGuid)];
	if (digits.Len() != 32 || HexToBytes(digits, bytes) != sizeof(FGuid))
	{
		return false;
	}
	for (int32 i = 0; i < 4; ++i)
	{
		const uint8* word = bytes + 4 * i;
		out[i] = uint32(word[0]) << 24 | uint32(word[1]) << 16 | uint32(word[2]) << 8 | word[3];
	}
	return true;
}

uint32 GetTypeHash(const FGuid& guid)
{
	return HashCombine(HashCombine(guid.A, guid.B), HashCombine(guid.C, guid.D));
}
