#pragma once

#include "GameFramework/DefaultPawn.h"
#include "SpectatorPawn.generated.h"

/** View of a player without a pawn. Exists only on that player's computer and has no collision. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API ASpectatorPawn : public ADefaultPawn
{
	GENERATED_BODY()

public:
	explicit ASpectatorPawn(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
