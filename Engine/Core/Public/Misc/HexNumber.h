#pragma once

#include "Containers/String.h"

/** Return two hexadecimal digits for each byte. */
ENGINE_API FString BytesToHex(const uint8* bytes, int32 count);
ENGINE_API FString BytesToHexLower(const uint8* bytes, int32 count);
/**
 * Convert hexadecimal digits to bytes. Both functions stop at the first character that is not a hexadecimal digit. `out` needs room for
 * half as many bytes as `text` has characters.
 */
ENGINE_API int32 HexToBytes(const FString& text, uint8* out);
ENGINE_API TArray<uint8> HexToBytes(const FString& text);
