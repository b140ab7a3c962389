#pragma once

#include "GameFramework/Actor.h"
#include "QPActorPlayerPerceptionInfo.generated.h"

/** Somebody who has noticed the player. */
USTRUCT(BlueprintType)
struct FQPActorPlayerPerceptionInfo
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AActor> Actor;
	/** How much it is after the player. */
	UPROPERTY(BlueprintReadOnly)
	float AggroLevel = 0.f;
};
