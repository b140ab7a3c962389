#include "Railways/QPAnimInstanceTrainDocking.h"

#include "Railways/QPBuildableTrainPlatformCargo.h"

void FAnimInstanceProxyTrainDocking::PreUpdate(UAnimInstance* instance, float deltaSeconds)
{
	FAnimInstanceProxy::PreUpdate(instance, deltaSeconds);
	const AQPBuildableTrainPlatformCargo* const platform = Cast<AQPBuildableTrainPlatformCargo>(instance->GetOwningActor());
	if (!IsValid(platform))
	{
		return;
	}
	HasPower = platform->HasPower();
	DockingStatus = platform->GetDockingStatus();
	IsFullLoad = platform->IsFullLoad();
	IsFullUnload = platform->IsFullUnload();
	TranslationOffset = FVector(-platform->GetDockedVehicleOffset(), 0, 0);
	ShouldEnterTransferState = HasPower && (DockingStatus == ETrainPlatformDockingStatus::ETPDS_Loading ||
											   DockingStatus == ETrainPlatformDockingStatus::ETPDS_Unloading);
	ShouldEnterOfflineState = !HasPower || DockingStatus == ETrainPlatformDockingStatus::ETPDS_None ||
							  DockingStatus == ETrainPlatformDockingStatus::ETPDS_Complete ||
							  DockingStatus == ETrainPlatformDockingStatus::ETPDS_IdleWaitForTime;
}
