#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Vehicles/QPDriveablePawn.h"

// Map and compass marker of the player. The server creates and updates the marker, so that clients see it even if they are too far away to
// receive the character.

bool AQPCharacterPlayer::UpdateRepresentation()
{
	AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
	UQPActorRepresentation* const mark = manager && manager->HasAuthority() ? manager->FindActorRepresentation(this) : nullptr;
	if (mark)
	{
		// Hidden while the player drives a vehicle that has its own marker.
		mark->SetHidden(IsPlayerOnline() && IsDrivingVehicle() && mDrivenVehicle->HasMapMark());
		manager->UpdateRepresentation(mark);
	}
	return mark != nullptr;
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
