#pragma once

#include "Items/QPCategory.h"
#include "QPUserSettingCategory.generated.h"

class UQPDynamicOptionsRow;
struct FUserSettingCategoryMapping;

/** A page of the options menu, or a group on one. */
UCLASS()
class VARNHOLT_API UQPUserSettingCategory : public UQPCategory
{
	GENERATED_BODY()
public:
	/** Pages as they stand in the menu. */
	UFUNCTION(BlueprintCallable)
	static void SortByCategoryPriority(UPARAM(ref) TArray<FUserSettingCategoryMapping>& categories);
};

/** The rows of one group. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FUserSettingSubCategoryMapping
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPUserSettingCategory> SubCategory;
	/** Null where a row could not be made. */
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
