#pragma once

#include "Internationalization/Text.h"

/**
 * The tables of words that texts refer to by table and key. There is one for the process, and it may be read on any thread.
 *
 * A table comes from a .csv file with the header line `Key,SourceString`; fields may be quoted. A file that cannot be read, a
 * damaged line or an id that is taken is reported in the log and does no harm.
 */
class ENGINE_API FStringTableRegistry
{
public:
	static FStringTableRegistry& Get();

	/** `filePath` is relative to `rootPath`. */
	bool Internal_LocTableFromFile(
		const FName& tableId, const FString& textNamespace, const FString& filePath, const FString& rootPath);
	/** Makes a table of the lines of a .csv text; `source` names it in messages. */
	bool RegisterStringTable(const FName& tableId, const FString& textNamespace, const FString& lines, const FString& source);
	void UnregisterStringTable(const FName& tableId);
	bool IsStringTableRegistered(const FName& tableId) const;

	/** The words of an entry; false when table or key is missing. */
	bool FindEntry(const FName& tableId, const FString& key, EStringTableLoadingPolicy policy, FString& out);

private:
	FStringTableRegistry() = default;
	~FStringTableRegistry() = delete;
};
