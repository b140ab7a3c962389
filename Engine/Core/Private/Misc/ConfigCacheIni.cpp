#include "Misc/ConfigCacheIni.h"

#include "Logging/LogMacros.h"
#include "Misc/CString.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"

// Constructors of global objects read settings. So the cache is initialized at compile time, and the file names are initialized before all
// other global objects.
static constinit FConfigCacheIni Cache;
constinit FConfigCacheIni* const GConfig = &Cache;

#define CONFIG_NAME __attribute__((init_priority(101)))
CONFIG_NAME FString GEngineIni = TEXT("Engine");
CONFIG_NAME FString GGameIni = TEXT("Game");
CONFIG_NAME FString GInputIni = TEXT("Input");
CONFIG_NAME FString GScalabilityIni = TEXT("Scalability");
CONFIG_NAME FString GGameUserSettingsIni = TEXT("GameUserSettings");
CONFIG_NAME FString GEditorPerProjectIni = TEXT("EditorPerProjectUserSettings");
#undef CONFIG_NAME

struct FConfigCacheIni::FCachedFile
{
	/** File to which changes are written. */
	FString Path;
	/** Values from the project's configuration file. */
	FConfigFile Base;
	/** Values from the project's configuration file and from the file of this computer, which takes precedence. */
	FConfigFile Values;
	/** Values when this process last read or wrote the file. */
	FConfigFile Written;
	TArray<FString> Mistakes;
	bool bIsChanged = false;

	void Read(const FString& path, FConfigFile& into)
	{
		FString text;
		TArray<FString> mistakes;
		if (FFileHelper::LoadFileToString(text, *path))
		{
			into.Combine(text, &mistakes);
		}
		for (const FString& mistake : mistakes)
		{
			Mistakes.Add(path + TEXT(":") + mistake);
		}
	}
};

FConfigCacheIni::FCachedFile& FConfigCacheIni::Load(const FString& file)
{
	if (!Files)
	{
		Files = new TMap<FString, FCachedFile*>;
	}
	if (FCachedFile** const found = Files->Find(file))
	{
		return **found;
	}

	FCachedFile* const loaded = new FCachedFile;
	Files->Add(file, loaded);
	const bool isPath = file.Contains(TEXT("/")) || file.Contains(TEXT("."));
	if (isPath)
	{
		loaded->Path = file;
	}
	else
	{
		loaded->Path = FPaths::GeneratedConfigDir() + file + TEXT(".ini");
		loaded->Read(FPaths::ProjectConfigDir() + TEXT("Default") + file + TEXT(".ini"), loaded->Base);
	}
	loaded->Values = loaded->Base;
	loaded->Read(loaded->Path, loaded->Values);
	loaded->Written = loaded->Values;
	return *loaded;
}

bool FConfigCacheIni::GetString(const TCHAR* section, const TCHAR* key, FString& value, const FString& file)
{
	const FConfigSection* const found = Load(file).Values.FindSection(section);
	const FString* const text = found ? found->Find(key) : nullptr;
	if (text)
	{
		value = *text;
	}
	return text != nullptr;
}

bool FConfigCacheIni::GetBool(const TCHAR* section, const TCHAR* key, bool& value, const FString& file)
{
	FString text;
	const bool exists = GetString(section, key, text, file);
	value = exists ? FToBoolHelper::FromCStringWide(*text) : value;
	return exists;
}

bool FConfigCacheIni::GetInt(const TCHAR* section, const TCHAR* key, int32& value, const FString& file)
{
	FString text;
	const bool exists = GetString(section, key, text, file);
	value = exists ? FCString::Atoi(*text) : value;
	return exists;
}

bool FConfigCacheIni::GetInt64(const TCHAR* section, const TCHAR* key, int64& value, const FString& file)
{
	FString text;
	const bool exists = GetString(section, key, text, file);
	value = exists ? FCString::Atoi64(*text) : value;
	return exists;
}

bool FConfigCacheIni::GetFloat(const TCHAR* section, const TCHAR* key, float& value, const FString& file)
{
	FString text;
	const bool exists = GetString(section, key, text, file);
	value = exists ? FCString::Atof(*text) : value;
	return exists;
}

