#include "Environment/QPRadioactiveActor.h"

#include "Components/SceneComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"

AQPRadioactiveActor::AQPRadioactiveActor()
{
	PrimaryActorTick.bCanEverTick = false;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
}

void AQPRadioactiveActor::BeginPlay()
{
	Super::BeginPlay();
	if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
	{
		radioactivity->SetEmitter(this, RootComponent, FVector::ZeroVector, mRadioactiveDecay, INDEX_NONE);
	}
}
