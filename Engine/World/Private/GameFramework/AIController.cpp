#include "AIController.h"

AAIController::AAIController(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
}
