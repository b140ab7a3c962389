// Docking sequence of a freight platform with the wagon beside it. Game thread, server only.

#include "Inventory/QPInventoryComponent.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

using enum ETrainPlatformDockingStatus;

AQPFreightWagon* AQPBuildableTrainPlatformCargo::GetDockedWagon() const
{
	AQPFreightWagon* const wagon = Cast<AQPFreightWagon>(mDockedRailroadVehicle.Get());
	return IsValid(wagon) ? wagon : nullptr;
}

float AQPBuildableTrainPlatformCargo::GetDockedVehicleOffset() const
{
	const float offset = mStationDockingMaster ? mStationDockingMaster->GetDockedVehicleOffset() : 0;
	return mIsOrientationReversed ? -offset : offset;
}

bool AQPBuildableTrainPlatformCargo::ShouldLockIncomingOutgoing() const
{
	return mPlatformDockingStatus >= ETPDS_WaitingToStart && mPlatformDockingStatus <= ETPDS_WaitingForTransfer;
}

// Docking and undocking

void AQPBuildableTrainPlatformCargo::NotifyTrainDocked(AQPRailroadVehicle* vehicle, AQPBuildableRailroadStation* station)
{
	Super::NotifyTrainDocked(vehicle, station);
	Dock(vehicle);
}

bool AQPBuildableTrainPlatformCargo::Dock(AQPRailroadVehicle* vehicle)
{
	if (!HasAuthority())
	{
		return false;
	}
	if (!IsValid(vehicle))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Dock failed, no nullpeters allowed."), *GetName());
		return false;
	}
	mHasDockedActor = true;
	mIsLoadUnloading = true;
	mIsTransferConditionMet = false;
	mCurrentDockForDuration = 0;
	mDockedRailroadVehicle = vehicle;
	MatchVisualsOfCargoContainerToTrain();
	ScheduleTaskOnMainThread([this] { OnBeginLoadSequence(); });
	return true;
}

void AQPBuildableTrainPlatformCargo::Undock()
{
	if (HasAuthority())
	{
		ScheduleTaskOnMainThread([this] { OnTransferComplete(); });
		mHasDockedActor = false;
		mIsLoadUnloading = false;
		mDockedRailroadVehicle = nullptr;
	}
}

void AQPBuildableTrainPlatformCargo::CancelDockingSequence()
{
	UE_LOG(LogRailroad, Log, TEXT("Docking Platform Sequence Notify Canceled. Current State: %s"),
		*StaticEnum<ETrainPlatformDockingStatus>()->GetNameStringByValue(int64(mPlatformDockingStatus)));
	Super::CancelDockingSequence();
}

// Docking rules

void AQPBuildableTrainPlatformCargo::EvaluateRuleSet()
{
	if (!mStationDockingMaster)
	{
		return;
	}
	mDockingRuleSet = mStationDockingMaster->GetDockedTrainRuleSet();
	mCurrentDockForDuration = mStationDockingMaster->GetCurrentDockForDuration();
	const auto isAnything = [](const TSubclassOf<UQPItemDescriptor>& item) { return item != nullptr; };
	mIsBlockedByNoneFilter = !GetActiveFilter().IsEmpty() && !GetActiveFilter().ContainsByPredicate(isAnything);
}

bool AQPBuildableTrainPlatformCargo::CanServeVehicle() const
{
	const AQPFreightWagon* const wagon = GetDockedWagon();
	return wagon && wagon->CanDockWithPlatformOfType(mFreightCargoType) && !mIsBlockedByNoneFilter;
}

bool AQPBuildableTrainPlatformCargo::CanCompleteDocking() const
{
	if (!mDockedRailroadVehicle || mDockWasCancelled)
	{
		return true;
	}
	const bool isTimeOver = mCurrentDockForDuration >= mDockingRuleSet.DockForDuration;
	if (mDockingRuleSet.DockingDefinition != ETrainDockingDefinition::TDD_FullyLoadUnload)
	{
		return isTimeOver;
	}
	const bool isSatisfied = !CanServeVehicle() || (mIsInLoadMode ? mIsWagonFull : mIsWagonEmpty) ||
							 (!mHasAnyRelevantStacksToMove && mDockingRuleSet.IgnoreFullLoadUnloadIfTransferBlockedByFilters);
	return mDockingRuleSet.IsDurationAndRule ? isSatisfied && isTimeOver : isSatisfied || isTimeOver;
}

// Steps of the docking sequence

