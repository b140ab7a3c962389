#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "ProxmeshManager.h"

void AQPBuildable::RegisterWithBackgroundThread()
{
	if (!mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::RegisterActor(this);
		mIsRegisteredWithBackgroundThread = true;
	}
}

void AQPBuildable::UnregisterFromBackgroundThread()
{
	if (mIsRegisteredWithBackgroundThread)
	{
		FQPBackgroundThread::RemoveHandles(mPoolHandles, GetActorLocation());
		mPoolHandles.Empty();
		mIsRegisteredWithBackgroundThread = false;
	}
}

void AQPBuildable::CallSetupInstances(bool initialHidden)
{
	if (!Exchange(mInstancesSetUp, true))
	{
		SetupInstances(initialHidden);
	}
}

void AQPBuildable::SetupInstances_Native(bool initialHidden)
{
	if (DoesContainLightweightInstances_Native() && !mIsDismantled)
	{
		AProxmeshManager::SetInstancedStatic(this, GetActorTransform(), mInstanceDataCDO, mInstanceHandles, initialHidden);
	}
}

void AQPBuildable::RemoveInstances_Native()
{
	if (!mInstanceHandles.IsEmpty())
	{
		AProxmeshManager::RemoveInstances(this, mInstanceHandles, true);
		mInstanceHandles.Reset();
	}
}

void AQPBuildable::ToggleInstanceVisibility(bool visible)
{
	for (FInstanceHandle* const handle : mInstanceHandles)
	{
		visible ? handle->UnHideInstance(true) : handle->HideInstance(true);
	}
}

TArray<FInstanceData> AQPBuildable::GetActorLightweightInstanceData_Implementation()
{
	return mInstanceDataCDO ? mInstanceDataCDO->GetInstanceData() : TArray<FInstanceData>();
}

FBox AQPBuildable::GetCombinedClearanceBox() const
{
	FBox combined(ForceInit);
	for (const FQPClearanceData& clearance : mClearanceData)
	{
		if (clearance.ClearanceBox.IsValid)
		{
			combined += clearance.ClearanceBox.TransformBy(clearance.RelativeTransform);
		}
	}
	return combined;
}
