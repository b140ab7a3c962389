#pragma once

#include "GameFramework/Controller.h"
#include "AIController.generated.h"

/** The will of a pawn that no person drives. Only the server has it, and subclasses think in their ticks. */
UCLASS(Blueprintable)
class ENGINE_API AAIController : public AController
{
	GENERATED_BODY()

public:
	explicit AAIController(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
