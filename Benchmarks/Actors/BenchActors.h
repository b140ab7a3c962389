#pragma once

#include "Components/SceneComponent.h"
#include "GameFramework/Actor.h"
#include "BenchActors.generated.h"

/** Typical building: a few components, no tick. */
UCLASS()
class ABuilding : public AActor
{
	GENERATED_BODY()

public:
	explicit ABuilding(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer)
	{
		RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
		CreateDefaultSubobject<USceneComponent>(TEXT("Input"))->SetupAttachment(RootComponent);
		CreateDefaultSubobject<USceneComponent>(TEXT("Output"))->SetupAttachment(RootComponent);
	}
};

UCLASS()
class ATicker : public AActor
{
	GENERATED_BODY()

public:
	explicit ATicker(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer)
	{
		PrimaryActorTick.bCanEverTick = true;
		RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	}

	void Tick(float deltaSeconds) override { Time += deltaSeconds; }

	float Time = 0.f;
};
