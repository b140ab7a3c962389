#include "Content/ContentValue.h"
#include "Content/ContentLog.h"

DEFINE_LOG_CATEGORY(LogContent);

const FContentValue* FContentValue::Find(const TCHAR* key) const
{
	return Elements.FindByPredicate([key](const FContentValue& member) { return member.Key.Equals(key); });
}

FString FContentValue::FindText(const TCHAR* key) const
{
	const FContentValue* const member = Find(key);
	return member ? member->Text : FString();
}

FContentValue& FContentValue::Add(FContentValue value, FString key)
{
	value.Key = MoveTemp(key);
	return Elements.Add_GetRef(MoveTemp(value));
}

void FContentErrors::Add(int32 line, const FString& what)
{
	const FString& message = Messages.Add_GetRef(
		line > 0 ? FString::Printf(TEXT("%s:%d: %s"), *Source, line, *what) : FString::Printf(TEXT("%s: %s"), *Source, *what));
	UE_LOG(LogContent, Error, TEXT("%s"), *message);
}
