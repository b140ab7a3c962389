#pragma once

#include "Items/QPCategory.h"
#include "QPUserSettingCategory.generated.h"

class UQPDynamicOptionsRow;
struct FUserSettingCategoryMapping;

/** A page of the options menu, or a group on a page. */
UCLASS()
class VARNHOLT_API UQPUserSettingCategory : public UQPCategory
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	static void SortByCategoryPriority(UPARAM(ref) TArray<FUserSettingCategoryMapping>& categories);
};

/** All rows of the options menu that belong to one subcategory. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUserSettingSubCategoryMapping
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPUserSettingCategory> SubCategory;
	/** Null where a row could not be created. */
	UPROPERTY(BlueprintReadOnly)
	TArray<TObjectPtr<UQPDynamicOptionsRow>> SettingWidgets;
};

/** One page of the options menu. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUserSettingCategoryMapping
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPUserSettingCategory> Category;
	UPROPERTY(BlueprintReadOnly)
	TArray<FUserSettingSubCategoryMapping> SubCategories;
};
