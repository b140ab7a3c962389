#pragma once

#include "GameFramework/Controller.h"
#include "AIController.generated.h"

/** Controls a pawn that no person plays. Exists on the server only. Subclasses decide in their ticks. */
UCLASS(Blueprintable)
class ENGINE_API AAIController : public AController
{
	GENERATED_BODY()

public:
	explicit AAIController(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
