#include "AkGameplayStatics.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BrushComponent.h"
#include "Components/CapsuleComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Environment/QPRadiationSettings.h"
#include "Equipment/QPDamageType.h"
#include "Framework/QPGameplayEvents.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "GameFramework/PlayerState.h"
#include "Interface/QPGameUI.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Player/QPPlayerController.h"
#include "PlayerHazards.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"

/** Seconds without radiation after which the exposure ends */
static constexpr float RadiationEndsAfter = 0.5f;

bool AQPCharacterPlayer::CanReceiveRadiation_Implementation() const
{
	return GetPlayerState() && !GetPlayerState()->IsInactive();
}

void AQPCharacterPlayer::ReceiveRadiation_Implementation(
	float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType)
{
	FTimerManager& timers = GetWorldTimerManager();
	if (!timers.IsTimerActive(mHazards->mStopRadiationTimer))
	{
		mHazards->StartRadiation();
	}
	// Each frame with radiation restarts this timer. It lasts at least two frames, so that it does not run out between them.
	timers.SetTimer(mHazards->mStopRadiationTimer, FTimerDelegate::CreateWeakLambda(this, [this] { mHazards->StopRadiation(); }),
		FMath::Max(RadiationEndsAfter, 2 * duration), false);
	mRadiationIntensity = amount;
	mRadiationDamageAngle = float(direction.Rotation().Yaw - GetActorRotation().Yaw);

	// In spite of their names, these settings are damage events per second, for the lowest and the highest intensity.
	const UQPRadiationSettings* const settings = GetDefault<UQPRadiationSettings>();
	const double rate = FMath::Lerp(double(settings->mMinDamageInterval), double(settings->mMaxDamageInterval), double(amount));
	mHazards->mSecondsExposed += duration;
	const double wounds = mHazards->mSecondsExposed * rate;
	if (wounds > 1)
	{
		const int32 count = int32(wounds);
		mHazards->mSecondsExposed -= float(count / rate);
		TakeDamage(settings->mDamagePerInterval * FMath::Min(float(count), settings->mMaxDamageInterval),
			FDamageEvent(damageType), nullptr, nullptr);
	}
	if (IsLocallyControlled())
	{
		mHazards->ShowRadiation();
	}
}

void AQPCharacterPlayer::FHazards::StartRadiation()
{
	mPlayer.mInRadioactiveZone = true;
	mPlayer.OnRep_InRadioActiveZone();
}

void AQPCharacterPlayer::FHazards::StopRadiation()
{
	mPlayer.mInRadioactiveZone = false;
	mPlayer.OnRep_InRadioActiveZone();
}

/** Updates the radiation display. Tries again in the next tick while the player has no game UI yet. */
static void TellScreen(AQPCharacterPlayer* body)
{
	if (!body->IsLocallyControlled())
	{
		return;
	}
	const AQPPlayerController* const player = body->GetQPPlayerController();
	UQPGameUI* const screen = player ? player->GetGameUI() : nullptr;
	if (!screen)
	{
		body->GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(body, [body] { TellScreen(body); }));
	}
	else if (body->IsInRadioActiveZone())
	{
		screen->OnReceiveRadiationStart();
		screen->OnRadiationIntensityUpdated(body->GetRadiationIntensity(), body->GetRadiationImmunity());
	}
	else
	{
		screen->OnReceiveRadiationStop();
	}
}

void AQPCharacterPlayer::OnRep_InRadioActiveZone()
{
	if (!IsLocallyControlled())
	{
		return;
	}
	if (mInRadioactiveZone)
	{
		OnReceiveRadiationStart();
		mHazards->ShowRadiation();
	}
	else
	{
		OnReceiveRadiationStop();
	}
	TellScreen(this);
}

void AQPCharacterPlayer::OnRep_RadiationIntensity()
{
	// On a bad connection, the intensity may arrive after the player has left the zone.
	if (mInRadioactiveZone)
	{
		mHazards->ShowRadiation();
	}
}

