#include "Misc/FileHelper.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "Serialization/Archive.h"

#include <memory>
#include <string.h>

template <typename ArrayType>
static bool Load(ArrayType& out, const TCHAR* path)
{
	using SizeType = decltype(out.Num());
	out.Reset();
	const std::unique_ptr<FArchive> reader(IFileManager::Get().CreateFileReader(path));
	if (!reader || reader->TotalSize() > TNumericLimits<SizeType>::Max())
	{
		return false;
	}
	out.SetNumUninitialized(SizeType(reader->TotalSize()));
	reader->Serialize(out.GetData(), out.Num());
	if (!reader->Close())
	{
		out.Empty();
		return false;
	}
	return true;
}

static bool Save(const void* bytes, int64 count, const TCHAR* path, uint32 writeFlags)
{
	const std::unique_ptr<FArchive> writer(IFileManager::Get().CreateFileWriter(path, writeFlags));
	if (!writer)
	{
		return false;
	}
	writer->Serialize(const_cast<void*>(bytes), count);
	return writer->Close();
}

bool FFileHelper::LoadFileToArray(TArray<uint8>& out, const TCHAR* path)
{
	return Load(out, path);
}

bool FFileHelper::LoadFileToArray(TArray64<uint8>& out, const TCHAR* path)
{
	return Load(out, path);
}

bool FFileHelper::LoadFileToString(FString& out, const TCHAR* path)
{
	TArray<uint8> bytes;
	if (!Load(bytes, path))
	{
		return false;
	}
	const ANSICHAR* const text = reinterpret_cast<const ANSICHAR*>(bytes.GetData());
	const int32 count = bytes.Num();
	if (count >= 2 && memcmp(text, "\xFF\xFE", 2) == 0)
	{
		TArray<TCHAR> characters;
		characters.SetNumUninitialized(count / 2 - 1);
		memcpy(characters.GetData(), text + 2, characters.Num() * sizeof(TCHAR));
		out = FString(FStringView(characters.GetData(), characters.Num()));
		return true;
	}
	const int32 markLength = count >= 3 && memcmp(text, "\xEF\xBB\xBF", 3) == 0 ? 3 : 0;
	const FUTF8ToTCHAR converted(text + markLength, count - markLength);
	out = FString(FStringView(converted.Get(), converted.Length()));
	return true;
}

bool FFileHelper::LoadFileToStringArray(TArray<FString>& outLines, const TCHAR* path)
{
	FString text;
	const bool isLoaded = LoadFileToString(text, path);
	text.ParseIntoArrayLines(outLines);
	return isLoaded;
}

bool FFileHelper::SaveArrayToFile(const TArray<uint8>& bytes, const TCHAR* path, uint32 writeFlags)
{
	return Save(bytes.GetData(), bytes.Num(), path, writeFlags);
}

bool FFileHelper::SaveArrayToFile(const TArray64<uint8>& bytes, const TCHAR* path, uint32 writeFlags)
{
	return Save(bytes.GetData(), bytes.Num(), path, writeFlags);
}

bool FFileHelper::SaveStringToFile(FStringView text, const TCHAR* path, EEncodingOptions encoding, uint32 writeFlags)
{
	bool isAscii = true;
	for (const TCHAR c : text)
	{
		isAscii &= c < 128;
	}
	if (isAscii || encoding == EEncodingOptions::ForceUTF8WithoutBOM)
	{
		const FTCHARToUTF8 converted(text);
		return Save(converted.Get(), converted.Length(), path, writeFlags);
	}
	TArray<TCHAR> marked;
	marked.Reserve(text.Len() + 1);
	marked.Add(0xFEFF);
	marked.Append(text.GetData(), text.Len());
	return Save(marked.GetData(), marked.Num() * sizeof(TCHAR), path, writeFlags);
}
