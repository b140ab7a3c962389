#include "Buildables/QPBuildable.h"
#include "Buildables/QPFactoryLegsComponent.h"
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

bool AQPBuildable::DoesContainLightweightInstances_Native() const
{
	if (mCanContainLightweightInstances && mInstanceDataCDO)
	{
		return true;
	}
	const UQPFactoryLegsComponent* const legs = FindComponentByClass<UQPFactoryLegsComponent>();
	return legs && legs->HasValidLegs();
}

void AQPBuildable::SetupInstances_Native(bool initialHidden)
{
	if (mIsDismantled || !DoesContainLightweightInstances_Native())
	{
		return;
	}
	TArray<FInstanceData> instances;
	if (mInstanceDataCDO)
	{
		AProxmeshManager::SetInstancedStatic(this, GetActorTransform(), mInstanceDataCDO, mInstanceHandles, initialHidden);
	}
	else
	{
		instances = IProxmeshInterface::Execute_GetActorLightweightInstanceData(this);
	}
	if (const UQPFactoryLegsComponent* const legs = FindComponentByClass<UQPFactoryLegsComponent>())
	{
		legs->CreateLegInstances(instances);
	}
	SpawnInstances(instances, initialHidden);
}

void AQPBuildable::SpawnInstances(const TArray<FInstanceData>& instances, bool initialHidden)
{
	for (const FInstanceData& instance : instances)
	{
		FInstanceHandle* handle = nullptr;
		AProxmeshManager::SetInstanceFromDataStatic(this, GetActorTransform(), instance, handle, initialHidden);
		if (handle)
		{
			mInstanceHandles.Add(handle);
		}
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

void AQPBuildable::AddClearanceData(const FQPClearanceData& data)
{
	AddClearanceData(TArray<FQPClearanceData>({data}));
}

void AQPBuildable::AddClearanceData(const TArray<FQPClearanceData>& data)
{
	if (!Exchange(mHasOwnClearance, true))
	{
		mClearanceData = GetClassDefaults().mClearanceData;
	}
	mClearanceData.Append(data);
}

void AQPBuildable::ResetClearanceData()
{
	mHasOwnClearance = true;
	mClearanceData.Reset();
}

FBox AQPBuildable::GetCombinedClearanceBox() const
{
	FBox combined(ForceInit);
	for (const FQPClearanceData& clearance : GetClearance())
	{
		if (clearance.ClearanceBox.IsValid)
		{
			combined += clearance.ClearanceBox.TransformBy(clearance.RelativeTransform);
		}
	}
	return combined;
}
