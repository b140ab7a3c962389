#include "Hearing.h"

#include "AkAudioDevice.h"
#include "AkGameObject.h"
#include "Character/QPCharacterPlayer.h"
#include "Directions.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "SampleSight.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "ThingNames.h"

/** Converts "Sound_DrillStroke" to "Drill Stroke". */
static FString ReadName(FString name)
{
	name.RemoveFromStart(TEXT("Sound_"));
	FString words;
	for (const TCHAR letter : name)
	{
		const bool beginsWord = letter >= 'A' && letter <= 'Z' && !words.IsEmpty();
		words += beginsWord ? FString(TEXT(" ")) : FString();
		words.AppendChar(letter);
	}
	return words;
}

TArray<FString> FHearing::Listen(const APlayerController& player)
{
	constexpr double Pause = 30.;
	constexpr double Far = 5000.;
	TArray<FString> sounds;
	APawn* const pawn = player.GetPawn();
	const AActor* const body = AQPCharacterPlayer::FindBody(pawn);
	const double now = player.GetWorld()->GetTimeSeconds();
	for (const FAkRecord& record : pawn&& FAkAudioDevice::Get() ? FAkAudioDevice::Get()->GetRecords() : TArray<FAkRecord>())
	{
		const AActor* source = record.Object.IsValid() ? record.Object->GetOwner() : nullptr;
		// Sounds of a held tool are reported as sounds of its player.
		while (source && source->GetAttachParentActor() && GetThingName(*source).IsEmpty())
		{
			source = source->GetAttachParentActor();
		}
		const bool isNew = record.Kind == FAkRecord::EKind::Event && record.Time > HeardUntil && record.Time <= now;
		const FString name = isNew && source && source != body && source != pawn ? GetThingName(*source) : FString();
		// A long track is built at its start, which may be out of earshot of a player who has clicked at its end.
		const bool isLine = !name.IsEmpty() && source->Implements<UQPSplineBuildableInterface>();
		const FVector place = isLine ? GetNearestPoint(*source, pawn->GetActorLocation()) : record.Location;
		// Sounds without a named source, such as steps and wind, are not reported.
		if (name.IsEmpty() || FVector::Dist(place, pawn->GetActorLocation()) > Far)
		{
			continue;
		}
		const FString sound = ReadName(record.Name.ToString()) + TEXT(" of ") + name;
		const double* const before = HeardLast.Find(sound);
		if (!before || now - *before > Pause || now < *before)
		{
			sounds.Add(sound + TEXT(", ") + TellWay(*pawn, place));
		}
		HeardLast.Add(sound, now);
	}
	HeardUntil = now;
	return sounds;
}
