#include "Equipment/QPHoverPack.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SplineComponent.h"
#include "Creatures/QPNoise.h"
#include "DrawDebugHelpers.h"
#include "Framework/QPGameplayTags.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Holograms/QPHologram.h"
#include "InputActionValue.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "TimerManager.h"

static TAutoConsoleVariable<int32> DebugHoverPack(
	TEXT("HoverPack.Debug"), 0, TEXT("Enable / Disable HoverPack debug information\n"));

AQPHoverPack::AQPHoverPack()
{
	mEquipmentSlot = EEquipmentSlot::ES_BACK;
	mBackAnimation = EBackEquipment::BE_Jetpack;
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent")));
	mPowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("Power Info"));
	mPowerConnection = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("Power Connection"));
	mPowerConnection->SetupAttachment(GetRootComponent());
	// Not saved. The pack searches for a power connection again after loading.
	mPowerConnection->SetFlags(RF_Transient);
}

void AQPHoverPack::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPHoverPack, mCurrentConnectionLocation);
	DOREPLIFETIME(AQPHoverPack, mHasConnection);
	DOREPLIFETIME(AQPHoverPack, mCurrentRailroadTrack);
	DOREPLIFETIME(AQPHoverPack, mDisplayRangeWarning);
	// The player's computer computes this value itself.
	DOREPLIFETIME_CONDITION(AQPHoverPack, mCurrentPowerLevel, COND_SkipOwner);
}

void AQPHoverPack::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		mPowerInfo->SetTargetConsumption(mPowerConsumption);
		mPowerInfo->SetMaximumTargetConsumption(mPowerConsumption);
		mPowerConnection->SetPowerInfo(mPowerInfo);
	}
}

void AQPHoverPack::UnEquip()
{
	SetHoverMode(EHoverPackMode::HPM_Inactive);
	if (HasAuthority())
	{
		DisconnectFromCurrentPowerConnection();
		SetHasConnection(false);
		SetDisplayRangeWarning(false);
		if (const AQPCharacterPlayer* const character = GetInstigatorCharacter())
		{
			character->GetQPMovementComponent()->SetHoverPower({});
		}
	}
	Super::UnEquip();
}

void AQPHoverPack::Tick(float dt)
{
	Super::Tick(dt);
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!character)
	{
		return;
	}
	if (HasAuthority())
	{
		HandlePowerConnection(dt);
		UpdateShowRangeWarning();
	}
	mCrouchTimer = FMath::Max(mCrouchTimer - dt, 0.f);

	const UQPCharacterMovementComponent* const movement = character->GetQPMovementComponent();
	SetHoverMode(!movement->IsHovering()                                                 ? EHoverPackMode::HPM_Inactive
				 : movement->CustomMovementMode == uint8(ECustomMovementMode::CMM_Hover) ? EHoverPackMode::HPM_Hover
																						 : EHoverPackMode::HPM_HoverSlowFall);

	const int32 debug = DebugHoverPack.GetValueOnGameThread();
	if (mHasConnection && (debug > 1 || (debug == 1 && IsLocalInstigator())))
	{
		DrawDebugString(GetWorld(), GetCurrentConnectionLocation(),
			FString::Printf(TEXT("Normalized distance: %.1f"), GetNormalizedDistanceFromConnection()), nullptr, FColor::White,
			0.f);
	}
}

// Hover mode, which the wearer's movement component chooses

void AQPHoverPack::SetHoverMode(EHoverPackMode mode)
{
	const EHoverPackMode previous = Exchange(mCurrentHoverMode, mode);
	if (previous == mode)
	{
		return;
	}
	HoverModeChangedDelegate.Broadcast(mode);
	K2_OnHoverModeChanged(mode, previous);
	if (HasAuthority() && previous == EHoverPackMode::HPM_Inactive && !GetWorldTimerManager().IsTimerActive(mActiveNoiseTimer))
	{
		MakeActiveNoise();
	}
}

void AQPHoverPack::MakeActiveNoise()
{
	if (mActiveNoise && IsHoverActive())
	{
		UQPNoise::MakeNoiseOfType(mActiveNoise, this, GetActorLocation());
		GetWorldTimerManager().SetTimer(mActiveNoiseTimer, this, &AQPHoverPack::MakeActiveNoise, mActiveNoiseFrequency, false);
	}
}

void AQPHoverPack::PlayerStopHover()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (character && character->IsLocallyControlled())
	{
		character->GetQPMovementComponent()->StopHovering();
	}
}

void AQPHoverPack::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		input->BindActionByTag(
			FQPGameplayTags::Input.PlayerMovement_Crouch, ETriggerEvent::Triggered, this, &AQPHoverPack::Input_Crouch);
	}
}

void AQPHoverPack::Input_Crouch(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero() || !IsHoverActive())
	{
		return;
	}
	const bool isSecond = mCrouchTimer > 0.f;
	mCrouchTimer = isSecond ? 0.f : mCrouchHoverCancelTime;
	if (isSecond)
	{
		PlayerStopHover();
	}
}

