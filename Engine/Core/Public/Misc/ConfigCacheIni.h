#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/String.h"

/** The lines of one section, in the order of the file. A key may stand several times: then it is an array. */
class ENGINE_API FConfigSection
{
public:
	struct FEntry
	{
		FString Key;
		FString Value;
	};

	const TArray<FEntry>& GetEntries() const { return Entries; }
	/** The last value of a key, or null. */
	const FString* Find(FStringView key) const;
	void FindAll(FStringView key, TArray<FString>& outValues) const;

	/** One value in place of all there are, at the place of the first. */
	void Set(FStringView key, FStringView value);
	void Add(FStringView key, FStringView value);
	void AddUnique(FStringView key, FStringView value);
	bool Remove(FStringView key);
	bool RemoveValue(FStringView key, FStringView value);

private:
	TArray<FEntry> Entries;
};

/**
 * One configuration file: sections of `Key=Value` lines. Names ignore case.
 *
 * Files lie in layers, and a line changes what the layers below have left: `Key=` replaces, `+Key=` adds a value that is not
 * there yet, `.Key=` adds one in any case, `-Key=` takes one out, and `!Key=` takes out all.
 */
class ENGINE_API FConfigFile
{
public:
	/** Lays the lines of a text over what is there. Adds a word on each line that means nothing. */
	void Combine(FStringView text, TArray<FString>* mistakes = nullptr);
	/** The lines that lead from a lower layer to this file. */
	FString DifferenceFrom(const FConfigFile& base) const;

	const FConfigSection* FindSection(FStringView name) const;
	FConfigSection& FindOrAddSection(FStringView name);
	bool RemoveSection(FStringView name);
	void GetSectionNames(TArray<FString>& out) const;

private:
	TMap<FString, FConfigSection> Sections;
};

/**
 * The configuration of the process: what the project's `Config/DefaultX.ini` says, with the values of this machine from
 * `Saved/Config/X.ini` on top. `Flush` writes the latter, and only what differs.
 *
 * Files are read when first asked for, so global constructors may ask. `file` is one of the names below, or the path of any
 * other file of this kind. Game thread only.
 */
class ENGINE_API FConfigCacheIni
{
public:
	/** These leave the value alone and answer false when the key is absent. */
	bool GetString(const TCHAR* section, const TCHAR* key, FString& value, const FString& file);
	bool GetBool(const TCHAR* section, const TCHAR* key, bool& value, const FString& file);
	bool GetInt(const TCHAR* section, const TCHAR* key, int32& value, const FString& file);
	bool GetInt64(const TCHAR* section, const TCHAR* key, int64& value, const FString& file);
	bool GetFloat(const TCHAR* section, const TCHAR* key, float& value, const FString& file);
	/** All values of a key; returns how many. */
	int32 GetArray(const TCHAR* section, const TCHAR* key, TArray<FString>& values, const FString& file);

	void SetString(const TCHAR* section, const TCHAR* key, const TCHAR* value, const FString& file);
	void SetBool(const TCHAR* section, const TCHAR* key, bool value, const FString& file);
	void SetInt(const TCHAR* section, const TCHAR* key, int32 value, const FString& file);
	void SetInt64(const TCHAR* section, const TCHAR* key, int64 value, const FString& file);
	void SetFloat(const TCHAR* section, const TCHAR* key, float value, const FString& file);
	void SetArray(const TCHAR* section, const TCHAR* key, const TArray<FString>& values, const FString& file);

	bool RemoveKey(const TCHAR* section, const TCHAR* key, const FString& file);
	bool EmptySection(const TCHAR* section, const FString& file);
	/** The lines of a section as `key=value`, in the order of the file. */
	bool GetSection(const TCHAR* section, TArray<FString>& lines, const FString& file);
	void GetSectionNames(const FString& file, TArray<FString>& names);
	/** Lines that mean nothing, each with path and number. */
	const TArray<FString>& GetMistakes(const FString& file);

	/** Writes what was changed, of one file or of all, and may forget it, so that it is read again when next asked for. */
	void Flush(bool removeFromCache, const FString& file = FString());
	/** Forgets everything without writing it. */
	void Reset();

private:
	struct FCachedFile;
	FCachedFile& Load(const FString& file);

	/** Made on first use and never destroyed: global destructors may still ask. */
	TMap<FString, FCachedFile*>* Files = nullptr;
};

ENGINE_API extern FConfigCacheIni* const GConfig;

/** Names of the files. */
ENGINE_API extern FString GEngineIni;
ENGINE_API extern FString GGameIni;
ENGINE_API extern FString GInputIni;
ENGINE_API extern FString GScalabilityIni;
/** The options of the player. */
ENGINE_API extern FString GGameUserSettingsIni;
ENGINE_API extern FString GEditorPerProjectIni;
