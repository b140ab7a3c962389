#include "Internationalization/Text.h"
#include "UObject/Class.h"

FName UEnum::GetNameByIndex(int32 index) const
{
	return Entries.IsValidIndex(index) ? Entries[index].Name : FName();
}

int64 UEnum::GetValueByIndex(int32 index) const
{
	return Entries[index].Value;
}

int32 UEnum::GetIndexByValue(int64 value) const
{
	return Entries.IndexOfByPredicate([value](const FEntry& entry) { return entry.Value == value; });
}

int32 UEnum::GetIndexByName(FName name) const
{
	const int32 index = Entries.IndexOfByPredicate([name](const FEntry& entry) { return entry.Name == name; });
	return index != INDEX_NONE ? index
							   : Entries.IndexOfByPredicate(
									 [text = name.ToString()](const FEntry& entry) { return text == *FString(entry.ShortName); });
}

int64 UEnum::GetValueByName(FName name) const
{
	const int32 index = GetIndexByName(name);
	return index == INDEX_NONE ? int64(INDEX_NONE) : Entries[index].Value;
}

int64 UEnum::GetValueByNameString(const FString& name) const
{
	// Outside text must not fill the table of names.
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

FName UEnum::GetNameByValue(int64 value) const
{
	return GetNameByIndex(GetIndexByValue(value));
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
