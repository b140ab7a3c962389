#pragma once

#include "GameFramework/Actor.h"
#include "QPActorPlayerPerceptionInfo.generated.h"

/** An actor that has noticed the player. */
USTRUCT(BlueprintType)
struct FQPActorPlayerPerceptionInfo
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AActor> Actor;
	/** How strongly Actor is attracted to the player. */
	UPROPERTY(BlueprintReadOnly)
	float AggroLevel = 0.f;
};
