#include "Railways/QPLocomotive.h"

#include "Components/SkeletalMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "Components/StaticMeshComponent.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Net/Replication.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadFunctionLibrary.h"
#include "Railways/QPTrain.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

FLocomotivePossessed AQPLocomotive::OnPossessedBy;
FLocomotivePossessed AQPLocomotive::OnUnPossessed;

AQPLocomotive::AQPLocomotive()
{
	mVehicleMovement = CreateDefaultSubobject<UQPLocomotiveMovementComponent>(TEXT("MovementComp"));
	mVehicleMovement->SetNetAddressable();
	mVehicleMovement->SetUpdatedComponent(mMesh);
	mPowerInfo = CreateDefaultSubobject<UQPPowerInfoComponent>(TEXT("PowerInfo"));
	mSlidingShoe = CreateDefaultSubobject<UQPPowerConnectionComponent>(TEXT("SlidingShoe"));
	mSlidingShoe->SetupAttachment(mMesh);
	mSlidingShoe->SetMobility(EComponentMobility::Movable);
	mSlidingShoe->SetIsHidden(true);
}

void AQPLocomotive::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPLocomotive, mHasPower);
	DOREPLIFETIME(AQPLocomotive, mHeadlightMode);
}

void AQPLocomotive::BeginPlay()
{
	mPowerInfo->SetReplicationRelevancyOwner(this);
	if (HasAuthority())
	{
		mPowerInfo->SetMaximumTargetConsumption(mPowerConsumption.Max);
		mSlidingShoe->SetPowerInfo(mPowerInfo);
	}
	Super::BeginPlay();
	if (HasAuthority())
	{
		mHasPower = mSlidingShoe->HasPower();
		UpdateHeadlightsMode();
	}
}

void AQPLocomotive::Tick(float dt)
{
	Super::Tick(dt);
	if (!GetIsSignificant())
	{
		return;
	}
	UpdateVFX();
	const bool isHonking = mVehicleMovement->GetHornInput();
	if (Exchange(mIsHonking, isHonking) != isHonking)
	{
		isHonking ? OnHonkBegin() : OnHonkEnd();
	}
}

void AQPLocomotive::NetMulticast_HonkShort_Implementation()
{
	HonkShort();
}

void AQPLocomotive::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	Super::DisplayDebug(canvas, info, yl, yPos);
	if (!info.IsDisplayOn(TEXT("Trains")))
	{
		return;
	}
	const EMultipleUnitControl role = GetMultipleUnitRole();
	FString text = FString::Printf(TEXT("%s\n"), *GetName());
	if (role != EMultipleUnitControl::MUC_Disabled)
	{
		text += FString::Printf(TEXT("  MU: %s\n"), role == EMultipleUnitControl::MUC_Master ? TEXT("master") : TEXT("slave"));
	}
	canvas->DisplayDebugManager.DrawString(text);
	if (mTrain && mTrain->GetAtcData().HasPath())
	{
		UQPRailroadFunctionLibrary::DrawDebugRailroadPath(
			mTrain->GetAtcData().Path, mTrain->GetAtcData().CurrentPathSegment, false);
	}
}

UQPRailroadVehicleMovementComponent* AQPLocomotive::GetRailroadVehicleMovementComponent() const
{
	return mVehicleMovement;
}

void AQPLocomotive::UpdatePower()
{
	if (HasAuthority())
	{
		// Does not use mPowerInfo, because it reports no power while the locomotive consumes none.
		if (mSlidingShoe->HasPower() != mHasPower)
		{
			mHasPower = mSlidingShoe->HasPower();
			UpdateHeadlightsMode();
		}
		SetPowerConsumption(mHasPower ? mVehicleMovement->GetTractiveEffortPct() : 0.f);
		SetPowerRegeneration(mHasPower ? mVehicleMovement->GetRegenerativePowerFactor() : 0.f);
	}
	mVehicleMovement->SetTractivePowerFactor(mHasPower ? 1.f : 0.f);
}

void AQPLocomotive::SetPowerConsumption(float fraction)
{
	mPowerInfo->SetTargetConsumption(mPowerConsumption.Interpolate(fraction));
}

void AQPLocomotive::SetPowerRegeneration(float fraction)
{
	mPowerInfo->SetBaseProduction(fraction * mPowerConsumption.Max);
}

// Headlights

void AQPLocomotive::UpdateHeadlightsMode()
{
	if (!HasAuthority())
	{
		return;
	}
	const AQPLocomotive* const master = mTrain ? mTrain->GetMultipleUnitMaster() : nullptr;
	mHeadlightMode = ELocomotiveHeadlightsMode::LHM_Off;
	if (mHasPower && master == this)
	{
		mHeadlightMode = ELocomotiveHeadlightsMode::LHM_On;
	}
	else if (mHasPower && master && !IsCoupledAt(ERailroadVehicleCoupler::RVC_FRONT))
	{
		mHeadlightMode = master->IsOrientationReversed() == IsOrientationReversed() ? ELocomotiveHeadlightsMode::LHM_On
																					: ELocomotiveHeadlightsMode::LHM_Taillights;
	}
	OnRep_HeadlightMode();
}

