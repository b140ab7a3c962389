#pragma once

#include "Containers/String.h"

/** Converts bytes to and from Base64 text in the standard alphabet, padded with "=". */
struct ENGINE_API FBase64
{
	static FString Encode(const uint8* bytes, uint32 length);
	static FString Encode(const TArray<uint8>& bytes) { return Encode(bytes.GetData(), bytes.Num()); }
	/** Encodes each character as one byte. All characters must be below 256. */
	static FString Encode(const FString& text);

	/** Returns false and does not change `out` if the text is not valid Base64. */
	static bool Decode(const FString& text, TArray<uint8>& out);
	/** Converts each byte to one character. */
	static bool Decode(const FString& text, FString& out);
};
