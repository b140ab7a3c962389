#include "Online/QPBundleRepProxy.h"

#include "Components/SceneComponent.h"

AQPBundleRepProxy::AQPBundleRepProxy()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = true;
	bOnlyRelevantToOwner = true;
	NetDormancy = DORM_Awake;
}
