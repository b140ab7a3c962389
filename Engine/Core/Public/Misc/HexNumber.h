#pragma once

#include "Containers/String.h"

/** Write two digits for each byte. */
ENGINE_API FString BytesToHex(const uint8* bytes, int32 count);
ENGINE_API FString BytesToHexLower(const uint8* bytes, int32 count);
/** Parse digits in upper or lower case, up to the first other character. Write at most half as many bytes as `text` has characters. */
ENGINE_API int32 HexToBytes(const FString& text, uint8* out);
ENGINE_API TArray<uint8> HexToBytes(const FString& text);
