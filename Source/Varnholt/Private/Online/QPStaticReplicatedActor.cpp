#include "Online/QPStaticReplicatedActor.h"

AQPStaticReplicatedActor::AQPStaticReplicatedActor()
{
	bReplicates = true;
	NetDormancy = DORM_DormantAll;
	SetReplicateMovement(false);
	PrimaryActorTick.bCanEverTick = false;
	PrimaryActorTick.bStartWithTickEnabled = false;
}
