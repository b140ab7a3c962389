#pragma once

#include "CoreMinimal.h"
#include "Styling/SlateBrush.h"
#include "Templates/SubclassOf.h"
#include "QPCategory.generated.h"

class UTexture2D;

/** A heading in menus. Content declares a class for each, of the kind that belongs to the menu: items, buildings, schematics. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCategory : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FText GetCategoryName(TSubclassOf<UQPCategory> inClass);
	/** Smaller comes first. */
	UFUNCTION(BlueprintPure)
	static float GetMenuPriority(TSubclassOf<UQPCategory> inClass);
	UFUNCTION(BlueprintPure)
	static FSlateBrush GetCategoryIcon(TSubclassOf<UQPCategory> inClass);
	/** Null is no category, and a mistake. */
	UFUNCTION(BlueprintCallable)
	static void SortByMenuPriority(UPARAM(ref) TArray<TSubclassOf<UQPCategory>>& categories);
	/** Null comes last. */
	UFUNCTION(BlueprintCallable)
	static void SortInstancesByMenuPriority(UPARAM(ref) TArray<UQPCategory*>& categories);

	UFUNCTION(BlueprintPure)
	FText GetCategoryNameFromInstance() const { return mDisplayName; }
	UFUNCTION(BlueprintPure)
	FString GetCategoryNameFromInstanceAsString() const { return mDisplayName.ToString(); }
	UFUNCTION(BlueprintPure)
	float GetMenuPriorityFromInstance() const { return mMenuPriority; }
	/** Null when it is no flat picture. */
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
