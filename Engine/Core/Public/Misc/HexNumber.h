#pragma once

#include "Containers/String.h"

/** Two digits a byte. */
ENGINE_API FString BytesToHex(const uint8* bytes, int32 count);
ENGINE_API FString BytesToHexLower(const uint8* bytes, int32 count);
/** Reads either case up to the first character that is no digit; writes at most half as many bytes as the text is long. */
ENGINE_API int32 HexToBytes(const FString& text, uint8* out);
ENGINE_API TArray<uint8> HexToBytes(const FString& text);
