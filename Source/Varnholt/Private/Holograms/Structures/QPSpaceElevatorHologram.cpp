#include "Holograms/Structures/QPSpaceElevatorHologram.h"

#include "Framework/QPGameState.h"
#include "Holograms/QPConstructDisqualifiers.h"

void AQPSpaceElevatorHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	const AQPGameState* const gameState = AQPGameState::Find(this);
	if (gameState && gameState->IsSpaceElevatorBuilt())
	{
		AddConstructDisqualifier(UQPCDUniqueBuilding::StaticClass());
	}
}
