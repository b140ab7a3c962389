#include "Vehicles/QPWheeledVehicle.h"

#include "AIController.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/LightComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "DisplayDebugHelpers.h"
#include "DrawDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Framework/QPUnits.h"
#include "Holograms/Logistics/QPWheeledVehicleHologram.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Recipes/QPWorkBench.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPTargetPointLinkedList.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

AQPWheeledVehicle::AQPWheeledVehicle()
{
	// Movement is replicated separately: see SmoothMovementReplication.
	SetReplicateMovement(false);
	mHologramClass = AQPWheeledVehicleHologram::StaticClass();
	mVehicleMovement = CreateDefaultSubobject<UQPWheeledVehicleMovementComponent>(TEXT("MovementComp"));
	mVehicleMovement->SetIsReplicatedByDefault(true);
	mVehicleMovement->SetUpdatedComponent(mMesh);
	mFoliageCollideBox = CreateDefaultSubobject<UBoxComponent>(TEXT("FoliageBox"));
	mFoliageCollideBox->SetupAttachment(mMesh);
	mFoliageCollideBox->SetCollisionProfileName(TEXT("VehiclesFoliageCollisionBox"));
	mStorageInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
}

void AQPWheeledVehicle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPWheeledVehicle, mInfo, COND_InitialOnly);
	DOREPLIFETIME(AQPWheeledVehicle, mIsEngineOn);
	DOREPLIFETIME(AQPWheeledVehicle, mVehicleLightsOn);
	DOREPLIFETIME(AQPWheeledVehicle, mVehicleHonkOn);
	DOREPLIFETIME(AQPWheeledVehicle, mSpeedLimit);
	DOREPLIFETIME(AQPWheeledVehicle, mCurrentFuelAmount);
	DOREPLIFETIME(AQPWheeledVehicle, mTrunkUser);
	DOREPLIFETIME(AQPWheeledVehicle, mIsTrunkOpen);
	DOREPLIFETIME(AQPWheeledVehicle, mIsLoadingVehicle);
	DOREPLIFETIME(AQPWheeledVehicle, mIsUnloadingVehicle);
	DOREPLIFETIME(AQPWheeledVehicle, mManualDockingState);
	DOREPLIFETIME(AQPWheeledVehicle, mTargetList);
	DOREPLIFETIME(AQPWheeledVehicle, mRecordingStatus);
	DOREPLIFETIME(AQPWheeledVehicle, mIsAutopilotEnabled);
}

void AQPWheeledVehicle::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	TArray<UQPWorkBench*> benches;
	GetComponents(benches);
	if (benches.Num() > 1)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::PostInitializeComponents found more than 1 work bench!"), *GetName());
	}
	mWorkBench = benches.IsEmpty() ? nullptr : benches[0];
	ForEachComponent<ULightComponent>(false,
		[this](ULightComponent* light)
		{
			if (light->GetName().Contains(TEXT("Head")))
			{
				mVehicleHeadlights.Add(light);
			}
			else if (light->GetName().Contains(TEXT("Tail")))
			{
				mVehicleTailLights.Add(light);
			}
		});
}

