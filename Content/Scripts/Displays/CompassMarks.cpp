#include "CompassMarks.h"

#include "Character/QPCharacterPlayer.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Player/QPPlayerSettings.h"
#include "ThingNames.h"

TArray<const UQPActorRepresentation*> FindCompassMarks(const APlayerController& player)
{
	TArray<const UQPActorRepresentation*> marks;
	const AQPHUD* const hud = player.GetHUD<AQPHUD>();
	const AActor* const body = AQPCharacterPlayer::FindBody(player.GetPawn());
	for (const FCompassEntry& entry : hud ? hud->GetCompassEntries() : TArray<FCompassEntry>())
	{
		if (entry.RepresentingActor && entry.bVisible && !entry.bFilteredOut && entry.RepresentingActor->GetRealActor() != body)
		{
			marks.Add(entry.RepresentingActor);
		}
	}
	return marks;
}

static bool IsOfVehicle(const UQPActorRepresentation& mark)
{
	const ERepresentationType type = mark.GetRepresentationType();
	return type == ERepresentationType::RT_Vehicle || type == ERepresentationType::RT_Train;
}

/** Returns the players in a vehicle, for example " with Ben and Tom". They have no visible icons of their own. */
static FString TellRiders(const UQPActorRepresentation& mark)
{
	const AQPActorRepresentationManager* const manager = IsOfVehicle(mark) ? mark.GetActorRepresentationManager() : nullptr;
	if (!manager)
	{
		return FString();
	}
	TArray<UQPActorRepresentation*> all;
	manager->GetAllActorRepresentations(all);
	TArray<FString> names;
	for (const UQPActorRepresentation* const rider : all)
	{
		const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(rider->GetRealActor());
		if (!rider->IsHidden() || rider->GetRepresentationType() != ERepresentationType::RT_Player ||
			(body && body->IsLocallyControlled()))
		{
			continue;
		}
		// Assumes that the player sits in the vehicle whose icon is nearest. Distant vehicles themselves do not exist on this client.
		const auto getGap = [rider](const UQPActorRepresentation& other)
		{ return FVector::DistSquared(rider->GetActorLocation(), other.GetActorLocation()); };
		const double gap = getGap(mark);
		if (!all.ContainsByPredicate(
				[&](const UQPActorRepresentation* other) { return IsOfVehicle(*other) && getGap(*other) < gap; }))
		{
			names.Add(rider->GetRepresentationText().ToString());
		}
	}
	return names.IsEmpty() ? FString() : TEXT(" with ") + FString::Join(names, TEXT(" and "));
}

/** Returns " (away)" for players who have left the game. Their icon stays, in gray. */
static const TCHAR* TellAbsence(const UQPActorRepresentation& mark)
{
	return mark.GetRepresentationType() == ERepresentationType::RT_Player &&
				   mark.GetRepresentationColor() == UQPPlayerSettings::Get()->mOfflinePlayerColor
			   ? TEXT(" (away)")
			   : TEXT("");
}

FString GetMarkName(const UQPActorRepresentation& mark)
{
	const AActor* const thing = mark.GetRealActor();
	const FString text = mark.GetRepresentationText().ToString();
	const FString name = !text.IsEmpty()                                                 ? text
						 : thing                                                         ? GetThingName(*thing)
						 : mark.GetRepresentationType() == ERepresentationType::RT_Stamp ? FString(TEXT("Marker"))
																						 : FString();
	return name + TellAbsence(mark) + TellRiders(mark);
}
