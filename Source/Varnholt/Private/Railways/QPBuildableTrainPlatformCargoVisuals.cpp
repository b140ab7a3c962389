// Visuals of the container that moves between a freight platform and its wagon. Clients follow the replicated docking status.

#include "Animation/AnimInstance.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Inventory/QPInventoryComponent.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

void AQPBuildableTrainPlatformCargo::SetPlatformCargoContainerVisible(bool isVisible)
{
	if (mCargoMeshComponent)
	{
		mCargoMeshComponent->SetVisibility(isVisible, true);
	}
}

void AQPBuildableTrainPlatformCargo::MatchVisualsOfCargoContainerToTrain()
{
	if (mCargoMeshComponent && IsValid(mDockedRailroadVehicle.Get()))
	{
		UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(
			this, mDockedRailroadVehicle->GetCustomizationData_Native(), 0, mCargoMeshComponent);
	}
}

void AQPBuildableTrainPlatformCargo::SwapCargoContainerVisibility()
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	if (mIsInLoadMode)
	{
		if (wagon && HasAuthority())
		{
			wagon->KillOverlappedCharacters();
		}
		if (wagon)
		{
			wagon->SetCargoMeshVisibility(true);
		}
		HidePlatformCargoContainer();
		return;
	}
	if (wagon)
	{
		wagon->SetCargoMeshVisibility(false);
	}
	MatchVisualsOfCargoContainerToTrain();
	ShowPlatformCargoContainer();
}

void AQPBuildableTrainPlatformCargo::EndContainerVisuals()
{
	if (GetWorldTimerManager().IsTimerActive(mSwapCargoVisibilityTimerHandle))
	{
		GetWorldTimerManager().ClearTimer(mSwapCargoVisibilityTimerHandle);
		SwapCargoContainerVisibility();
	}
	HidePlatformCargoContainer();
}

void AQPBuildableTrainPlatformCargo::ShowCargoOfWagon(AQPFreightWagon* wagon) const
{
	if (wagon)
	{
		wagon->SetCargoMeshVisibility(!wagon->GetFreightInventory()->IsEmpty());
	}
}

void AQPBuildableTrainPlatformCargo::ForceUpdateAnimInstance() const
{
	constexpr float OneFrame = 0.033f;
	ForEachComponent<USkeletalMeshComponent>(false,
		[](const USkeletalMeshComponent* mesh)
		{
			if (UAnimInstance* const animation = mesh->GetAnimInstance())
			{
				animation->UpdateAnimation(OneFrame);
			}
		});
}

void AQPBuildableTrainPlatformCargo::ShowContainerToLoad()
{
	// If mTimeToSwapLoadVisibility is shorter than a frame, the container may already be on the wagon.
	if (GetWorldTimerManager().IsTimerActive(mSwapCargoVisibilityTimerHandle) || mStoredSwapTimeRemaining >= 0)
	{
		ShowPlatformCargoContainer();
	}
}

void AQPBuildableTrainPlatformCargo::BeginLoadVisuals()
{
	if (mIsFullLoad)
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPBuildableTrainPlatformCargo::ShowContainerToLoad);
		CallAfter(mTimeToSwapLoadVisibility, mSwapCargoVisibilityTimerHandle,
			&AQPBuildableTrainPlatformCargo::SwapCargoContainerVisibility);
	}
	OnBeginLoadSequence();
}

void AQPBuildableTrainPlatformCargo::BeginUnloadVisuals()
{
	HidePlatformCargoContainer();
	CallAfter(mTimeToSwapUnloadVisibility, mSwapCargoVisibilityTimerHandle,
		&AQPBuildableTrainPlatformCargo::SwapCargoContainerVisibility);
	OnBeginUnloadSequence();
}

void AQPBuildableTrainPlatformCargo::OnRep_UpdateDockingStatus()
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	switch (mPlatformDockingStatus)
	{
	case ETrainPlatformDockingStatus::ETPDS_None:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : None."));
		if (!mRanCompleteBeforeNone)
		{
			EndContainerVisuals();
			ShowCargoOfWagon(mLastDockedFreight.Get());
			OnTransferComplete();
		}
		mRanCompleteBeforeNone = false;
		mLastDockedFreight.Reset();
		break;
	case ETrainPlatformDockingStatus::ETPDS_WaitingToStart:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : WaitingToStart."));
		break;
	case ETrainPlatformDockingStatus::ETPDS_Loading:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : Loading"));
		mLastDockedFreight = wagon;
		if (mCanLoadAny)
		{
			if (wagon && wagon->GetFreightCargoType() == EFreightCargoType::FCT_NONE)
			{
				wagon->SetTransitoryCargoType(mFreightCargoType);
			}
			BeginLoadVisuals();
		}
		break;
	case ETrainPlatformDockingStatus::ETPDS_Unloading:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : UnLoading"));
		mLastDockedFreight = wagon;
		if (mCanUnloadAny)
		{
			BeginUnloadVisuals();
		}
		break;
	case ETrainPlatformDockingStatus::ETPDS_WaitingForTransfer:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : WaitingForTransfer"));
		EndContainerVisuals();
		break;
	case ETrainPlatformDockingStatus::ETPDS_Complete:
		UE_LOG(LogRailroad, Log, TEXT("CLIENT - Update Docking Sequence : Complete"));
		mRanCompleteBeforeNone = true;
		EndContainerVisuals();
		// Never hides the container, because the new contents of the wagon may arrive later than this status.
		if (!mIsFullUnload && wagon && !wagon->GetFreightInventory()->IsEmpty())
		{
			wagon->SetCargoMeshVisibility(true);
		}
		OnTransferComplete();
		ForceUpdateAnimInstance();
		break;
	default:
		break;
	}
	if (!HasPower())
	{
		// Stops the cargo container on clients that joined after the power failure, because they received no event.
		PauseTravel();
	}
}
