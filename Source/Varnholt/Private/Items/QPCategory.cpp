#include "Items/QPCategory.h"

#include "Algo/Sort.h"
#include "Common/QPClassDefaults.h"
#include "Engine/Texture2D.h"
#include "Templates/Casts.h"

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

FSlateBrush UQPCategory::GetCategoryIcon(TSubclassOf<UQPCategory> inClass)
{
	const UQPCategory* const defaults = FindClassDefaultsOrWarn(inClass, TEXT("QPCategory::GetCategoryIcon"));
	return defaults ? defaults->mCategoryIcon : FSlateBrush();
}

UTexture2D* UQPCategory::GetCategoryIconFromInstance() const
{
	return Cast<UTexture2D>(mCategoryIcon.GetResourceObject());
}

void UQPCategory::SortByMenuPriority(TArray<TSubclassOf<UQPCategory>>& categories)
{
	categories.Sort(
		[](const TSubclassOf<UQPCategory>& a, const TSubclassOf<UQPCategory>& b)
		{
			check(a && b);
			return a.GetDefaultObject()->mMenuPriority < b.GetDefaultObject()->mMenuPriority;
		});
}

void UQPCategory::SortInstancesByMenuPriority(TArray<UQPCategory*>& categories)
{
	Algo::Sort(
		categories, [](const UQPCategory* a, const UQPCategory* b) { return a && (!b || a->mMenuPriority < b->mMenuPriority); });
}
