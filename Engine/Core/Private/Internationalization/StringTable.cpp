#include "Internationalization/StringTable.h"

#include "Internationalization/TextRevision.h"
#include "Logging/LogMacros.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/ScopeRWLock.h"
#include "Misc/StringBuilder.h"

DEFINE_LOG_CATEGORY_STATIC(LogStringTable, Log, All);

namespace
{
	/** Reads rows of comma-separated fields from a text. Quoted fields may contain commas, line breaks and doubled quotes. */
	class FCsvReader
	{
	public:
		explicit FCsvReader(const FString& text) : Next(text.begin()), End(text.end()) {}

		/** Reads the next row. Returns false at the end of the text, or if a quoted field is not closed. */
		bool ReadRow(TArray<FString>& fields)
		{
			fields.Reset();
			RowLine = Line;
			if (Next == End)
			{
				return false;
			}
			for (bool more = true; more;)
			{
				fields.Add(ReadField());
				more = Next < End && *Next == ',';
				Next += more;
			}
			Line += Next < End;
			Next += Next < End;
			return !IsQuoteOpen;
		}

		/** Line in which the row began, counted from 1. */
		int32 GetRowLine() const { return RowLine; }
		bool HasOpenQuote() const { return IsQuoteOpen; }

	private:
		FString ReadField()
		{
			TStringBuilder<512> field;
			IsQuoteOpen = Next < End && *Next == '"';
			Next += IsQuoteOpen;
			for (; Next < End && (IsQuoteOpen || (*Next != ',' && *Next != '\n')); ++Next)
			{
				if (IsQuoteOpen && *Next == '"')
				{
					IsQuoteOpen = Next + 1 < End && Next[1] == '"';
					Next += IsQuoteOpen;
					if (!IsQuoteOpen)
					{
						continue;
					}
				}
				Line += *Next == '\n';
				if (*Next != '\r')
				{
					field.AppendChar(*Next);
				}
			}
			return FString(field);
		}

		const TCHAR* Next;
		const TCHAR* End;
		int32 Line = 1;
		int32 RowLine = 1;
		bool IsQuoteOpen = false;
	};
}

FStringTableRegistry& FStringTableRegistry::Get()
{
	static FStringTableRegistry& instance = *new FStringTableRegistry;
	return instance;
}

bool FStringTableRegistry::Internal_LocTableFromFile(
	const FName& tableId, const FString& textNamespace, const FString& filePath, const FString& rootPath)
{
	FString content;
	const FString path = rootPath / filePath;
	if (!FFileHelper::LoadFileToString(content, *path))
	{
		UE_LOG(LogStringTable, Error, TEXT("The string table %s cannot be read from %s"), *tableId.ToString(), *path);
		return false;
	}
	return RegisterStringTable(tableId, content, path);
}

bool FStringTableRegistry::RegisterStringTable(const FName& tableId, const FString& content, const FString& fileName)
{
	FCsvReader reader(content);
	TArray<FString> fields;
	if (!reader.ReadRow(fields) || fields.Num() < 2 || fields[0] != TEXT("Key") || fields[1] != TEXT("SourceString"))
	{
		UE_LOG(LogStringTable, Error, TEXT("%s(1): a string table begins with the line Key,SourceString"), *fileName);
		return false;
	}

	FEntries entries;
	while (reader.ReadRow(fields))
	{
		const bool isBlank = fields.Num() == 1 && fields[0].IsEmpty();
		if (!isBlank && (fields.Num() < 2 || fields[0].IsEmpty()))
		{
			UE_LOG(LogStringTable, Warning, TEXT("%s(%d): an entry needs a key and its text"), *fileName, reader.GetRowLine());
		}
		else if (!isBlank && entries.Contains(fields[0]))
		{
			UE_LOG(LogStringTable, Warning, TEXT("%s(%d): the key %s is taken"), *fileName, reader.GetRowLine(), *fields[0]);
		}
		else if (!isBlank)
		{
			entries.Add(MoveTemp(fields[0]), MoveTemp(fields[1]));
		}
	}
	if (reader.HasOpenQuote())
	{
		UE_LOG(LogStringTable, Warning, TEXT("%s(%d): a closing quote is missing. The rest of the file is ignored"), *fileName,
			reader.GetRowLine());
	}

	{
		const FWriteScopeLock lock(Lock);
		if (!Tables.Contains(tableId))
		{
			Tables.Add(tableId, MoveTemp(entries));
			++GTextRevision;
			return true;
		}
	}
	UE_LOG(LogStringTable, Warning, TEXT("There is already a string table %s. %s is ignored"), *tableId.ToString(), *fileName);
	return false;
}

void FStringTableRegistry::UnregisterStringTable(const FName& tableId)
{
	const FWriteScopeLock lock(Lock);
	Tables.Remove(tableId);
	Missing.Remove(tableId);
	++GTextRevision;
}

bool FStringTableRegistry::FindEntry(
	const FName& tableId, const FString& key, EStringTableLoadingPolicy policy, FString& outWords)
{
	{
		const FReadScopeLock lock(Lock);
		if (const FEntries* const table = Tables.Find(tableId))
		{
			const FString* const words = table->Find(key);
			outWords = words ? *words : outWords;
			return words != nullptr;
		}
		if (policy == EStringTableLoadingPolicy::Find || Missing.Contains(tableId))
		{
			return false;
		}
	}
	{
		const FWriteScopeLock lock(Lock);
		Missing.Add(tableId);
	}
	const FString file = tableId.ToString() + TEXT(".csv");
	return FPaths::FileExists(FPaths::ProjectContentDir() / file) &&
		   Internal_LocTableFromFile(tableId, tableId.ToString(), file, FPaths::ProjectContentDir()) &&
		   FindEntry(tableId, key, policy, outWords);
}
