#include "CompassMarks.h"

#include "Character/QPCharacterPlayer.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPHUD.h"
#include "Map/QPActorRepresentation.h"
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

FString GetMarkName(const UQPActorRepresentation& mark)
{
	const AActor* const thing = mark.GetRealActor();
	const FString name = mark.GetRepresentationText().ToString();
	return name.IsEmpty() && thing ? GetThingName(*thing) : name;
}
