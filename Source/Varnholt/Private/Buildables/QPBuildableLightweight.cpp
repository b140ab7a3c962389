#include "Buildables/QPBuildable.h"

bool AQPBuildable::ManagedByLightweightBuildableSubsystem() const
{
	return false;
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
}

void AQPBuildable::HandleLightweightAddition() {}