void AQPWheeledVehicle::BeginPlay()
{
	if (HasAuthority())
	{
		StartSimulated();
		EnsureInfoCreated();
	}
	mFuelInventory->mItemFilter.BindUObject(this, &AQPWheeledVehicle::FilterFuelClasses);
	mFuelInventory->OnItemAddedDelegate.AddUniqueDynamic(this, &AQPWheeledVehicle::OnFuelAdded);
	if (HasAuthority())
	{
		mStorageInventory->SetDefaultSize(mInventorySize);
	}
	Super::BeginPlay();
	if (!IsDriving() && !IsLocallyControlled())
	{
		// Applies the brakes. Otherwise the vehicle would roll down a slope after it was built or loaded.
		mVehicleMovement->SetClientInputsOnDriverLeave();
		StopVehicle();
	}
	if (!HasAuthority())
	{
		return;
	}
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->AddWheeledVehicle(mInfo);
	}
	// The first check for a fall through the ground is at a random time, to spread the checks of all vehicles.
	mNextRescueTime = GetWorld()->GetTimeSeconds() + FMath::FRandRange(0., AQPVehicleSubsystem::SecondsBetweenRescues);
	mPendingSelfDriverEntry = mIsAutopilotEnabled && !mDriver;
	if (mTargetList)
	{
		// If the game was saved during a recording, the recording continues.
		mTargetList->SetIsRecording(IsRecording());
		if (mRecordingStatus == ERecordingStatus::RS_CompletionPossible && mTargetList->GetFirstTarget())
		{
			mTargetList->GetFirstTarget()->SetIsLoopTarget(true);
		}
	}
}

void AQPWheeledVehicle::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPVehicleSubsystem* const vehicles = HasAuthority() ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles && mInfo)
	{
		vehicles->RemoveWheeledVehicle(mInfo);
	}
}

void AQPWheeledVehicle::Destroyed()
{
	Super::Destroyed();
	if (HasAuthority() && IsValid(mInfo.Get()))
	{
		mInfo->Destroy();
	}
}

void AQPWheeledVehicle::EnsureInfoCreated()
{
	if (IsValid(mInfo.Get()))
	{
		return;
	}
	mInfo =
		GetWorld()->SpawnActorDeferred<AQPWheeledVehicleInfo>(AQPWheeledVehicleInfo::StaticClass(), GetActorTransform(), this);
	mInfo->Init(this);
	mInfo->FinishSpawning(GetActorTransform());
}

void AQPWheeledVehicle::TakeOldRoute()
{
	EnsureInfoCreated();
	AQPTargetPoint* target = mCurrentTarget;
	if (!target && mTargetList)
	{
		target = mTargetList->TakeOldTarget();
	}
	else if (!target && mTargetNodeLinkedList)
	{
		GetTargetList(true)->TakeOver(mTargetNodeLinkedList->mFirst);
		target = mTargetNodeLinkedList->mCurrentTarget;
	}
	mInfo->SetTarget(target);
}

void AQPWheeledVehicle::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (!IsValid(mInfo.Get()))
	{
		TakeOldRoute();
	}
	mTargetNodeLinkedList = nullptr;
	mCurrentTarget = nullptr;
	if (mTargetList && !mTargetList->GetVehicleType())
	{
		mTargetList->SetVehicleType(GetClass());
	}
	mTargetWaitTime = FMath::IsFinite(mTargetWaitTime) ? mTargetWaitTime : 0.f;
	mCurrentFuelAmount = FMath::IsFinite(mCurrentFuelAmount) ? FMath::Max(mCurrentFuelAmount, 0.f) : 0.f;
}

void AQPWheeledVehicle::Died(AActor* thisActor)
{
	if (HasAuthority())
	{
		CreateInventoryItemDrops();
	}
	Super::Died(thisActor);
}

void AQPWheeledVehicle::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (HasAuthority() && mPendingSelfDriverEntry)
	{
		EnterBySelf();
	}
	if (!IsValid(mInfo.Get()))
	{
		return;
	}
	if (HasAuthority())
	{
		UpdateVehicleStatus();
		UpdateEngine();
		if (mIsTrunkOpen && !IsValid(mTrunkUser.Get()))
		{
			CloseVehicleTrunk();
		}
	}
	if (!IsSimulated())
	{
		TickPhysical(deltaSeconds);
	}
	else if (HasAuthority())
	{
		TickSimulated(deltaSeconds);
	}
}

void AQPWheeledVehicle::EnterBySelf()
{
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	if (vehicles && vehicles->IsInitialized())
	{
		mPendingSelfDriverEntry = false;
		SelfDriverEnter(nullptr);
	}
}