// Power connection. Server only, except for the getters

FVector AQPHoverPack::GetClosestPointOf(const AQPBuildableRailroadTrack& track) const
{
	const USplineComponent& spline = *track.GetSplineComponent();
	return spline.GetLocationAtSplineInputKey(
		spline.FindInputKeyClosestToWorldLocation(GetActorLocation()), ESplineCoordinateSpace::World);
}

FVector AQPHoverPack::GetCurrentConnectionLocation() const
{
	return IsValid(mCurrentRailroadTrack.Get()) ? GetClosestPointOf(*mCurrentRailroadTrack) : mCurrentConnectionLocation;
}

float AQPHoverPack::GetDistanceFromCurrentConnection() const
{
	return mHasConnection ? float(FVector::Dist(GetActorLocation(), GetCurrentConnectionLocation()))
						  : mPowerConnectionSearchRadius;
}

float AQPHoverPack::GetHeightAboveCurrentConnection() const
{
	return mHasConnection ? float(GetActorLocation().Z - GetCurrentConnectionLocation().Z) : 0.f;
}

float AQPHoverPack::GetNormalizedDistanceFromConnection() const
{
	if (!mHasConnection || mPowerConnectionSearchRadius <= 0.f)
	{
		return 1.f;
	}
	const FVector way = GetActorLocation() - GetCurrentConnectionLocation();
	const double farthest = FMath::Max(way.SizeSquared2D(), FMath::Square(way.Z));
	return float(FMath::Min(farthest / FMath::Square(double(mPowerConnectionSearchRadius)), 1.));
}

bool AQPHoverPack::IsInRange(const FVector& place) const
{
	const FVector way = GetActorLocation() - place;
	return way.Size2D() <= mPowerConnectionSearchRadius && FMath::Abs(way.Z) <= mPowerConnectionSearchRadius;
}

EHoverConnectionStatus AQPHoverPack::GetPowerConnectionStatus(const UQPPowerConnectionComponent* connection) const
{
	if (!IsValid(connection))
	{
		return EHoverConnectionStatus::HCS_NULL;
	}
	const AQPGameState* const gameState = AQPGameState::Find(this);
	// Generators that burn fuel produce nothing before there is a consumer. This pack can be the first one.
	const UQPPowerCircuit* const circuit = connection->GetPowerCircuit();
	const bool canHavePower = circuit && circuit->GetPowerProductionCapacity() > 0.f && !circuit->IsFuseTriggered();
	if (!connection->HasPower() && !canHavePower && !(gameState && gameState->GetCheatNoPower()))
	{
		return EHoverConnectionStatus::HCS_NO_POWER;
	}
	return IsInRange(connection->GetComponentLocation()) ? EHoverConnectionStatus::HCS_OK
														 : EHoverConnectionStatus::HCS_OUT_OF_RANGE;
}

bool AQPHoverPack::IsPowerConnectionValid(const UQPPowerConnectionComponent* connection, bool inRangeRequired) const
{
	const EHoverConnectionStatus status = GetPowerConnectionStatus(connection);
	const bool isGood =
		status == EHoverConnectionStatus::HCS_OK || (status == EHoverConnectionStatus::HCS_OUT_OF_RANGE && !inRangeRequired);
	return isGood && !connection->GetOwner<AQPHologram>();
}

bool AQPHoverPack::IsRailroadTrackValid(const AQPBuildableRailroadTrack* track) const
{
	// Measures the distance to the track, because all connected tracks share one third rail, which may be far away.
	return IsValid(track) && IsInRange(GetClosestPointOf(*track)) && IsPowerConnectionValid(track->GetThirdRail(), false);
}

void AQPHoverPack::HandlePowerConnection(float dt)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const EHoverConnectionStatus status = GetPowerConnectionStatus(mCurrentPowerConnection.Get());
	if (mCurrentRailroadTrack)
	{
		if (!IsRailroadTrackValid(mCurrentRailroadTrack))
		{
			DisconnectFromCurrentPowerConnection();
		}
	}
	else if (status == EHoverConnectionStatus::HCS_OUT_OF_RANGE)
	{
		mOutOfRangeTime += dt;
		if (mOutOfRangeTime >= mPowerConnectionDisconnectionTime)
		{
			DisconnectFromCurrentPowerConnection();
		}
	}
	else if (status == EHoverConnectionStatus::HCS_OK)
	{
		mOutOfRangeTime = 0.f;
	}
	else
	{
		DisconnectFromCurrentPowerConnection();
	}

	if (!character->IsPossessed())
	{
		// The player has left the game. Without power, the character comes down to the ground.
		DisconnectFromCurrentPowerConnection();
	}
	else
	{
		mPowerConnectionSearchTimer -= dt;
		if (mPowerConnectionSearchTimer <= 0.f)
		{
			ConnectToNearestPowerConnection();
			mPowerConnectionSearchTimer = mPowerConnectionSearchTickRate;
		}
	}
	SetHasConnection(mCurrentPowerConnection.IsValid());
	character->GetQPMovementComponent()->SetHoverPower(
		{mHasConnection, mHasConnection ? float(GetCurrentConnectionLocation().Z) : 0.f, mShouldAutomaticallyHoverWhenConnected});
}

