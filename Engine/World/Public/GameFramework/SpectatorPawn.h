#pragma once

#include "GameFramework/DefaultPawn.h"
#include "SpectatorPawn.generated.h"

/** The view of a player without a body. Lives on that player's machine alone and meets nothing. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API ASpectatorPawn : public ADefaultPawn
{
	GENERATED_BODY()

public:
	explicit ASpectatorPawn(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
