#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"

/** Lines of one section, in the order of the file. If a key occurs several times, its values form an array. */
class ENGINE_API FConfigSection
{
public:
	struct FEntry
	{
		FString Key;
		FString Value;
	};

	const TArray<FEntry>& GetEntries() const { return Entries; }
	/** Returns the last value of a key, or null if the key does not exist. */
	const FString* Find(FStringView key) const;
	void FindAll(FStringView key, TArray<FString>& outValues) const;

	/** Replaces all values of a key with a single value. It is stored at the position of the first old value. */
	void Set(FStringView key, FStringView value);
	void Add(FStringView key, FStringView value);
	void AddUnique(FStringView key, FStringView value);
	bool Remove(FStringView key);
	bool RemoveValue(FStringView key, FStringView value);

private:
	TArray<FEntry> Entries;
};

/**
 * Configuration file: sections of `Key=Value` lines. Names are not case-sensitive.
 *
 * Several texts can be combined as layers. The lines of each layer change the result of the earlier layers. `Key=` replaces all values.
 * `+Key=` adds a value unless it already exists. `.Key=` always adds a value. `-Key=` removes a value. `!Key=` removes all values.
 */
class ENGINE_API FConfigFile
{
public:
	/** Applies the lines of `text` to this file. Adds a message to `mistakes` for each invalid line. */
	void Combine(FStringView text, TArray<FString>* mistakes = nullptr);
	/** Returns the lines that have to be combined with `base` to get the content of this file. */
	FString DifferenceFrom(const FConfigFile& base) const;

	const FConfigSection* FindSection(FStringView name) const;
	FConfigSection& FindOrAddSection(FStringView name);
	bool RemoveSection(FStringView name);
	void GetSectionNames(TArray<FString>& out) const;

private:
	TMap<FString, FConfigSection> Sections;
};

/**
 * Configuration of the process. Values in this computer's `Saved/Config/X.ini` override the project's `Config/DefaultX.ini`. `Flush` writes
 * the values that this process has changed, and keeps all others that are in the file by then.
 *
 * Files are read on first use, so global constructors may read settings. The parameter `file` is one of the names below, or the path of any
 * other configuration file. Game thread only.
 */
class ENGINE_API FConfigCacheIni
{
public:
	/** Return false and do not change `value` if the key does not exist. */
	bool GetString(const TCHAR* section, const TCHAR* key, FString& value, const FString& file);
	bool GetBool(const TCHAR* section, const TCHAR* key, bool& value, const FString& file);
	bool GetInt(const TCHAR* section, const TCHAR* key, int32& value, const FString& file);
	bool GetInt64(const TCHAR* section, const TCHAR* key, int64& value, const FString& file);
	bool GetFloat(const TCHAR* section, const TCHAR* key, float& value, const FString& file);
	/** Reads all values of a key and returns their number. */
	int32 GetArray(const TCHAR* section, const TCHAR* key, TArray<FString>& values, const FString& file);

	void SetString(const TCHAR* section, const TCHAR* key, const TCHAR* value, const FString& file);
	void SetBool(const TCHAR* section, const TCHAR* key, bool value, const FString& file);
	void SetInt(const TCHAR* section, const TCHAR* key, int32 value, const FString& file);
	void SetInt64(const TCHAR* section, const TCHAR* key, int64 value, const FString& file);
	void SetFloat(const TCHAR* section, const TCHAR* key, float value, const FString& file);
	void SetArray(const TCHAR* section, const TCHAR* key, const TArray<FString>& values, const FString& file);

	bool RemoveKey(const TCHAR* section, const TCHAR* key, const FString& file);
	bool EmptySection(const TCHAR* section, const FString& file);
	/** Reads the lines of a section as `key=value`, in the order of the file. */
	bool GetSection(const TCHAR* section, TArray<FString>& lines, const FString& file);
	void GetSectionNames(const FString& file, TArray<FString>& names);
	/** Returns messages about invalid lines, each with path and line number. */
	const TArray<FString>& GetMistakes(const FString& file);

	/** Writes the changes of one file, or of all files. With `removeFromCache`, the file is read again on its next use. */
	void Flush(bool removeFromCache, const FString& file = FString());
	/** Removes all files from the cache, without writing their changes. */
	void Reset();

private:
	struct FCachedFile;
	FCachedFile& Load(const FString& file);

	/** Cached files. Created on first use and never destroyed, because global destructors may still read settings. */
	TMap<FString, FCachedFile*>* Files = nullptr;
};

ENGINE_API extern FConfigCacheIni* const GConfig;

/** Names of the configuration files */
ENGINE_API extern FString GEngineIni;
ENGINE_API extern FString GGameIni;
ENGINE_API extern FString GInputIni;
ENGINE_API extern FString GScalabilityIni;
ENGINE_API extern FString GGameUserSettingsIni;
ENGINE_API extern FString GEditorPerProjectIni;
