#pragma once

#include "Progression/QPUnlock.h"
#include "Templates/SubclassOf.h"
#include "QPUnlockRecipe.generated.h"

class UQPRecipe;

/** Makes recipes available. */
UCLASS(Abstract)
class VARNHOLT_API UQPUnlockRecipe : public UQPUnlock
{
	GENERATED_BODY()
public:
	void Apply(AQPUnlockSubsystem* unlockSubsystem) override;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> GetRecipesToUnlock() const { return mRecipes; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mRecipes;
};
