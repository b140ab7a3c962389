#include "Decor/QPBuildableDecor.h"

#include "Engine/StaticMesh.h"
#include "Net/Replication.h"

void AQPBuildableDecor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableDecor, mDecorMesh, COND_InitialOnly);
}