void AQPCharacterPlayer::FHazards::ShowRadiation()
{
	const bool isImmune = mPlayer.mRadiationImmunity > 0.f;
	UAkGameplayStatics::SetGlobalRTPCValue(nullptr,
		isImmune ? FMath::Min(mPlayer.mRadiationIntensity, 0.01f) : mPlayer.mRadiationIntensity, 0,
		TEXT("RTPC_Hazard_Radiation"));
	if (IsValid(mPlayer.mRadiationNoise))
	{
		const float noise = 0.05f + 0.95f * (1.f - FMath::Pow(1.f - mPlayer.mRadiationIntensity, 100.f));
		const float shown = isImmune ? FMath::Min(noise, 0.15f) : noise;
		mPlayer.mRadiationNoise->SetScalarParameterValue(TEXT("Amount"), shown);
		mPlayer.mRadiationNoise->SetScalarParameterValue(TEXT("Vignette"), shown);
	}
	const AQPPlayerController* const player = mPlayer.GetQPPlayerController();
	if (UQPGameUI* const screen = player ? player->GetGameUI() : nullptr)
	{
		screen->OnRadiationIntensityUpdated(mPlayer.mRadiationIntensity, mPlayer.mRadiationImmunity);
	}
}

static void FindWater(const AQPCharacterPlayer& character, const FVector& place, TArray<const APhysicsVolume*>& out_volumes)
{
	FCollisionObjectQueryParams types(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	TArray<FOverlapResult> overlaps;
	character.GetWorld()->OverlapMultiByObjectType(overlaps, place, character.GetCapsuleComponent()->GetComponentQuat(), types,
		character.GetCapsuleComponent()->GetCollisionShape(), FCollisionQueryParams(TEXT("Water"), false, &character));
	for (const FOverlapResult& overlap : overlaps)
	{
		const APhysicsVolume* const volume = Cast<APhysicsVolume>(overlap.GetActor());
		if (volume && volume->bWaterVolume)
		{
			out_volumes.AddUnique(volume);
		}
	}
}

void AQPCharacterPlayer::FHazards::TickWater()
{
	// Skips characters without a player. They do not move, and there may be many of them.
	if (!mPlayer.IsPlayerOnline() && !mPlayer.IsCinematicControlled())
	{
		return;
	}
	// Tests the location that the center would have if the player crouched. So crouching does not change the result.
	const UCapsuleComponent* const capsule = mPlayer.GetCapsuleComponent();
	const FVector place =
		capsule->GetComponentLocation() + FVector(0, 0,
											  mPlayer.GetCharacterMovement()->GetCrouchedHalfHeight() * capsule->GetShapeScale() -
												  capsule->GetScaledCapsuleHalfHeight());
	TArray<const APhysicsVolume*> volumes;
	FindWater(mPlayer, place, volumes);
	mIsInWater = volumes.ContainsByPredicate(
		[&place](const APhysicsVolume* volume) { return volume->bPhysicsOnContact || volume->EncompassesPoint(place); });
	if (mIsInWater && mPlayer.bIsCrouched)
	{
		mPlayer.UnCrouch();
	}
}

bool AQPCharacterPlayer::IsPlayerInOrAboveWater(const FVector& location) const
{
	TArray<const APhysicsVolume*> volumes;
	if (!mHazards->mIsInWater)
	{
		FindWater(*this, location + FVector(0, 0, 100), volumes);
	}
	return mHazards->mIsInWater || !volumes.IsEmpty();
}

void AQPCharacterPlayer::TickDrownDamage(float deltaSeconds)
{
	if (mHazards->mDrownCountdown > 0.f)
	{
		mHazards->mDrownCountdown = FMath::Max(mHazards->mDrownCountdown - deltaSeconds, 0.f);
		return;
	}
	const FHitResult hit(this, nullptr, GetActorLocation(), -GetActorUpVector());
	for (const UQPDamageType* const type : mDrownDamageTypes)
	{
		if (type)
		{
			type->ProcessDamage(hit, nullptr, nullptr, type->mDamageAmount, {});
		}
	}
	mHazards->mDrownCountdown = mDrownDamageInterval;
}

void AQPCharacterPlayer::FHazards::CountTimeInAir(bool active)
{
	if (!mPlayer.HasAuthority())
	{
		return;
	}
	FTimerManager& timers = mPlayer.GetWorldTimerManager();
	if (!active)
	{
		timers.ClearTimer(mTimeInAirTimer);
	}
	else if (!timers.IsTimerActive(mTimeInAirTimer))
	{
		timers.SetTimer(mTimeInAirTimer, FTimerDelegate::CreateWeakLambda(&mPlayer, [this] { EarnTimeInAir(); }),
			mPlayer.mFloorIsLavaAchievementTimerDuration, true);
	}
}

void AQPCharacterPlayer::FHazards::EarnTimeInAir()
{
	if (AQPPlayerController* const player = mPlayer.GetController<AQPPlayerController>())
	{
		USignalrySubsystem::Tell(mPlayer.GetGameInstance(), QPGameplayEvents::FloorIsLava, {player});
	}
}