void AQPWheeledVehicle::TickPhysical(float deltaSeconds)
{
	if (HasAuthority())
	{
		PauseRouteWhenLate(deltaSeconds);
		CalculateManualDockingState();
	}
	TickHandOver();
	mSpeedInKMH = int32(FUnits::CmSToKmH(mVehicleMovement->GetForwardSpeed()));
	if (HasAuthority())
	{
		TickRecording(deltaSeconds);
	}
	if (!IsSelfDriving() && ShouldStopVehicle())
	{
		StopVehicle();
	}
	mMesh->SetAngularDamping(mVehicleMovement->IsInAir() ? mAirDampingStrength : 0.f);
	if (ShouldConsumeFuel())
	{
		BurnFuel(deltaSeconds);
	}
	if (!HasFuel())
	{
		mVehicleMovement->SetThrottleInput(0.f);
	}
	SmoothMovementReplication(deltaSeconds);
	if (IsDriving())
	{
		TickPendingVehicleCollisions(deltaSeconds);
	}
}

void AQPWheeledVehicle::UpdateVehicleStatus()
{
	mInfo->SetVehicleStatus(IsSelfDriving() && !HasFuel()                    ? EVehicleStatus::VS_OutOfFuel
							: mInfo->GetSimulationMovement()->IsDeadlocked() ? EVehicleStatus::VS_Deadlocked
																			 : EVehicleStatus::VS_Operational);
}

void AQPWheeledVehicle::UpdateEngine()
{
	const bool isOn = IsPossessed() && HasFuel() && !IsSubmergedInWater();
	if (isOn != mIsEngineOn)
	{
		mIsEngineOn = isOn;
		OnRep_EngineAudioChanged();
	}
}

void AQPWheeledVehicle::OnRep_EngineAudioChanged()
{
	mIsEngineOn ? mVehicleMovement->PlayStartupEngineAudio() : mVehicleMovement->PlayShutDownEngineAudio(!HasFuel());
}

float AQPWheeledVehicle::GetForwardSpeed() const
{
	return IsSimulated() ? 0.f : mVehicleMovement->GetForwardSpeed();
}

FVector AQPWheeledVehicle::GetVelocityVector() const
{
	return mMesh->GetComponentVelocity();
}

FVector AQPWheeledVehicle::GetVehicleRealActorLocation() const
{
	return mInfo ? mInfo->GetRealActorLocation() : GetActorLocation();
}

FText AQPWheeledVehicle::GetDefaultMapName(TSubclassOf<AQPWheeledVehicle> inClass)
{
	const AQPWheeledVehicle* const defaults = inClass.GetDefaultObject();
	return defaults ? defaults->mMapText : FText::GetEmpty();
}

void AQPWheeledVehicle::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	mVehicleMovement->UpdateSignificance(true);
}

void AQPWheeledVehicle::LostSignificance_Implementation()
{
	Super::LostSignificance_Implementation();
	mVehicleMovement->UpdateSignificance(false);
}

void AQPWheeledVehicle::OnCustomizationDataApplied(const FFactoryCustomizationData& customizationData)
{
	Super::OnCustomizationDataApplied(customizationData);
	if (mInfo)
	{
		if (HasAuthority())
		{
			// Does not use the argument, because it may contain preview colors that the player has not applied yet.
			mInfo->SetCustomizationData(mCustomizationData);
		}
		mInfo->ApplyMeshPrimitiveData(customizationData);
	}
}

void AQPWheeledVehicle::SubmergedInWaterUpdated(bool isSubmerged)
{
	Super::SubmergedInWaterUpdated(isSubmerged);
	if (isSubmerged && !IsSimulated())
	{
		mVehicleMovement->ResetVehicle();
	}
}

