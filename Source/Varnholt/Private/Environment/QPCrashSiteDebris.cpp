#include "Environment/QPCrashSiteDebris.h"

#include "Components/SceneComponent.h"

AQPCrashSiteDebris::AQPCrashSiteDebris()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Static);
	PrimaryActorTick.bCanEverTick = false;
	NetCullDistanceSquared = FMath::Square(45000.f);
}
