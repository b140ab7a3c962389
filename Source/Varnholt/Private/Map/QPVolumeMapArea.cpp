#include "Map/QPVolumeMapArea.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/BrushComponent.h"
#include "Framework/QPGameState.h"

void AQPVolumeMapArea::BeginPlay()
{
	Super::BeginPlay();
	GetBrushComponent()->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPVolumeMapArea::OnPawnEntered);
}

void AQPVolumeMapArea::OnPawnEntered(
	UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent*, int32, bool, const FHitResult&)
{
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (gameState && gameState->HasAuthority() && mMapArea && Cast<AQPCharacterPlayer>(otherActor))
	{
		gameState->AddUniqueVisistedMapArea(mMapArea);
	}
}