void AQPWheeledVehicle::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("SelfDriving")) || !IsFollowingPath())
	{
		return;
	}
	const FString text = HasFuel() ? mInfo->GetSimulationMovement()->GetStateText() : FString(TEXT("Out of fuel"));
	canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("%s: %s"), *GetName(), *text));
	DrawDebugString(GetWorld(), GetVehicleRealActorLocation(), text, nullptr, FColor::White, 0.f);
}

// Entering and leaving

bool AQPWheeledVehicle::DriverEnter(AQPCharacterPlayer* driver)
{
	if (!Super::DriverEnter(driver))
	{
		return false;
	}
	mHasAutomatedFuelConsumption = false;
	mTargetWaitTime = 0.f;
	mLastHeardTime = GetWorld()->GetTimeSeconds();
	mPendingSelfDriverEntry = false;
	if (mInfo)
	{
		mInfo->SetIsFollowingPath(false);
		if (mInfo->IsAtStation())
		{
			mInfo->GetCurrentStation()->Undock();
		}
	}
	mVehicleMovement->mOnVehicleLanded.AddUniqueDynamic(this, &AQPWheeledVehicle::OnVehicleLanded);
	if (GetController())
	{
		Multicast_OnVehicleEntered(driver);
	}
	else
	{
		// Stops the vehicle until a player controls the driver, for example after loading a save.
		mVehicleMovement->SetHasDriver(false, false);
		mVehicleMovement->SetClientInputsOnDriverLeave();
		StopVehicle();
	}
	if (AQPPlayerController* const player = GetController<AQPPlayerController>(); player && mEnteredVehicleTag.IsValid())
	{
		USignalrySubsystem::Tell(GetGameInstance(), mEnteredVehicleTag, {player});
	}
	return true;
}

void AQPWheeledVehicle::Multicast_OnVehicleEntered_Implementation(AQPCharacterPlayer* driver)
{
	mVehicleMovement->SetHandbrakeInput(false);
	mVehicleMovement->SetHasDriver(true, IsLocallyControlled());
}

bool AQPWheeledVehicle::DriverLeave(bool keepDriving)
{
	mVehicleMovement->mOnVehicleLanded.RemoveAll(this);
	const bool hasLeft = Super::DriverLeave(keepDriving);
	StopVehicle();
	return hasLeft;
}

void AQPWheeledVehicle::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	if (IsPlayerControlled())
	{
		// Needed for a player who rejoins the game. This player is still in the seat, so DriverEnter is not called again.
		Multicast_OnVehicleEntered_Implementation(mDriver);
	}
}

void AQPWheeledVehicle::UnPossessed()
{
	Super::UnPossessed();
	// Releases all controls, because a driver who loses the connection cannot do so.
	mVehicleMovement->SetHasDriver(false, false);
	mVehicleMovement->SetClientInputsOnDriverLeave();
	StopVehicle();
	if (mVehicleHonkOn)
	{
		Server_SetHonkStatus_Implementation(false);
	}
	// The driver's menu for recording routes closes when the driver leaves.
	mIsMenuOpen = false;
}

void AQPWheeledVehicle::LeavesVehicle()
{
	Super::LeavesVehicle();
	mVehicleMovement->SetClientInputsOnDriverLeave();
	StopVehicle();
	mIsDriverLeaving = true;
}

void AQPWheeledVehicle::Server_DriverLeave_Implementation()
{
	if (DriverLeave(mIsAutopilotEnabled) && mIsAutopilotEnabled)
	{
		mInfo->SetTarget(nullptr);
		SelfDriverEnter(nullptr);
	}
}

void AQPWheeledVehicle::OnVehicleLanded()
{
	if (HasAuthority() && IsValid(mDriver.Get()))
	{
		mDriver->CheckFallDamage(float(mMesh->GetPhysicsLinearVelocity().Z));
	}
}

void AQPWheeledVehicle::UpdatePlayerStatus()
{
	Super::UpdatePlayerStatus();
	if (HasAuthority() && mInfo)
	{
		mInfo->SetIsPossessed(IsPossessed() && !IsSelfDriving());
	}
}
