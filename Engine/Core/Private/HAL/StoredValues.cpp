#include "Containers/Map.h"
#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformMisc.h"
#include "HAL/PlatformProcess.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Misc/Parse.h"
#include "Misc/Paths.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

// All values are in one text file in the user's folder. Each line contains store, section, key and value in quotes. Several programs may
// use the file, so each access reads it again, and writing needs a lock.

namespace
{
	/** Store, section and key of a value, each in quotes. */
	using FValueId = FString;
	using FValues = TMap<FValueId, FString>;

	FString Quote(const FString& text)
	{
		return TEXT("\"") + text.ReplaceCharWithEscapedChar() + TEXT("\"");
	}

	FValueId MakeId(const FString& store, const FString& section, const FString& key)
	{
		return Quote(store) + TEXT(" ") + Quote(section) + TEXT(" ") + Quote(key);
	}

	FString GetFolder()
	{
		return FPlatformProcess::UserSettingsDir() / GInternalProjectName;
	}

	FString GetPath()
	{
		return GetFolder() / TEXT("StoredValues.txt");
	}

	/** Skips damaged lines. */
	FValues Load()
	{
		FValues values;
		TArray<FString> lines;
		if (FPaths::FileExists(GetPath()))
		{
			FFileHelper::LoadFileToStringArray(lines, *GetPath());
		}
		for (const FString& line : lines)
		{
			FString parts[4];
			const TCHAR* rest = *line;
			bool isWhole = true;
			for (FString& part : parts)
			{
				int32 length = 0;
				isWhole = isWhole && FParse::QuotedString(rest, part, &length);
				rest += isWhole ? length : 0;
				rest += *rest == TEXT(' ') ? 1 : 0;
			}
			if (isWhole)
			{
				values.Add(MakeId(parts[0], parts[1], parts[2]), parts[3]);
			}
		}
		return values;
	}

	/** Writes a new file, then replaces the old one. Only the user can read it. */
	bool Save(const FValues& values)
	{
		FString text;
		for (const TPair<FValueId, FString>& value : values)
		{
			text += value.Key + TEXT(" ") + Quote(value.Value) + TEXT("\n");
		}
		return FFileHelper::SaveStringToFile(
			text, *GetPath(), FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM, FILEWRITE_OwnerOnly);
	}

	/** Prevents other threads and programs from writing while this object exists. */
	class FWriteLock
	{
	public:
		FWriteLock() : File(open(TCHAR_TO_UTF8(*(GetFolder() / TEXT("StoredValues.lock"))), O_CREAT | O_RDWR | O_CLOEXEC, 0600))
		{
			flock(File, LOCK_EX);
		}
		~FWriteLock() { close(File); }

	private:
		int File;
	};
}

bool FPlatformMisc::GetStoredValue(const FString& storeId, const FString& sectionName, const FString& keyName, FString& outValue)
{
	const FValues values = Load();
	const FString* value = values.Find(MakeId(storeId, sectionName, keyName));
	if (!value)
	{
		return false;
	}
	outValue = *value;
	return true;
}

bool FPlatformMisc::SetStoredValue(
	const FString& storeId, const FString& sectionName, const FString& keyName, const FString& value)
{
	IFileManager::Get().MakeDirectory(*GetFolder(), true);
	FWriteLock lock;
	FValues values = Load();
	const FValueId id = MakeId(storeId, sectionName, keyName);
	// Does not write an unchanged value, because callers often store the same value again, and writing to the disk is slow.
	const FString* const present = values.Find(id);
	if (present && present->Equals(value))
	{
		return true;
	}
	values.Add(id, value);
	return Save(values);
}
