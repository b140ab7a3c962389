#pragma once

#include "Containers/Array.h"
#include "Containers/StringView.h"

class FString;

/** Reads and writes whole files, on any thread. A file is written either completely or not at all. */
struct ENGINE_API FFileHelper
{
	enum class EEncodingOptions
	{
		/** ASCII if possible, otherwise UTF-16 with a byte order mark. */
		AutoDetect,
		ForceUTF8WithoutBOM,
	};

	static bool LoadFileToArray(TArray<uint8>& out, const TCHAR* path);
	static bool LoadFileToArray(TArray64<uint8>& out, const TCHAR* path);
	/** Accepts UTF-8, and UTF-16 with a byte order mark. */
	static bool LoadFileToString(FString& out, const TCHAR* path);
	/** Reads all lines that are not empty. */
	static bool LoadFileToStringArray(TArray<FString>& outLines, const TCHAR* path);

	static bool SaveArrayToFile(const TArray<uint8>& bytes, const TCHAR* path, uint32 writeFlags = 0);
	static bool SaveArrayToFile(const TArray64<uint8>& bytes, const TCHAR* path, uint32 writeFlags = 0);
	static bool SaveStringToFile(
		FStringView text, const TCHAR* path, EEncodingOptions encoding = EEncodingOptions::AutoDetect, uint32 writeFlags = 0);
};
