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
	/** Hostility of Actor towards the player. Increases with the damage that the player causes. */
	UPROPERTY(BlueprintReadOnly)
	float AggroLevel = 0.f;
};
