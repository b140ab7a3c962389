#pragma once

#include "Containers/Map.h"
#include "Containers/Set.h"
#include "HAL/CriticalSection.h"
#include "Internationalization/Text.h"

/**
 * The tables of words that texts refer to by table and key. One for the process; any thread may use it.
 *
 * A table is a .csv file whose first line is `Key,SourceString`; fields may be quoted. A file that cannot be read, a damaged line
 * and an id that is taken are reported in the log and do no harm.
 */
class ENGINE_API FStringTableRegistry
{
public:
	static FStringTableRegistry& Get();

	/** Registers the table that a file holds. `filePath` is relative to `rootPath`. */
	bool Internal_LocTableFromFile(
		const FName& tableId, const FString& textNamespace, const FString& filePath, const FString& rootPath);
	/** The same with the content of a file, which messages call `fileName`. */
	bool RegisterStringTable(const FName& tableId, const FString& content, const FString& fileName);
	void UnregisterStringTable(const FName& tableId);

	/**
	 * The words of an entry; false when table or key is missing. A table that nobody registered is looked for once, in the file
	 * of its name below the project's content, if the policy allows that.
	 */
	bool FindEntry(const FName& tableId, const FString& key, EStringTableLoadingPolicy policy, FString& outWords);

private:
	FStringTableRegistry() = default;

	using FEntries = TMap<FString, FString>;
	FRWLock Lock;
	TMap<FName, FEntries> Tables;
	/** Tables that were looked for in vain. */
	TSet<FName> Missing;
};
