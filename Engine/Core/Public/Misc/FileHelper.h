#pragma once

#include "Containers/Array.h"
#include "Containers/StringView.h"

class FString;

/** Whole files in one call, from any thread. What is written appears complete or not at all. */
struct ENGINE_API FFileHelper
{
	enum class EEncodingOptions
	{
		/** Plain bytes while every character is ASCII, else UTF-16 behind its mark. */
		AutoDetect,
		ForceUTF8WithoutBOM,
	};

	static bool LoadFileToArray(TArray<uint8>& out, const TCHAR* path);
	static bool LoadFileToArray(TArray64<uint8>& out, const TCHAR* path);
	/** UTF-8, or UTF-16 behind its mark. */
	static bool LoadFileToString(FString& out, const TCHAR* path);
	/** The lines that are not empty. */
	static bool LoadFileToStringArray(TArray<FString>& outLines, const TCHAR* path);

	static bool SaveArrayToFile(const TArray<uint8>& bytes, const TCHAR* path, uint32 writeFlags = 0);
	static bool SaveArrayToFile(const TArray64<uint8>& bytes, const TCHAR* path, uint32 writeFlags = 0);
	static bool SaveStringToFile(
		FStringView text, const TCHAR* path, EEncodingOptions encoding = EEncodingOptions::AutoDetect, uint32 writeFlags = 0);
};