void AQPLocomotive::OnRep_HeadlightMode()
{
	const FHeadlightParams& parameters =
		mHeadlightModes[FMath::Clamp(int32(mHeadlightMode), 0, int32(UE_ARRAY_COUNT(mHeadlightModes)) - 1)];
	if (USpotLightComponent* const light = FindComponentByClass<USpotLightComponent>())
	{
		light->SetIntensity(parameters.Intensity);
		light->SetLightColor(parameters.Color, true);
	}
	ForEachComponent<UStaticMeshComponent>(false,
		[&](UStaticMeshComponent* part)
		{
			if (part->GetFName() == TEXT("SpotlightBeam"))
			{
				part->SetHiddenInGame(!parameters.ShowBeam);
				part->SetCustomPrimitiveDataVector3(0, FVector(parameters.Color.R, parameters.Color.G, parameters.Color.B));
			}
		});
}

void AQPLocomotive::ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData)
{
	Super::ApplyCustomizationData_Native(customizationData);
	// Restores the color of the headlight beam, because painting overwrites the same custom data.
	OnRep_HeadlightMode();
}

void AQPLocomotive::GainedSignificance_Implementation()
{
	Super::GainedSignificance_Implementation();
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPLocomotive::OnRep_HeadlightMode);
}

// Master and slaves

EMultipleUnitControl AQPLocomotive::GetMultipleUnitRole() const
{
	const AQPLocomotive* const master = mTrain ? mTrain->GetMultipleUnitMaster() : nullptr;
	return !master          ? EMultipleUnitControl::MUC_Disabled
		   : master == this ? EMultipleUnitControl::MUC_Master
							: EMultipleUnitControl::MUC_Slave;
}

bool AQPLocomotive::CanSetTrainMultipleUnitMaster() const
{
	return HasAuthority() && mTrain && mTrain->CanSetMultipleUnitMaster(this);
}

bool AQPLocomotive::SetMultipleUnitControlMaster(bool force)
{
	if (!HasAuthority() || !mTrain)
	{
		return false;
	}
	const bool isSet = mTrain->SetMultipleUnitMaster(this, force);
	UE_LOG(LogRailroad, Log, TEXT("%s::SetMultipleUnitControlMaster, %s%sset to master."), *GetName(),
		isSet ? TEXT("was ") : TEXT("was NOT "), force ? TEXT("forcefully ") : TEXT(""));
	return isSet;
}

void AQPLocomotive::ClearMultipleUnitControlMaster()
{
	if (!HasAuthority())
	{
		return;
	}
	const EMultipleUnitControl role = GetMultipleUnitRole();
	if (role == EMultipleUnitControl::MUC_Master)
	{
		UE_LOG(LogRailroad, Log, TEXT("%s::ClearMultipleUnitControlMaster, success."), *GetName());
		mTrain->SetMultipleUnitMaster(nullptr, true);
	}
	else
	{
		UE_LOG(LogRailroad, Log, TEXT("%s::ClearMultipleUnitControlMaster failed, current is not 'Master', current is '%s'."),
			*GetName(), *StaticEnum<EMultipleUnitControl>()->GetDisplayNameTextByValue(int64(role)).ToString());
	}
}

// Driver

bool AQPLocomotive::DriverEnter(AQPCharacterPlayer* driver)
{
	if (!Super::DriverEnter(driver))
	{
		return false;
	}
	if (mTrain && !mTrain->IsSelfDrivingEnabled())
	{
		GiveHumanDriverControl();
	}
	return true;
}

bool AQPLocomotive::DriverLeave(bool keepDriving)
{
	if (!Super::DriverLeave(keepDriving))
	{
		return false;
	}
	if (mTrain && !mTrain->IsSelfDrivingEnabled())
	{
		mVehicleMovement->SetThrottleInput(0);
		mVehicleMovement->SetSteeringInput(0);
		mVehicleMovement->SetAirBrakeInput(1);
	}
	return true;
}

bool AQPLocomotive::CanLeaveVehicle(AQPCharacterPlayer* character) const
{
	const UQPGameUI* const gameUI = GetGameUI();
	UClass* const menu = mLocomotiveMenuWidgetClass.Get();
	return Super::CanLeaveVehicle(character) && !(gameUI && menu && gameUI->ContainsInteractWidgetOfClass(menu));
}

void AQPLocomotive::PossessedBy(AController* newController)
{
	Super::PossessedBy(newController);
	if (HasAuthority())
	{
		if (mTrain)
		{
			mTrain->ChooseMaster(this);
		}
		OnPossessedBy.Broadcast(this, newController);
	}
}

void AQPLocomotive::UnPossessed()
{
	AController* const formerController = GetController();
	Super::UnPossessed();
	if (HasAuthority())
	{
		mVehicleMovement->ReleaseHorn();
		if (mTrain)
		{
			// Called here instead of in DriverLeave, because the driver may leave the game without leaving the seat.
			mTrain->ChooseMaster();
		}
		OnUnPossessed.Broadcast(this, formerController);
	}
}

