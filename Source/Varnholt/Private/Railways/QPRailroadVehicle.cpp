#include "Railways/QPRailroadVehicle.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPUseState.h"
#include "Components/SkeletalMeshComponent.h"
#include "DisplayDebugHelpers.h"
#include "DrawDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/World.h"
#include "Holograms/Logistics/QPRailroadVehicleHologram.h"
#include "Holograms/Logistics/QPRailroadVehicleRerailHologram.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadFunctionLibrary.h"
#include "Railways/QPRailroadRemoteCallObject.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "Railways/QPRailwayDismantleDisqualifiers.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainReplicationActor.h"

constexpr double MaxDerailDistance = 200000;

AQPRailroadVehicle::AQPRailroadVehicle()
{
	// Clients move the trains themselves, and correct them with data from the server.
	SetReplicateMovement(false);
	mMesh->SetCollisionProfileName(TEXT("RailroadVehicle"));
	mHologramClass = AQPRailroadVehicleHologram::StaticClass();
	// The tick is enabled when the vehicle becomes significant, for example near a player.
	mMesh->PrimaryComponentTick.bStartWithTickEnabled = false;
}

void AQPRailroadVehicle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPRailroadVehicle, mTrain);
	DOREPLIFETIME(AQPRailroadVehicle, mCoupledVehicleFront);
	DOREPLIFETIME(AQPRailroadVehicle, mCoupledVehicleBack);
	DOREPLIFETIME(AQPRailroadVehicle, mIsOrientationReversed);
	DOREPLIFETIME_CONDITION(AQPRailroadVehicle, mTrackPosition, COND_InitialOnly);
	DOREPLIFETIME(AQPRailroadVehicle, mIsDerailed);
}

void AQPRailroadVehicle::BeginPlay()
{
	Super::BeginPlay();
	AQPRailroadSubsystem* const railways = AQPRailroadSubsystem::Get(GetWorld());
	// The railway subsystem moves this vehicle, so the subsystem has to tick first.
	AddTickPrerequisiteActor(railways);
	if (mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleEntered(this);
	}
	if (HasAuthority() && railways)
	{
		railways->AddRailroadVehicle(this);
		mIsDerailed = mTrain && mTrain->IsDerailed();
		SetForceRealMode(mIsDerailed);
	}
	if (mIsDerailed)
	{
		EnableDerailPhysics(FVector::ZeroVector);
	}
	OnRep_IsOrientationReversed();
}

void AQPRailroadVehicle::OnRep_TrackPosition()
{
	if (HasActorBegunPlay() && mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleEntered(this);
	}
}

void AQPRailroadVehicle::Destroyed()
{
	if (mTrackPosition.IsValid())
	{
		mTrackPosition.Track->OnVehicleExited(this);
	}
	AQPRailroadSubsystem* const railways =
		HasAuthority() && !GetWorld()->bIsTearingDown ? AQPRailroadSubsystem::Get(GetWorld()) : nullptr;
	if (railways && mTrain)
	{
		railways->RemoveRailroadVehicle(this);
	}
	Super::Destroyed();
}

void AQPRailroadVehicle::Tick(float dt)
{
	Super::Tick(dt);
	if (mIsDerailed && !mIsMaxDerailDistanceReached && mTrackPosition.IsValid())
	{
		FVector place;
		FVector direction;
		mTrackPosition.GetWorldLocationAndDirection(place, direction);
		if (FVector::DistSquared(GetActorLocation(), place) > FMath::Square(MaxDerailDistance))
		{
			mIsMaxDerailDistanceReached = true;
			SetForceRealMode(false);
			FreezeDerailPhysics();
		}
	}
}

void AQPRailroadVehicle::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (archive.IsSaveGame())
	{
		archive << mCoupledVehicleFront << mCoupledVehicleBack;
	}
}

UPawnMovementComponent* AQPRailroadVehicle::GetMovementComponent() const
{
	return GetRailroadVehicleMovementComponent();
}

bool AQPRailroadVehicle::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const
{
	// A vehicle is also relevant if its train is, so that a client always receives all vehicles of a train.
	const AActor* const trainActor = mTrain ? mTrain->GetReplicationActor() : nullptr;
	return Super::IsNetRelevantFor(realViewer, viewTarget, sourceLocation) ||
		   (trainActor && trainActor->IsNetRelevantFor(realViewer, viewTarget, sourceLocation));
}

void AQPRailroadVehicle::OnIsSimulatedChanged()
{
	UpdateTickEnabled();
	SetActorEnableCollision(!IsSimulated());
	// Far from players, the vehicle has no collision, because collision makes up most of the cost of moving a vehicle.
	mMesh->SetCollisionProfileName(IsSimulated() ? TEXT("NoCollision")
								   : mIsDerailed ? TEXT("DerailedRailroadVehicle")
												 : TEXT("RailroadVehicle"));
	if (UQPRailroadVehicleMovementComponent* const movement = GetRailroadVehicleMovementComponent())
	{
		movement->FixupSkeletalMesh();
	}
}

