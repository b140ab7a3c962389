#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"

// The player's mark on map and compass. The server keeps it, also for those who are too far away to have the body.

/** Null on clients, where bodies that the server has let go have authority too. */
static AQPActorRepresentationManager* GetMapMarkers(const AQPCharacterPlayer* character)
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(character);
	return manager && manager->HasAuthority() ? manager : nullptr;
}

bool AQPCharacterPlayer::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	return manager && manager->CreateAndAddNewRepresentation(this);
}

bool AQPCharacterPlayer::UpdateRepresentation()
{
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	if (UQPActorRepresentation* const mark = manager ? manager->FindActorRepresentation(this) : nullptr)
	{
		// The vehicle shows instead
		mark->SetHidden(IsPlayerOnline() && IsDrivingVehicle());
		manager->UpdateRepresentation(mark);
		return true;
	}
	return false;
}

bool AQPCharacterPlayer::RemoveAsRepresentation()
{
	AQPActorRepresentationManager* const manager = GetMapMarkers(this);
	return manager && manager->RemoveRepresentationOfActor(this);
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