void AQPHoverPack::ConnectToNearestPowerConnection()
{
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(this);
	if (!HasAuthority() || !subsystem)
	{
		return;
	}
	TArray<AQPBuildable*> buildings;
	subsystem->GetNearestBuildables(buildings, GetActorLocation(), mPowerConnectionSearchRadius);
	UQPPowerConnectionComponent* nearest = nullptr;
	AQPBuildableRailroadTrack* nearestTrack = nullptr;
	double distance = UE_BIG_NUMBER;
	double trackDistance = UE_BIG_NUMBER;
	for (AQPBuildable* const building : buildings)
	{
		if (!IsValid(building) || building->GetBlueprintDesigner())
		{
			continue;
		}
		if (AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(building))
		{
			const double here = FVector::DistSquared(GetActorLocation(), GetClosestPointOf(*track));
			if (here <= trackDistance && IsRailroadTrackValid(track))
			{
				nearestTrack = track;
				trackDistance = here;
			}
		}
		else if (building->GetNumPowerConnectionsCached() > 0)
		{
			building->ForEachComponent<UQPPowerConnectionComponent>(false,
				[&](UQPPowerConnectionComponent* connection)
				{
					const double here = FVector::DistSquared(GetActorLocation(), connection->GetComponentLocation());
					if (here <= distance && IsPowerConnectionValid(connection, true))
					{
						nearest = connection;
						distance = here;
					}
				});
		}
	}
	if (nearest && (!nearestTrack || distance <= trackDistance))
	{
		ConnectTo(nearest, nullptr);
	}
	else if (nearestTrack)
	{
		ConnectTo(nearestTrack->GetThirdRail(), nearestTrack);
	}
}

void AQPHoverPack::ConnectTo(UQPPowerConnectionComponent* connection, AQPBuildableRailroadTrack* track)
{
	if (connection == mCurrentPowerConnection.Get() && track == mCurrentRailroadTrack)
	{
		return;
	}
	DisconnectFromCurrentPowerConnection();
	mPowerConnection->AddHiddenConnection(connection);
	mCurrentPowerConnection = connection;
	mCurrentRailroadTrack = track;
	mCurrentConnectionLocation = track ? GetClosestPointOf(*track) : connection->GetComponentLocation();
	OnRep_CurrentConnectionLocation();
}

void AQPHoverPack::DisconnectFromCurrentPowerConnection()
{
	UQPPowerConnectionComponent* const connection = mCurrentPowerConnection.Get();
	if (connection && mPowerConnection->HasHiddenConnection(connection))
	{
		mPowerConnection->RemoveHiddenConnection(connection);
	}
	mOutOfRangeTime = 0.f;
	mCurrentPowerConnection = nullptr;
	mCurrentRailroadTrack = nullptr;
}

// Notifications for the wearer

void AQPHoverPack::SetHasConnection(bool hasConnection)
{
	if (Exchange(mHasConnection, hasConnection) != hasConnection)
	{
		OnRep_HasConnection();
	}
}

void AQPHoverPack::UpdateShowRangeWarning()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const FVector way = GetActorLocation() - GetCurrentConnectionLocation();
	SetDisplayRangeWarning(mHasConnection &&
						   character->GetQPMovementComponent()->CustomMovementMode == uint8(ECustomMovementMode::CMM_Hover) &&
						   GetNormalizedDistanceFromConnection() >= mRangeWarningNormalizedDistanceThreshold &&
						   (character->GetVelocity().GetSafeNormal() | way.GetSafeNormal()) > 0);
}

void AQPHoverPack::SetDisplayRangeWarning(bool display)
{
	if (Exchange(mDisplayRangeWarning, display) != display)
	{
		OnRep_DisplayRangeWarning();
	}
}

void AQPHoverPack::OnRep_HasConnection()
{
	ConnectionStatusUpdatedDelegate.Broadcast(mHasConnection);
	K2_OnPowerConnectionUpdated(mHasConnection, GetCurrentConnectionLocation());
}

void AQPHoverPack::OnRep_DisplayRangeWarning()
{
	RangeWarningToggleDelegate.Broadcast(mDisplayRangeWarning);
	K2_OnRangeWarningToggle(mDisplayRangeWarning);
}

void AQPHoverPack::OnRep_CurrentConnectionLocation()
{
	ConnectionLocationUpdatedDelegate.Broadcast(GetCurrentConnectionLocation());
	K2_OnPowerConnectionUpdated(mHasConnection, GetCurrentConnectionLocation());
}
