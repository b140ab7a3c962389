#pragma once

#include "GameFramework/Actor.h"
#include "Net/Replication.h"
#include "SharedBuilding.generated.h"

/** Typical building as clients see it: a few members that hardly ever change. */
UCLASS()
class ASharedBuilding : public AActor
{
	GENERATED_BODY()

public:
	ASharedBuilding()
	{
		bReplicates = true;
		bAlwaysRelevant = true;
	}
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override
	{
		Super::GetLifetimeReplicatedProps(OutLifetimeProps);
		DOREPLIFETIME(ASharedBuilding, Progress);
		DOREPLIFETIME(ASharedBuilding, Recipe);
		DOREPLIFETIME(ASharedBuilding, Colors);
	}

	UPROPERTY(Replicated)
	float Progress = 0.f;
	UPROPERTY(Replicated)
	TObjectPtr<UClass> Recipe;
	UPROPERTY(Replicated)
	TArray<int32> Colors;
};
