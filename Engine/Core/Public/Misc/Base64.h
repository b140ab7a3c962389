#pragma once

#include "Containers/String.h"

/** Bytes as text in the standard alphabet, filled up with "=". */
struct ENGINE_API FBase64
{
	static FString Encode(const uint8* bytes, uint32 length);
	static FString Encode(const TArray<uint8>& bytes) { return Encode(bytes.GetData(), bytes.Num()); }
	/** Takes each character as one byte, for which it must be below 256. */
	static FString Encode(const FString& text);

	/** False, with `out` untouched, when the text is no Base64. */
	static bool Decode(const FString& text, TArray<uint8>& out);
	/** Makes each byte one character. */
	static bool Decode(const FString& text, FString& out);
};