void AQPBuildableTrainPlatformCargo::UpdateDockingSequenceAfter(float seconds)
{
	CallAfter(seconds, mIdleUpdateTimerHandle, &AQPBuildableTrainPlatformCargo::UpdateDockingSequence);
}

void AQPBuildableTrainPlatformCargo::CallAfter(
	float seconds, FTimerHandle& timer, void (AQPBuildableTrainPlatformCargo::*function)())
{
	GetWorldTimerManager().SetTimer(timer, this, function, FMath::Max(seconds, 0.01f));
}

void AQPBuildableTrainPlatformCargo::UpdateDockingSequence()
{
	if (!HasAuthority())
	{
		return;
	}
	EvaluateRuleSet();
	// If the docking was canceled, ends it as soon as no container is moving between platform and wagon.
	const bool isTravelling = mPlatformDockingStatus == ETPDS_Loading || mPlatformDockingStatus == ETPDS_Unloading;
	if (mDockWasCancelled && !isTravelling && mPlatformDockingStatus != ETPDS_None)
	{
		SetDockingStatus(ETPDS_Complete);
	}
	switch (mPlatformDockingStatus)
	{
	case ETPDS_None:
		UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : None"));
		mSkipWaitForTransferCondition = false;
		mIsBlockedByNoneFilter = false;
		mDockedRailroadVehicle = nullptr;
		break;
	case ETPDS_WaitingToStart:
		UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : WaitingToStart"));
		BeginTransfer();
		break;
	case ETPDS_Loading:
	case ETPDS_Unloading:
		UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : Loading or Unloading"));
		mShouldExecuteLoadOrUnload = true;
		SetDockingStatus(ETPDS_WaitingForTransfer);
		UpdateDockingSequenceNextTick();
		break;
	case ETPDS_WaitingForTransfer:
		ExecuteTransfer();
		break;
	case ETPDS_Complete:
		UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : Complete"));
		HidePlatformCargoContainer();
		ShowCargoOfWagon(GetDockedWagon());
		ForceUpdateAnimInstance();
		CompleteTransfer();
		break;
	case ETPDS_WaitForTransferCondition:
		WaitForTransferCondition();
		break;
	case ETPDS_IdleWaitForTime:
		if (HasMissedGoods())
		{
			mSkipWaitForTransferCondition = false;
			SetDockingStatus(ETPDS_WaitingToStart);
			UpdateDockingSequenceNextTick();
			break;
		}
		CompleteTransfer();
		break;
	}
}

bool AQPBuildableTrainPlatformCargo::HasMissedGoods() const
{
	return CanServeVehicle() && mDockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload &&
		   mDockingRuleSet.IsDurationAndRule && mHasAnyRelevantStacksToMove && mIsTransferConditionMet &&
		   !(mIsInLoadMode ? mIsWagonFull : mIsWagonEmpty);
}

void AQPBuildableTrainPlatformCargo::BeginTransfer()
{
	const bool isFullRule = mDockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload;
	if (!CanServeVehicle())
	{
		SetDockingStatus(ETPDS_Complete);
		UpdateDockingSequenceNextTick();
	}
	else if (isFullRule && !mSkipWaitForTransferCondition && !mIsTransferConditionMet)
	{
		SetDockingStatus(ETPDS_WaitForTransferCondition);
		UpdateDockingSequenceAfter(mWaitForConditionUpdatePeriod);
	}
	else if (!(mIsInLoadMode ? UpdateLoadSettings() : UpdateUnloadSettings()))
	{
		SetDockingStatus(ETPDS_Complete);
		UpdateDockingSequenceNextTick();
	}
	else
	{
		SetDockingStatus(mIsInLoadMode ? ETPDS_Loading : ETPDS_Unloading);
		mIsInLoadMode ? BeginLoadVisuals() : BeginUnloadVisuals();
		CallAfter(mIsInLoadMode ? mTimeToCompleteLoad : mTimeToCompleteUnload, mDockingSequenceTimerHandle,
			&AQPBuildableTrainPlatformCargo::UpdateDockingSequence);
	}
}

