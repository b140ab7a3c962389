#include "Map/QPAttentionPingActor.h"

#include "Components/SceneComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"

AQPAttentionPingActor::AQPAttentionPingActor()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPAttentionPingActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPAttentionPingActor, mOwningPlayerState);
}
