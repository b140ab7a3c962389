#include "Equipment/QPEquipmentZipline.h"

#include "Character/QPCharacterPlayer.h"
#include "Character/QPCustomMovementMode.h"
#include "Components/StaticMeshComponent.h"
#include "Creatures/QPNoise.h"
#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Kismet/GameplayStatics.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"
#include "Power/QPBuildableWire.h"
#include "TimerManager.h"

AQPEquipmentZipline::AQPEquipmentZipline()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions = EDefaultEquipmentAction::PrimaryFire | EDefaultEquipmentAction::SecondaryFire;
}

void AQPEquipmentZipline::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPEquipmentZipline, mWantToGrab, COND_SkipOwner);
}

void AQPEquipmentZipline::UnEquip()
{
	// The player may still be on the wire, and leaves it only in the next movement step.
	SetIsGliding(false);
	if (Exchange(mWantToGrab, false))
	{
		OnWantToGrabChanged(false);
	}
	Super::UnEquip();
}

void AQPEquipmentZipline::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	const bool isPressed = actionEvent == EDefaultEquipmentActionEvent::Pressed;
	if (action == EDefaultEquipmentAction::PrimaryFire)
	{
		SetWantsToGrab(isPressed);
	}
	else if (isPressed)
	{
		SetWantsToGrab(!mWantToGrab);
	}
}

void AQPEquipmentZipline::SetWantsToGrab(bool wantsToGrab)
{
	if (IsLocalInstigator() && Exchange(mWantToGrab, wantsToGrab) != wantsToGrab)
	{
		OnWantToGrabChanged(wantsToGrab);
	}
}

void AQPEquipmentZipline::OnPlayerWantsToGrab(bool wantsToGrab)
{
	if (HasAuthority() && !IsLocalInstigator() && Exchange(mWantToGrab, wantsToGrab) != wantsToGrab)
	{
		OnWantToGrabChanged(wantsToGrab);
	}
}

bool AQPEquipmentZipline::CanGrab(const AActor* wire, const FVector& pointA, const FVector& pointB) const
{
	return IsValid(wire) && FMath::Abs((pointB - pointA).GetSafeNormal().Z) <= mMaxZiplineAngle;
}

const AQPBuildableWire* AQPEquipmentZipline::FindWire(
	const FVector& eyes, const FVector& view, const FWireInstance*& out_strand) const
{
	const FVector start = eyes + view * mTraceStartOffset;
	const FVector end = start + view * mTraceDistance;
	if (mVisualizeTraceDistance)
	{
		DrawDebugCapsule(GetWorld(), (start + end) / 2, mTraceDistance / 2 + mTraceRadius, mTraceRadius,
			FRotationMatrix::MakeFromZ(view).ToQuat(), FColor::Yellow);
	}
	TArray<FHitResult> hits;
	GetWorld()->SweepMultiByChannel(hits, start, end, FQuat::Identity, WireChannel, FCollisionShape::MakeSphere(mTraceRadius),
		FCollisionQueryParams(TEXT("Zipline"), false, GetInstigator()));
	for (const FHitResult& hit : hits)
	{
		const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(hit.GetActor());
		const FWireInstance* const strand =
			wire ? wire->GetWireInstanceForMeshComponent(Cast<UStaticMeshComponent>(hit.GetComponent())) : nullptr;
		if (!strand || !CanGrab(wire, strand->Locations[0], strand->Locations[1]))
		{
			continue;
		}
		const FVector way = (strand->Locations[1] - strand->Locations[0]).GetSafeNormal();
		const FVector nearest = strand->Locations[0] + way * ((eyes - strand->Locations[0]) | way);
		if (nearest.Z >= eyes.Z)
		{
			out_strand = strand;
			return wire;
		}
	}
	return nullptr;
}

void AQPEquipmentZipline::OnCharacterMovementModeChanged(
	EMovementMode previousMode, uint8 previousCustomMode, EMovementMode newMode, uint8 newCustomMode)
{
	SetIsGliding(newCustomMode == uint8(ECustomMovementMode::CMM_Zipline));
}

void AQPEquipmentZipline::SetIsGliding(bool isGliding)
{
	if (Exchange(mIsGliding, isGliding) == isGliding)
	{
		return;
	}
	if (isGliding)
	{
		StartZiplineEffects();
		MakeActiveNoise();
		return;
	}
	GetWorldTimerManager().ClearTimer(mActiveNoiseTimer);
	StopZiplineEffects();
	if (IsLocalInstigator())
	{
		ReapplyWantsToGrabAfterZiplineEnd(mWantToGrab);
	}
}

void AQPEquipmentZipline::MakeActiveNoise()
{
	if (HasAuthority() && mActiveNoise)
	{
		UQPNoise::MakeNoiseOfType(mActiveNoise, this, GetActorLocation());
		GetWorldTimerManager().SetTimer(
			mActiveNoiseTimer, this, &AQPEquipmentZipline::MakeActiveNoise, mActiveNoiseFrequency, false);
	}
}

void AQPEquipmentZipline::PlayZiplineEffects_Implementation(const FVector& location)
{
	UGameplayStatics::SpawnEmitterAtLocation(this, mZiplineParticle, location);
}
