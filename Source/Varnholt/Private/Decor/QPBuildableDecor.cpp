#include "Decor/QPBuildableDecor.h"

#include "Holograms/QPDecorHologram.h"
#include "Net/Replication.h"

AQPBuildableDecor::AQPBuildableDecor()
{
	mHologramClass = AQPDecorHologram::StaticClass();
}

void AQPBuildableDecor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableDecor, mDecorMesh, COND_InitialOnly);
}