void AQPRailroadVehicle::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	mMesh->SetComponentTickEnabled(true);
	UpdateTickEnabled();
}

void AQPRailroadVehicle::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	mMesh->SetComponentTickEnabled(false);
	UpdateTickEnabled();
}

void AQPRailroadVehicle::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("TrainCouplers")))
	{
		return;
	}
	const auto describe = [&](const TCHAR* name, ERailroadVehicleCoupler coupler, float direction)
	{
		const AQPRailroadVehicle* const neighbour = GetCoupledVehicleAt(coupler);
		DrawDebugString(GetWorld(), GetActorLocation() + GetActorForwardVector() * (mLength / 2 * direction),
			FString::Printf(TEXT("%s\nCoupled to %s\n"), name, neighbour ? *neighbour->GetFullName() : TEXT("None")), nullptr,
			FColor::White, 0);
	};
	describe(TEXT("Back"), ERailroadVehicleCoupler::RVC_BACK, -1);
	describe(TEXT("Front"), ERailroadVehicleCoupler::RVC_FRONT, 1);
	UQPRailroadFunctionLibrary::DrawDebugTrackPosition(mTrackPosition, FLinearColor::White, false);
}

bool AQPRailroadVehicle::IsDocked() const
{
	return mTrain && mTrain->IsDocked();
}

void AQPRailroadVehicle::CoupleVehicleAt(AQPRailroadVehicle* vehicle, ERailroadVehicleCoupler coupler)
{
	check(vehicle);
	(coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack) = vehicle;
}

void AQPRailroadVehicle::DecoupleVehicleAt(ERailroadVehicleCoupler coupler)
{
	(coupler == ERailroadVehicleCoupler::RVC_FRONT ? mCoupledVehicleFront : mCoupledVehicleBack) = nullptr;
}

void AQPRailroadVehicle::SetTrackPosition(const FRailroadTrackPosition& position)
{
	if (HasActorBegunPlay() && position.Track != mTrackPosition.Track)
	{
		if (position.IsValid())
		{
			position.Track->OnVehicleEntered(this);
		}
		if (mTrackPosition.IsValid())
		{
			mTrackPosition.Track->OnVehicleExited(this);
		}
	}
	mTrackPosition = position;
}

int32 AQPRailroadVehicle::GetTrackGraphID() const
{
	return mTrackPosition.IsValid() ? mTrackPosition.Track->GetTrackGraphID() : INDEX_NONE;
}

void AQPRailroadVehicle::OnRep_IsOrientationReversed()
{
	if (UQPRailroadVehicleMovementComponent* const movement = GetRailroadVehicleMovementComponent())
	{
		movement->UpdateOrientation();
	}
}

// Derailing

void AQPRailroadVehicle::OnDerail(const FVector& velocity)
{
	mIsDerailed = true;
	mIsMaxDerailDistanceReached = false;
	if (UQPRailroadVehicleMovementComponent* const movement = GetRailroadVehicleMovementComponent())
	{
		movement->Velocity = FVector::ZeroVector;
		movement->UpdateComponentVelocity();
		movement->SetForwardSpeed(0);
	}
	SetForceRealMode(true);
	EnableDerailPhysics(velocity);
	if (!Exchange(mHasDerailedEarly, false))
	{
		ReceiveOnDerail();
	}
}

void AQPRailroadVehicle::OnRerail()
{
	mIsDerailed = mHasDerailedEarly = false;
	SetForceRealMode(false);
	DisableDerailPhysics();
	if (mDerailHologram.IsValid())
	{
		mDerailHologram->Destroy();
	}
	ReceiveOnRerail();
}

void AQPRailroadVehicle::ShowDerailHologram()
{
	if (mDerailHologram.IsValid() || !mTrackPosition.IsValid())
	{
		return;
	}
	FVector location;
	FVector direction;
	mTrackPosition.GetWorldLocationAndDirection(location, direction);
	mDerailHologram = GetWorld()->SpawnActor<AQPRailroadVehicleRerailHologram>(location, direction.Rotation());
	mDerailHologram->Setup(this, GetDerailHologramMesh());
}

void AQPRailroadVehicle::OnRep_IsDerailed()
{
	// Usually does nothing, because the train has already called OnDerail on this client, with the velocity of the vehicle.
	if (HasActorBegunPlay() && mIsDerailed != mHasDerailPhysics)
	{
		mIsDerailed ? OnDerail(FVector::ZeroVector) : OnRerail();
		mHasDerailedEarly = mIsDerailed;
	}
}

