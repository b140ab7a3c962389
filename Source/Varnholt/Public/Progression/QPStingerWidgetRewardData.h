#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPStingerWidgetRewardData.generated.h"

class UTexture2D;

/** A reward as it is shown to players when something is unlocked. Each one is a class in the game's `Content` folder. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPStingerWidgetRewardData : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FText GetIconText(TSubclassOf<UQPStingerWidgetRewardData> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetIconTexture(TSubclassOf<UQPStingerWidgetRewardData> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mIconText;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mIconTexture;
};
