#include "AkAudioDevice.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Decor/QPBuildableLightSource.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/BuildingQueries.h"
#include "Player/QPEmote.h"
#include "Player/QPServerCall.h"
#include "TimerManager.h"

// Emotes start immediately on the player's computer. The server starts them on all other computers.

void AQPCharacterPlayer::PlayEmote(TSubclassOf<UQPEmote> emote)
{
	if (emote)
	{
		const int32 seed = FMath::RandRange(0, 1000);
		Server_PlayEmote(emote, seed);
		PlayEmoteHere(emote, seed);
	}
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_PlayEmote).PerSecond(2);
void AQPCharacterPlayer::Server_PlayEmote_Implementation(TSubclassOf<UQPEmote> emote, int32 seed)
{
	Multicast_PlayEmote(emote, FMath::Clamp(seed, 0, 1000));
}

void AQPCharacterPlayer::Multicast_PlayEmote_Implementation(TSubclassOf<UQPEmote> emote, int32 seed)
{
	// Ignores abstract classes, because they cannot be instantiated. An altered client or server may send them.
	if (emote && !emote->HasAnyClassFlags(CLASS_Abstract) && !IsLocallyControlled())
	{
		PlayEmoteHere(emote, seed);
	}
}

void AQPCharacterPlayer::PlayEmoteHere(TSubclassOf<UQPEmote> emote, int32 seed)
{
	mCurrentEmote = NewObject<UQPEmote>(this, emote);
	mCurrentEmote->PlayEmote(this, seed);
}

void AQPCharacterPlayer::PlayEmoteSFX(UAkAudioEvent* event)
{
	FAkAudioDevice* const device = FAkAudioDevice::Get();
	if (event && device)
	{
		device->StopPlayingID(mEmoteSound);
		mEmoteSound = UAkGameplayStatics::GetAkComponent(GetMesh1P())->PostAkEvent(event);
	}
}

void AQPCharacterPlayer::ClearEmoteSkelMeshComp(float delay)
{
	const auto clear = [this]
	{
		mEmoteSkelMeshComp->SetSkeletalMesh(nullptr);
		mEmoteSkelMeshComp->SetAnimInstanceClass(nullptr);
	};
	GetWorldTimerManager().SetTimer(mClearEmoteMeshTimerHandle, FTimerDelegate::CreateWeakLambda(this, clear),
		FMath::Max(delay, UE_KINDA_SMALL_NUMBER), false);
}

QP_SERVER_CALL(AQPCharacterPlayer, Server_ToggleLightsInRadius).PerSecond(2);
void AQPCharacterPlayer::Server_ToggleLightsInRadius_Implementation(float radius, float delay)
{
	constexpr float GreatestRadius = 10000;
	constexpr float LongestDelay = 10;
	if (!(radius >= 0 && delay >= 0))
	{
		return;
	}
	const auto toggle = [this, radius = FMath::Min(radius, GreatestRadius)]
	{
		TArray<FOverlapResult> overlaps;
		GetWorld()->OverlapMultiByObjectType(overlaps, GetActorLocation(), FQuat::Identity,
			FCollisionObjectQueryParams(ECC_WorldStatic), FCollisionShape::MakeSphere(radius));
		TSet<AQPBuildableLightSource*> lights;
		for (const FOverlapResult& overlap : overlaps)
		{
			if (AQPBuildableLightSource* const light = Cast<AQPBuildableLightSource>(FindActorOf(overlap)))
			{
				lights.Add(light);
			}
		}
		for (AQPBuildableLightSource* const light : lights)
		{
			light->SetLightEnabled(!light->IsLightEnabled());
		}
	};
	FTimerHandle timer;
	GetWorldTimerManager().SetTimer(
		timer, FTimerDelegate::CreateWeakLambda(this, toggle), FMath::Clamp(delay, UE_KINDA_SMALL_NUMBER, LongestDelay), false);
}