void AQPLocomotive::UpdatePlayerStatus()
{
	Super::UpdatePlayerStatus();
	if (mTrain)
	{
		mTrain->UpdateRepresentation_Local();
	}
}

void AQPLocomotive::OnDerail(const FVector& velocity)
{
	Super::OnDerail(velocity);
	// Releases the throttle. Otherwise, if the driver releases the key while the train is derailed, it would later start by itself.
	GiveHumanDriverControl();
}

void AQPLocomotive::GiveHumanDriverControl()
{
	mVehicleMovement->TakeOver();
	mAwaitsDriver = true;
}

bool AQPLocomotive::IsInputEnabled() const
{
	// Checks mIsDerailed, too, because a client may receive the states of locomotive and train at different times.
	return !mIsDerailed && (!mTrain || !mTrain->IsInputDisabled());
}

// Input of the driver

void AQPLocomotive::AddInputBindings(UInputComponent* inputComponent)
{
	Super::AddInputBindings(inputComponent);
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(inputComponent);
	if (!input)
	{
		return;
	}
	if (!mTrain || !mTrain->IsSelfDrivingEnabled())
	{
		// The driver's computer controls the locomotive, and the server follows.
		GiveHumanDriverControl();
	}
	const auto& tags = FQPGameplayTags::Input;
	input->BindActionByTag(
		tags.Vehicle_Train_ThrottleAxis, ETriggerEvent::Started, this, &AQPLocomotive::Input_ThrottleAxis_Started);
	for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
	{
		input->BindActionByTag(tags.Vehicle_Train_ThrottleAxis, event, this, &AQPLocomotive::Input_ThrottleAxis);
		input->BindActionByTag(tags.Vehicle_Train_SteerAxis, event, this, &AQPLocomotive::Input_SteerAxis);
		input->BindActionByTag(tags.Vehicle_Handbrake, event, this, &AQPLocomotive::Input_Handbrake);
		input->BindActionByTag(tags.Vehicle_Honk, event, this, &AQPLocomotive::Input_Honk);
	}
	input->BindActionByTag(
		tags.Vehicle_Train_OpenLocomotiveMenu, ETriggerEvent::Triggered, this, &AQPLocomotive::Input_OpenLocomotiveMenu);
}

static int32 GetSign(const FInputActionValue& actionValue)
{
	return int32(FMath::Sign(actionValue.Get<float>()));
}

void AQPLocomotive::Input_ThrottleAxis_Started(const FInputActionValue& actionValue)
{
	if (IsInputEnabled() && !mVehicleMovement->IsMoving())
	{
		mVehicleMovement->SetAirBrakeInput(0);
		mVehicleMovement->SetReverserInput(GetSign(actionValue));
		mAwaitsDriver = false;
	}
}

void AQPLocomotive::Input_ThrottleAxis(const FInputActionValue& actionValue)
{
	if (mAwaitsDriver && GetSign(actionValue) > 0)
	{
		// Calls Input_ThrottleAxis_Started until the train stands still. Not for the reverse key, because drivers hold it to brake.
		Input_ThrottleAxis_Started(actionValue);
	}
	if (IsInputEnabled())
	{
		// If the key is opposite to the direction of travel, the throttle is negative, and the train brakes.
		mVehicleMovement->SetThrottleInput(float(mVehicleMovement->GetReverser()) * actionValue.Get<float>());
	}
}

void AQPLocomotive::Input_SteerAxis(const FInputActionValue& actionValue)
{
	constexpr double SecondsToRepeat = 0.5;
	const int32 steering = GetSign(actionValue);
	const double time = GetWorld()->GetTimeSeconds();
	// Called each frame while the key is held. Steers less often, so that a short press moves a switch by only one position.
	if (IsInputEnabled() && (Exchange(mHeldSteering, steering) != steering || time >= mNextSteeringTime))
	{
		mNextSteeringTime = time + SecondsToRepeat;
		mVehicleMovement->SetSteeringInput(steering);
	}
}

void AQPLocomotive::Input_Handbrake(const FInputActionValue& actionValue)
{
	if (IsInputEnabled())
	{
		mVehicleMovement->SetAirBrakeInput(actionValue.IsNonZero() ? 1.f : 0.f);
	}
}

void AQPLocomotive::Input_Honk(const FInputActionValue& actionValue)
{
	mVehicleMovement->SetHornInput(actionValue.IsNonZero());
}

void AQPLocomotive::Input_OpenLocomotiveMenu(const FInputActionValue& actionValue)
{
	const AQPPlayerController* const controller = GetController<AQPPlayerController>();
	if (actionValue.IsNonZero() && controller && !controller->GetIsPhotoMode())
	{
		OpenLocomotiveMenu();
	}
}

void AQPLocomotive::OpenLocomotiveMenu()
{
	UQPGameUI* const gameUI = GetGameUI();
	UClass* const menu = gameUI ? mLocomotiveMenuWidgetClass.LoadSynchronous() : nullptr;
	if (menu)
	{
		gameUI->OnToggleInteractWidget(menu, this);
	}
}
