#pragma once

#include "Components/SceneComponent.h"
#include "Environment/QPRadiationInterface.h"
#include "Environment/QPRadiationSettings.h"
#include "GameFramework/Actor.h"
#include "BenchedReceiver.generated.h"

UCLASS()
class ABenchedEmitter : public AActor
{
	GENERATED_BODY()
public:
	ABenchedEmitter() { RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root")); }
};

/** Stores the radiation that it receives. */
UCLASS()
class ABenchedReceiver : public ABenchedEmitter, public IQPRadiationInterface
{
	GENERATED_BODY()
public:
	bool CanReceiveRadiation_Implementation() const override { return true; }
	void ReceiveRadiation_Implementation(float amount, float, FVector, TSubclassOf<UDamageType>) override { Amount = amount; }

	float Amount = 0.f;
};