/** Calls the function for the mesh, and for all other parts with physical collision. */
template <typename Function>
static void ForEachBody(const AQPRailroadVehicle* vehicle, const Function& function)
{
	vehicle->ForEachComponent<UPrimitiveComponent>(false,
		[&](UPrimitiveComponent* part)
		{
			if (part->IsA<USkeletalMeshComponent>() || CollisionEnabledHasPhysics(part->GetCollisionEnabled()))
			{
				function(part, Cast<USkeletalMeshComponent>(part));
			}
		});
}

static void SetBlending(USkeletalMeshComponent* mesh, bool isOn)
{
	if (mesh)
	{
		mesh->SetEnablePhysicsBlending(isOn);
		mesh->SetPhysicsBlendWeight(isOn ? 1.f : 0.f);
	}
}

void AQPRailroadVehicle::EnableDerailPhysics(const FVector& velocity)
{
	mHasDerailPhysics = true;
	ForEachBody(this,
		[&](UPrimitiveComponent* part, USkeletalMeshComponent* mesh)
		{
			part->SetPhysicsLinearVelocity(velocity);
			part->SetCollisionProfileName(TEXT("DerailedRailroadVehicle"));
			part->SetSimulatePhysics(true);
			SetBlending(mesh, true);
		});
}

void AQPRailroadVehicle::DisableDerailPhysics()
{
	mHasDerailPhysics = false;
	ForEachBody(this,
		[&](UPrimitiveComponent* part, USkeletalMeshComponent* mesh)
		{
			part->SetSimulatePhysics(false);
			SetBlending(mesh, false);
			if (part != RootComponent && !part->GetAttachParent())
			{
				part->AttachToComponent(RootComponent, FAttachmentTransformRules::SnapToTargetNotIncludingScale);
			}
			part->SetCollisionProfileName(TEXT("RailroadVehicle"));
		});
}

void AQPRailroadVehicle::FreezeDerailPhysics()
{
	ForEachBody(this,
		[&](UPrimitiveComponent* part, USkeletalMeshComponent* mesh)
		{
			part->SetSimulatePhysics(false);
			SetBlending(mesh, false);
			part->SetCollisionProfileName(TEXT("DerailedRailroadVehicle"));
		});
}

void AQPRailroadVehicle::OnCollided_Implementation(
	AQPRailroadVehicle* withVehicle, float impactVelocity, bool isInstigator, bool isDerailing)
{
	if (GetIsSignificant())
	{
		ReceiveOnCollided(withVehicle, impactVelocity, isInstigator, isDerailing);
	}
}

void AQPRailroadVehicle::UpdateUseState_Implementation(
	AQPCharacterPlayer* byCharacter, const FVector& atLocation, UPrimitiveComponent* componentHit, FUseState& out_useState)
{
	Super::UpdateUseState_Implementation(byCharacter, atLocation, componentHit, out_useState);
	if (mIsDerailed)
	{
		out_useState.SetUseState(UQPUseState_VehicleDerailed::StaticClass());
	}
}

void AQPRailroadVehicle::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (!mIsDerailed)
	{
		Super::OnUse_Implementation(byCharacter, state);
		return;
	}
	const AQPPlayerController* const controller = byCharacter->GetQPPlayerController();
	if (controller && controller->IsLocalController())
	{
		controller->GetRemoteCallObjectOfClass<UQPRailroadRemoteCallObject>()->Server_RerailTrain(mTrain);
	}
}

FText AQPRailroadVehicle::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return mIsDerailed
			   ? FText::Format(FText::FromStringTable(TEXT("Transportation_UI"), TEXT("Trains/LookAtDescription/Rerail/Pattern")),
					 byCharacter->GetUseKeyName())
			   : Super::GetLookAtDecription_Implementation(byCharacter, state);
}

static bool IsMoving(const AQPRailroadVehicle* vehicle)
{
	const UQPRailroadVehicleMovementComponent* const movement = vehicle->GetRailroadVehicleMovementComponent();
	return movement && movement->IsMoving();
}

bool AQPRailroadVehicle::CanDismantle_Implementation() const
{
	return Super::CanDismantle_Implementation() && !IsMoving(this) && !IsDocked() && !mIsDerailed;
}

void AQPRailroadVehicle::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	Super::GetDismantleDisqualifiers_Implementation(out_dismantleDisqualifiers, allSelectedActors);
	if (mIsDerailed)
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDRailwayVehicleDerailed::StaticClass());
	}
	else if (IsDocked())
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDRailwayVehicleIsDocked::StaticClass());
	}
	if (IsMoving(this))
	{
		out_dismantleDisqualifiers.AddUnique(UQPDDRailwayVehicleIsMoving::StaticClass());
	}
}
