#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPCategory.generated.h"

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
	FText GetCategoryNameFromInstance() const { return mDisplayName; }
	UFUNCTION(BlueprintPure)
	FString GetCategoryNameFromInstanceAsString() const { return mDisplayName.ToString(); }
	UFUNCTION(BlueprintPure)
	float GetMenuPriorityFromInstance() const { return mMenuPriority; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	float mMenuPriority = 0;
};
