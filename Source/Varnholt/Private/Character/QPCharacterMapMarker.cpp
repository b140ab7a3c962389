#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Map/QPActorRepresentationManager.h"
#include "TimerManager.h"

// The player's mark on map and compass. The server keeps it, also for those who are too far away to have the body.

/** Null on clients, where bodies that the server has let go have authority too. */
static AQPActorRepresentationManager* GetMapMarkers(const AQPCharacterPlayer* character)
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(character);
	return manager && manager->HasAuthority() ? manager : nullptr;
}

bool AQPCharacterPlayer::AddAsRepresentation()
{
	constexpr float SecondsBetweenUpdates = 1.f;
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	if (!manager || !manager->CreateAndAddNewRepresentation(this))
	{
		return false;
	}
	GetWorldTimerManager().SetTimer(mMapMarkerTimerHandle, this, &AQPCharacterPlayer::MoveMapMarker, SecondsBetweenUpdates, true);
	return true;
}

bool AQPCharacterPlayer::UpdateRepresentation()
{
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	return manager && manager->UpdateRepresentationOfActor(this);
}

bool AQPCharacterPlayer::RemoveAsRepresentation()
{
	GetWorldTimerManager().ClearTimer(mMapMarkerTimerHandle);
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	return manager && manager->RemoveRepresentationOfActor(this);
}

void AQPCharacterPlayer::MoveMapMarker()
{
	// Also while the player stands: a belt may carry them.
	UpdateRepresentation();
}

FVector AQPCharacterPlayer::GetRealActorLocation()
{
	return GetActorLocation() + FVector(0, 0, GetCapsuleComponent()->GetScaledCapsuleHalfHeight());
}

UTexture2D* AQPCharacterPlayer::GetActorRepresentationTexture()
{
	return !IsAliveAndWell()  ? mActorRepresentationTextureDead
		   : IsPlayerOnline() ? mActorRepresentationTexture
							  : mActorRepresentationTextureOffline;
}

FText AQPCharacterPlayer::GetActorRepresentationText()
{
	return FText::AsCultureInvariant(GetShownName());
}
