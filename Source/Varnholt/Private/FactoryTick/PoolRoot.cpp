#include "FactoryTick/PoolRoot.h"

#include "Buildables/QPBuildable.h"
#include "FactoryTick/PoolInstance.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "VarnholtLog.h"

void APoolRoot::SetFlag(AQPBuildable* Buildable, int32 flag)
{
	check(Buildable);
	FQPBackgroundThread::UpdateItemFlags(Buildable->GetPoolHandles(), EPoolInstanceFlags(uint8(flag)));
}

void APoolRoot::UpdateBuildingState(AQPBuildable* buildable, int32 flag)
{
	if (!IsValid(buildable))
	{
		UE_LOG(LogPoolSystem, VeryVerbose, TEXT("UpdateBuildingState: Building pointer is nullpeter"));
		return;
	}
	SetFlag(buildable, flag);
}

void APoolRoot::EndPlay(const EEndPlayReason::Type reason)
{
	FQPBackgroundThread::Shutdown(GetWorld());
	Super::EndPlay(reason);
}
