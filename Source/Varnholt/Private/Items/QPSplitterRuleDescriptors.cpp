#include "Items/QPSplitterRuleDescriptors.h"

static FText GetRuleText(const TCHAR* key)
{
	return FText::FromStringTable(TEXT("Buildables_UI"), key);
}

UQPWildCardDescriptor::UQPWildCardDescriptor()
{
	mDisplayName = NSLOCTEXT("WildCardDescriptor", "DisplayName", "*");
	mDescription = GetRuleText(TEXT("Splitters/Smart/AddItem/Any/Description"));
}

UQPAnyUndefinedDescriptor::UQPAnyUndefinedDescriptor()
{
	mDisplayName = GetRuleText(TEXT("Splitters/Smart/AddItem/AnyUndefined"));
	mDescription = GetRuleText(TEXT("Splitters/Smart/AddItem/AnyUndefined/Description"));
}

UQPOverflowDescriptor::UQPOverflowDescriptor()
{
	mDisplayName = GetRuleText(TEXT("Splitters/Smart/AddItem/Overflow"));
	mDescription = GetRuleText(TEXT("Splitters/Smart/AddItem/Overflow/Description"));
}

UQPNoneDescriptor::UQPNoneDescriptor()
{
	mDisplayName = GetRuleText(TEXT("Splitters/Smart/AddItem/None"));
	mDescription = GetRuleText(TEXT("Splitters/Smart/AddItem/None/Description"));
}
