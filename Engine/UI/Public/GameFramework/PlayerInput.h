#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "PlayerInput.generated.h"

/** The keys of a local player: which are down, and what that means. */
UCLASS(Within = PlayerController, Config = Input, Transient)
class ENGINE_API UPlayerInput : public UObject
{
	GENERATED_BODY()
};
