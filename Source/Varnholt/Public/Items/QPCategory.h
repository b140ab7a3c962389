#pragma once

#include "CoreMinimal.h"
#include "Styling/SlateBrush.h"
#include "Templates/SubclassOf.h"
#include "QPCategory.generated.h"

class UTexture2D;

/**
 * A category in menus. The game content has one class for each category. This class derives from the base class for item, building or
 * schematic categories.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCategory : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FText GetCategoryName(TSubclassOf<UQPCategory> inClass);
	/** Categories with lower values come first in menus. */
	UFUNCTION(BlueprintPure)
	static float GetMenuPriority(TSubclassOf<UQPCategory> inClass);
	UFUNCTION(BlueprintPure)
	static FSlateBrush GetCategoryIcon(TSubclassOf<UQPCategory> inClass);
	/** Null entries are not allowed. */
	UFUNCTION(BlueprintCallable)
	static void SortByMenuPriority(UPARAM(ref) TArray<TSubclassOf<UQPCategory>>& categories);
	/** Null entries are sorted to the end. */
	UFUNCTION(BlueprintCallable)
	static void SortInstancesByMenuPriority(UPARAM(ref) TArray<UQPCategory*>& categories);

	UFUNCTION(BlueprintPure)
	FText GetCategoryNameFromInstance() const { return mDisplayName; }
	UFUNCTION(BlueprintPure)
	FString GetCategoryNameFromInstanceAsString() const { return mDisplayName.ToString(); }
	UFUNCTION(BlueprintPure)
	float GetMenuPriorityFromInstance() const { return mMenuPriority; }
	/** Null if the icon is not a texture. */
	UFUNCTION(BlueprintPure)
	UTexture2D* GetCategoryIconFromInstance() const;

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	float mMenuPriority = 0;
	UPROPERTY(EditDefaultsOnly)
	FSlateBrush mCategoryIcon;
};
