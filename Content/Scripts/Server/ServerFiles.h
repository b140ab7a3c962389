#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

// What a dedicated server keeps for its next start lies beside the saves, for its owner alone.

FString GetServerFilePath(const TCHAR* fileName);
/** A crash or a full disk leaves what was there before. */
bool WriteServerFile(const TArray<uint8>& bytes, const FString& path);
