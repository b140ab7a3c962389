#include "Blueprints/QPCategory.h"

#include "Items/QPClassDefaults.h"

FText UQPCategory::GetCategoryName(TSubclassOf<UQPCategory> inClass)
{
	const UQPCategory* const defaults = FindClassDefaultsOrWarn(inClass, TEXT("QPCategory::GetCategoryName"));
	return defaults ? defaults->mDisplayName : FText::FromString(TEXT("N/A"));
}

float UQPCategory::GetMenuPriority(TSubclassOf<UQPCategory> inClass)
{
	const UQPCategory* const defaults = FindClassDefaultsOrWarn(inClass, TEXT("QPCategory::GetMenuPriority"));
	return defaults ? defaults->mMenuPriority : 0;
}
