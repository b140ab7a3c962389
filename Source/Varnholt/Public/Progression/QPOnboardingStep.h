#pragma once

#include "Engine/DataAsset.h"
#include "Player/QPDisabledInputGate.h"
#include "QPOnboardingStep.generated.h"

/** One of the first things that a new player learns. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPOnboardingStep : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	/** What players may not do yet while this step is the current one. */
	UPROPERTY(EditDefaultsOnly)
	FDisabledInputGate mDisabledInputGate;
};
