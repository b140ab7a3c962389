#include "Misc/Base64.h"

#include <cstring>

namespace
{
	constexpr char Alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

	/** Returns the six bits that a character stands for, or -1. */
	int32 ValueOf(TCHAR c)
	{
		const char* const found = c && c < 0x80 ? std::strchr(Alphabet, c) : nullptr;
		return found ? int32(found - Alphabet) : INDEX_NONE;
	}
}

FString FBase64::Encode(const uint8* bytes, uint32 length)
{
	FString text;
	text.Reserve(int32((length + 2) / 3 * 4));
	for (uint32 place = 0; place < length; place += 3)
	{
		const uint32 left = length - place;
		const uint32 three = bytes[place] << 16 | (left > 1 ? bytes[place + 1] << 8 : 0) | (left > 2 ? bytes[place + 2] : 0);
		text.AppendChar(Alphabet[three >> 18]);
		text.AppendChar(Alphabet[three >> 12 & 63]);
		text.AppendChar(left > 1 ? Alphabet[three >> 6 & 63] : '=');
		text.AppendChar(left > 2 ? Alphabet[three & 63] : '=');
	}
	return text;
}

FString FBase64::Encode(const FString& text)
{
	TArray<uint8> bytes;
	bytes.Reserve(text.Len());
	for (const TCHAR c : text)
	{
		bytes.Add(uint8(c));
	}
	return Encode(bytes);
}

bool FBase64::Decode(const FString& text, TArray<uint8>& out)
{
	const int32 length = text.Len();
	if (length % 4 != 0)
	{
		return false;
	}
	const int32 fill = length == 0 || text[length - 1] != '=' ? 0 : text[length - 2] != '=' ? 1 : 2;
	TArray<uint8> bytes;
	bytes.Reserve(length / 4 * 3);
	uint32 four = 0;
	for (int32 place = 0; place < length; ++place)
	{
		const int32 value = place < length - fill ? ValueOf(text[place]) : 0;
		if (value == INDEX_NONE)
		{
			return false;
		}
		four = four << 6 | uint32(value);
		if (place % 4 == 3)
		{
			bytes.Add(uint8(four >> 16));
			bytes.Add(uint8(four >> 8));
			bytes.Add(uint8(four));
		}
	}
	bytes.SetNum(bytes.Num() - fill);
	out = MoveTemp(bytes);
	return true;
}

bool FBase64::Decode(const FString& text, FString& out)
{
	TArray<uint8> bytes;
	if (!Decode(text, bytes))
	{
		return false;
	}
	FString characters;
	characters.Reserve(bytes.Num());
	for (const uint8 byte : bytes)
	{
		characters.AppendChar(byte);
	}
	out = MoveTemp(characters);
	return true;
}
