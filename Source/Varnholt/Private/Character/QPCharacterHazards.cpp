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
#include "SignalrySubsystem.h"
#include "TimerManager.h"

// Radiation.

/** Seconds after which radiation that nobody reports any more has ended. */
static constexpr float RadiationEndsAfter = 0.5f;

bool AQPCharacterPlayer::CanReceiveRadiation_Implementation() const
{
	return GetPlayerState() && !GetPlayerState()->IsInactive();
}

void AQPCharacterPlayer::ReceiveRadiation_Implementation(
	float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType)
{
	FTimerManager& timers = GetWorldTimerManager();
	if (!timers.IsTimerActive(mStopRadiationTimerHandle))
	{
		StartReceivingRadiation();
	}
	timers.SetTimer(mStopRadiationTimerHandle, this, &AQPCharacterPlayer::StopReceivingRadiation, RadiationEndsAfter, false);
	mRadiationIntensity = amount;
	mRadiationDamageAngle = float(direction.Rotation().Yaw - GetActorRotation().Yaw);

	// The settings name wounds a second, at least and at full exposure.
	const UQPRadiationSettings* const settings = GetDefault<UQPRadiationSettings>();
	const double rate = FMath::Lerp(double(settings->mMinDamageInterval), double(settings->mMaxDamageInterval), double(amount));
	mRadiationTime += duration;
	const double wounds = mRadiationTime * rate;
	if (wounds > 1)
	{
		const int32 count = int32(wounds);
		mRadiationTime -= float(count / rate);
		TakeDamage(settings->mDamagePerInterval * FMath::Min(float(count), settings->mMaxDamageInterval),
			FDamageEvent(damageType), nullptr, nullptr);
	}
	if (IsLocallyControlled())
	{
		RadiationIntensityUpdated();
	}
}

void AQPCharacterPlayer::StartReceivingRadiation()
{
	mInRadioactiveZone = true;
	OnRep_InRadioActiveZone();
}

void AQPCharacterPlayer::StopReceivingRadiation()
{
	mInRadioactiveZone = false;
	OnRep_InRadioActiveZone();
}

/** As soon as the player has a screen. */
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
		RadiationIntensityUpdated();
	}
	else
	{
		OnReceiveRadiationStop();
	}
	TellScreen(this);
}

void AQPCharacterPlayer::RadiationIntensityUpdated()
{
	const bool isImmune = mRadiationImmunity > 0.f;
	UAkGameplayStatics::SetGlobalRTPCValue(
		nullptr, isImmune ? FMath::Min(mRadiationIntensity, 0.01f) : mRadiationIntensity, 0, TEXT("RTPC_Hazard_Radiation"));
	if (IsValid(mRadiationNoise))
	{
		const float noise = 0.05f + 0.95f * (1.f - FMath::Pow(1.f - mRadiationIntensity, 100.f));
		const float shown = isImmune ? FMath::Min(noise, 0.15f) : noise;
		mRadiationNoise->SetScalarParameterValue(TEXT("Amount"), shown);
		mRadiationNoise->SetScalarParameterValue(TEXT("Vignette"), shown);
	}
	const AQPPlayerController* const player = GetQPPlayerController();
	if (UQPGameUI* const screen = player ? player->GetGameUI() : nullptr)
	{
		screen->OnRadiationIntensityUpdated(mRadiationIntensity, mRadiationImmunity);
	}
}

// Water.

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

void AQPCharacterPlayer::CheckForWaterVolumeOverlaps()
{
	// The middle of the body when it crouches
	const UCapsuleComponent* const capsule = GetCapsuleComponent();
	const FVector place =
		capsule->GetComponentLocation() +
		FVector(0, 0,
			GetCharacterMovement()->GetCrouchedHalfHeight() * capsule->GetShapeScale() - capsule->GetScaledCapsuleHalfHeight());
	TArray<const APhysicsVolume*> volumes;
	FindWater(*this, place, volumes);
	mIsInWater = volumes.ContainsByPredicate(
		[&place](const APhysicsVolume* volume) { return volume->bPhysicsOnContact || volume->EncompassesPoint(place); });
	if (mIsInWater && bIsCrouched)
	{
		UnCrouch();
	}
}

bool AQPCharacterPlayer::IsPlayerInOrAboveWater(const FVector& location) const
{
	TArray<const APhysicsVolume*> volumes;
	if (!mIsInWater)
	{
		FindWater(*this, location + FVector(0, 0, 100), volumes);
	}
	return mIsInWater || !volumes.IsEmpty();
}

void AQPCharacterPlayer::TickDrownDamage(float deltaSeconds)
{
	if (mDrownCountdown > 0.f)
	{
		mDrownCountdown = FMath::Max(mDrownCountdown - deltaSeconds, 0.f);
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
	mDrownCountdown = mDrownDamageInterval;
}

// Time in the air.

void AQPCharacterPlayer::SetFloorIsLavaTimerActive(bool active)
{
	if (!HasAuthority())
	{
		return;
	}
	FTimerManager& timers = GetWorldTimerManager();
	if (!active)
	{
		timers.ClearTimer(mFloorIsLavaTimerHandle);
	}
	else if (!timers.IsTimerActive(mFloorIsLavaTimerHandle))
	{
		timers.SetTimer(mFloorIsLavaTimerHandle, this, &AQPCharacterPlayer::OnFloorIsLavaTimerFinished,
			mFloorIsLavaAchievementTimerDuration, true);
	}
}

void AQPCharacterPlayer::OnFloorIsLavaTimerFinished()
{
	if (AQPPlayerController* const player = GetController<AQPPlayerController>())
	{
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::FloorIsLava, {player});
	}
}
