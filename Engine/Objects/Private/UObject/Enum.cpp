#include "Internationalization/Text.h"
#include "UObject/Class.h"

int64 UEnum::GetValueByIndex(int32 index) const
{
	return Entries[index].Value;
}

int32 UEnum::GetIndexByValue(int64 value) const
{
	return Entries.IndexOfByPredicate([value](const FEntry& entry) { return entry.Value == value; });
}

int64 UEnum::GetValueByNameString(const FString& name) const
{
	// Compares strings, because creating an FName would permanently add the text to the name table.
	int32 scope = name.Find(TEXT("::"));
	const FString shortName = scope == INDEX_NONE ? name : name.Mid(scope + 2);
	const FEntry* const entry =
		Entries.FindByPredicate([&shortName](const FEntry& candidate) { return shortName == *FString(candidate.ShortName); });
	return entry ? entry->Value : int64(INDEX_NONE);
}

FString UEnum::GetNameStringByValue(int64 value) const
{
	return GetNameStringByIndex(GetIndexByValue(value));
}

FString UEnum::GetNameStringByIndex(int32 index) const
{
	return Entries.IsValidIndex(index) ? FString(Entries[index].ShortName) : FString();
}

FText UEnum::GetDisplayNameTextByValue(int64 value) const
{
	return GetDisplayNameTextByIndex(GetIndexByValue(value));
}

FText UEnum::GetDisplayNameTextByIndex(int32 index) const
{
	return Entries.IsValidIndex(index) ? FText::FromString(FString(Entries[index].DisplayName)) : FText();
}

int64 UEnum::GetMaxEnumValue() const
{
	int64 largest = 0;
	for (const FEntry& entry : Entries)
	{
		largest = entry.Value > largest || &entry == &Entries[0] ? entry.Value : largest;
	}
	return largest;
}
