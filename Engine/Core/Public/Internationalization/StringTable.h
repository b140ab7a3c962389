#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "HAL/CriticalSection.h"
#include "Internationalization/Text.h"

/**
 * Registry of string tables. A text refers to an entry by its table and key. There is one registry for the process, and any
 * thread may use it.
 *
 * A table is a .csv file whose first line is `Key,SourceString`. Fields may be quoted. Unreadable files, damaged lines and
 * duplicate table ids are reported in the log and skipped.
 */
class ENGINE_API FStringTableRegistry
{
public:
	static FStringTableRegistry& Get();

	/** `filePath` is relative to `rootPath`. */
	bool Internal_LocTableFromFile(
		const FName& tableId, const FString& textNamespace, const FString& filePath, const FString& rootPath);
	/** Registers a table from the content of a file. `fileName` appears in log messages. */
	bool RegisterStringTable(const FName& tableId, const FString& content, const FString& fileName);
	void UnregisterStringTable(const FName& tableId);

	/**
	 * Finds the string of an entry. Returns false if it is missing. FindOrLoad tries once to load a missing table from the file that the
	 * table id names.
	 */
	bool FindEntry(const FName& tableId, const FString& key, EStringTableLoadingPolicy policy, FString& outWords);

private:
	FStringTableRegistry() = default;

	using FEntries = TMap<FString, FString>;
	FRWLock Lock;
	TMap<FName, FEntries> Tables;
	/** Tables whose file was not found. */
	TSet<FName> Missing;
};
