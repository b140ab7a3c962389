#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

// Files that a dedicated server needs after a restart. They are stored beside the saves and readable only for the system user.

FString GetServerFilePath(const TCHAR* fileName);
/** Replaces the file only after everything was written, so that a crash or a full disk cannot damage it. */
bool WriteServerFile(const TArray<uint8>& bytes, const FString& path);
