#pragma once

#include "GameFramework/Controller.h"
#include "AIController.generated.h"

/** Controls a pawn that has no player. Exists on the server only. Subclasses implement the behavior in their Tick functions. */
UCLASS(Blueprintable)
class ENGINE_API AAIController : public AController
{
	GENERATED_BODY()

public:
	explicit AAIController(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
