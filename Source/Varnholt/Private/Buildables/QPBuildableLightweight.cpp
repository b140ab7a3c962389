#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "ProxmeshInstanceHandle.h"

bool AQPBuildable::ManagedByLightweightBuildableSubsystem() const
{
	return mManagedByLightweightBuildableSubsystem && AQPLightweightBuildableSubsystem::IsManagementAllowed();
}

bool AQPBuildable::ShouldConvertToLightweight() const
{
	return HasAuthority() && mInstanceDataCDO && !mBlueprintDesigner && ManagedByLightweightBuildableSubsystem();
}

void AQPBuildable::SetIsLightweightTemporary(const TArray<FInstanceHandle*>& handles, int32 runtimeDataIndex)
{
	mIsLightweightTemporary = true;
	mInstanceHandles = handles;
	mRuntimeDataIndex = runtimeDataIndex;
	SetReplicates(false);
	TearOff();
	for (FInstanceHandle* const handle : handles)
	{
		handle->SetOwner(this);
	}
}

bool AQPBuildable::HandleLightweightAddition()
{
	if (mIsLightweightTemporary)
	{
		if (mBlueprintProxy)
		{
			mBlueprintProxy->RegisterBuildable(this);
		}
		return true;
	}
	EnsureSwatch();
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	const int32 index = subsystem ? subsystem->AddFromBuildable(this, mBuildEffectInstignator, mBlueprintProxy) : INDEX_NONE;
	if (index == INDEX_NONE)
	{
		return false;
	}
	if (mBlueprintProxy)
	{
		mBlueprintProxy->RegisterLightweightInstance(GetClass(), index);
		// A building without mIndexInAll was never registered with the proxy.
		if (mIndexInAll != INDEX_NONE)
		{
			mBlueprintProxy->UnregisterBuildable(this);
		}
		mBlueprintProxy = nullptr;
	}
	// From now on, a lightweight instance represents the building. The code that spawned this actor finds the instance by its index.
	mRuntimeDataIndex = index;
	mIsLightweightTemporary = true;
	mIsStaleLightweightTemporary = true;
	Destroy();
	return true;
}
