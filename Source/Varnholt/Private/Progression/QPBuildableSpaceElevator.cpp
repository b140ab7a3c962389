#include "Progression/QPBuildableSpaceElevator.h"

#include "Framework/QPGameState.h"

void AQPBuildableSpaceElevator::BeginPlay()
{
	Super::BeginPlay();
	SetIsBuilt(true);
}

void AQPBuildableSpaceElevator::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	SetIsBuilt(false);
}

void AQPBuildableSpaceElevator::SetIsBuilt(bool isBuilt)
{
	if (AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(this) : nullptr)
	{
		gameState->SetIsSpaceElevatorBuilt(isBuilt);
	}
}
