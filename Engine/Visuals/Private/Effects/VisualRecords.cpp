#include "VisualRecords.h"

#include "Engine/World.h"
#include "HAL/CriticalSection.h"
#include "Misc/ScopeLock.h"

namespace
{
	/** Maximum number of records. When it is reached, the older half of the list is removed. */
	constexpr int32 MaxRecords = 8192;

	struct FRecordList
	{
		FCriticalSection Section;
		TArray<FVisualRecord> Records;
	};

	FRecordList& GetList()
	{
		static FRecordList list;
		return list;
	}
}

void VisualRecords::Add(FVisualRecord record)
{
	if (!record.World.IsValid() && record.Object.IsValid())
	{
		record.World = record.Object->GetWorld();
	}
	record.Time = record.World.IsValid() ? record.World->GetTimeSeconds() : 0;
	FRecordList& list = GetList();
	const FScopeLock lock(&list.Section);
	if (list.Records.Num() >= MaxRecords)
	{
		list.Records.RemoveAt(0, MaxRecords / 2, false);
	}
	list.Records.Add(MoveTemp(record));
}

TArray<FVisualRecord> VisualRecords::Get()
{
	FRecordList& list = GetList();
	const FScopeLock lock(&list.Section);
	return list.Records;
}

TArray<FVisualRecord> VisualRecords::Get(EVisualRecord kind)
{
	return Get().FilterByPredicate([kind](const FVisualRecord& record) { return record.Kind == kind; });
}

void VisualRecords::Clear()
{
	FRecordList& list = GetList();
	const FScopeLock lock(&list.Section);
	list.Records.Empty();
}