void AQPBuildableTrainPlatformCargo::WaitForTransferCondition()
{
	const float remaining = mDockingRuleSet.DockForDuration - (mCurrentDockForDuration + mWaitForConditionUpdatePeriod);
	// True if the transfer has to start now to end within the docking time.
	const bool isTimeSoonOver = remaining <= (mIsInLoadMode ? mTimeToCompleteLoad : mTimeToCompleteUnload);
	UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : Wait For Transfer Condition :: TimeSoonExpired == %d"),
		isTimeSoonOver);
	// If no item passes the filter, the wagon never becomes full or empty. The docking rules may then let the train leave.
	const bool isExcused = !mHasAnyRelevantStacksToMove && mDockingRuleSet.IgnoreFullLoadUnloadIfTransferBlockedByFilters;
	if (!mIsTransferConditionMet && (!isTimeSoonOver || (mDockingRuleSet.IsDurationAndRule && !isExcused)))
	{
		UpdateDockingSequenceAfter(mWaitForConditionUpdatePeriod);
		return;
	}
	SetDockingStatus(ETPDS_WaitingToStart);
	mSkipWaitForTransferCondition = !mIsTransferConditionMet;
	UpdateDockingSequenceNextTick();
}

bool AQPBuildableTrainPlatformCargo::HasPowerForTransfer() const
{
	const UQPPowerConnectionComponent* const connection = FindComponentByClass<UQPPowerConnectionComponent>();
	return HasPower() || (connection && connection->HasPower());
}

void AQPBuildableTrainPlatformCargo::ExecuteTransfer()
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	if (mShouldExecuteLoadOrUnload && HasPowerForTransfer())
	{
		UE_LOG(LogRailroad, Log, TEXT("SERVER - Update Docking Sequence : WaitingForTransfer"));
		UQPInventoryComponent* const freight = wagon ? wagon->GetFreightInventory() : nullptr;
		mIsInLoadMode ? TransferInventory(mInventory, freight) : TransferInventory(freight, mInventory);
		mShouldExecuteLoadOrUnload = false;
		if (wagon && !mIsFullUnload)
		{
			wagon->KillOverlappedCharacters();
		}
		EndContainerVisuals();
		SetDockingStatus(ETPDS_Complete);
	}
	UpdateDockingSequenceNextTick();
}

void AQPBuildableTrainPlatformCargo::CompleteTransfer()
{
	constexpr float LookAgainAfter = 0.25f;
	if (!CanCompleteDocking())
	{
		SetDockingStatus(ETPDS_IdleWaitForTime);
		UpdateDockingSequenceAfter(LookAgainAfter);
		return;
	}
	UE_LOG(LogRailroad, Log, TEXT("%s"),
		mPlatformDockingStatus == ETPDS_Complete ? TEXT("Could Complete. Finishing Sequence. ")
												 : TEXT("Could Complete. Idle Complete. Finishing Sequence. "));
	mSkipWaitForTransferCondition = false;
	mShouldExecuteLoadOrUnload = false;
	SetDockingStatus(ETPDS_None);
	FinishDockingSequence();
}

// Power failures. The container stops until power returns.

bool AQPBuildableTrainPlatformCargo::IsContainerTravelling() const
{
	return mPlatformDockingStatus == ETPDS_Loading || mPlatformDockingStatus == ETPDS_Unloading;
}

void AQPBuildableTrainPlatformCargo::PauseTravel()
{
	if (IsContainerTravelling())
	{
		FTimerManager& timers = GetWorldTimerManager();
		mStoredDockingTimeRemaining = timers.GetTimerRemaining(mDockingSequenceTimerHandle);
		mStoredSwapTimeRemaining = timers.GetTimerRemaining(mSwapCargoVisibilityTimerHandle);
		timers.ClearTimer(mDockingSequenceTimerHandle);
		timers.ClearTimer(mSwapCargoVisibilityTimerHandle);
	}
}

void AQPBuildableTrainPlatformCargo::OnCargoPowerStateChanged(bool hasPower)
{
	if (!hasPower)
	{
		UE_LOG(LogRailroad, Log, TEXT("Power outage! Storing station progress."));
		PauseTravel();
		return;
	}
	const bool isTravelling = IsContainerTravelling();
	UE_LOG(LogRailroad, Log, TEXT("Power returned! Restoring Station progress."));
	if (isTravelling && mStoredDockingTimeRemaining >= 0)
	{
		CallAfter(
			mStoredDockingTimeRemaining, mDockingSequenceTimerHandle, &AQPBuildableTrainPlatformCargo::UpdateDockingSequence);
	}
	if (isTravelling && mStoredSwapTimeRemaining >= 0)
	{
		CallAfter(mStoredSwapTimeRemaining, mSwapCargoVisibilityTimerHandle,
			&AQPBuildableTrainPlatformCargo::SwapCargoContainerVisibility);
	}
	mStoredDockingTimeRemaining = mStoredSwapTimeRemaining = -1;
}