int32 FConfigCacheIni::GetArray(const TCHAR* section, const TCHAR* key, TArray<FString>& values, const FString& file)
{
	values.Reset();
	if (const FConfigSection* const found = Load(file).Values.FindSection(section))
	{
		found->FindAll(key, values);
	}
	return values.Num();
}

void FConfigCacheIni::SetString(const TCHAR* section, const TCHAR* key, const TCHAR* value, const FString& file)
{
	FCachedFile& cached = Load(file);
	cached.Values.FindOrAddSection(section).Set(key, value);
	cached.bIsChanged = true;
}

void FConfigCacheIni::SetBool(const TCHAR* section, const TCHAR* key, bool value, const FString& file)
{
	SetString(section, key, value ? TEXT("True") : TEXT("False"), file);
}

void FConfigCacheIni::SetInt(const TCHAR* section, const TCHAR* key, int32 value, const FString& file)
{
	SetInt64(section, key, value, file);
}

void FConfigCacheIni::SetInt64(const TCHAR* section, const TCHAR* key, int64 value, const FString& file)
{
	SetString(section, key, *FString::Printf(TEXT("%lld"), value), file);
}

void FConfigCacheIni::SetFloat(const TCHAR* section, const TCHAR* key, float value, const FString& file)
{
	// With nine digits, the text can be converted back to exactly the same float.
	SetString(section, key, *FString::Printf(TEXT("%.9g"), value), file);
}

void FConfigCacheIni::SetArray(const TCHAR* section, const TCHAR* key, const TArray<FString>& values, const FString& file)
{
	FCachedFile& cached = Load(file);
	FConfigSection& found = cached.Values.FindOrAddSection(section);
	found.Remove(key);
	for (const FString& value : values)
	{
		found.Add(key, value);
	}
	cached.bIsChanged = true;
}

bool FConfigCacheIni::RemoveKey(const TCHAR* section, const TCHAR* key, const FString& file)
{
	FCachedFile& cached = Load(file);
	const bool removed = cached.Values.FindSection(section) && cached.Values.FindOrAddSection(section).Remove(key);
	cached.bIsChanged |= removed;
	return removed;
}

bool FConfigCacheIni::EmptySection(const TCHAR* section, const FString& file)
{
	FCachedFile& cached = Load(file);
	const bool removed = cached.Values.RemoveSection(section);
	cached.bIsChanged |= removed;
	return removed;
}

bool FConfigCacheIni::GetSection(const TCHAR* section, TArray<FString>& lines, const FString& file)
{
	lines.Reset();
	const FConfigSection* const found = Load(file).Values.FindSection(section);
	if (found)
	{
		for (const FConfigSection::FEntry& entry : found->GetEntries())
		{
			lines.Add(entry.Key + TEXT("=") + entry.Value);
		}
	}
	return found != nullptr;
}

void FConfigCacheIni::GetSectionNames(const FString& file, TArray<FString>& names)
{
	names.Reset();
	Load(file).Values.GetSectionNames(names);
}

const TArray<FString>& FConfigCacheIni::GetMistakes(const FString& file)
{
	return Load(file).Mistakes;
}

void FConfigCacheIni::Flush(bool removeFromCache, const FString& file)
{
	if (!Files)
	{
		return;
	}
	TArray<FString> names;
	Files->GetKeys(names);
	for (const FString& name : names)
	{
		if (!file.IsEmpty() && name != file)
		{
			continue;
		}
		FCachedFile* const cached = Files->FindChecked(name);
		if (cached->bIsChanged)
		{
			// Adds the changes of this process to the current file, because another process of the same user may have changed other values.
			// If somebody has deleted the file, writes all values again.
			FString text;
			FConfigFile current = FFileHelper::LoadFileToString(text, *cached->Path) ? cached->Base : cached->Written;
			current.Combine(text);
			current.Combine(cached->Values.DifferenceFrom(cached->Written));
			cached->bIsChanged = !FFileHelper::SaveStringToFile(
				current.DifferenceFrom(cached->Base), *cached->Path, FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM);
			if (!cached->bIsChanged)
			{
				cached->Written = cached->Values;
			}
		}
		if (removeFromCache)
		{
			Files->Remove(name);
			delete cached;
		}
	}
}

void FConfigCacheIni::Reset()
{
	if (Files)
	{
		for (const auto& [name, cached] : *Files)
		{
			delete cached;
		}
		delete Exchange(Files, nullptr);
	}
}
