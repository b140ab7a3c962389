#pragma once

#include "Power/QPBuildablePowerPole.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "TestPlants.generated.h"

/** Consumes or produces as much power as the test sets. */
UCLASS()
class ATestPlant : public AQPBuildable
{
	GENERATED_BODY()
public:
	ATestPlant();
	void BeginPlay() override;

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Connection;
	UPROPERTY()
	TObjectPtr<UQPPowerInfoComponent> Power;
};

UCLASS()
class ATestPole : public AQPBuildablePowerPole
{
	GENERATED_BODY()
public:
	ATestPole();

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Connection;
};

UCLASS()
class ATestPowerSwitch : public AQPBuildablePriorityPowerSwitch
{
	GENERATED_BODY()
public:
	ATestPowerSwitch();

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Sides[2];
};

/** Runs a function in each frame, before the factory tick or during it. */
UCLASS()
class ATestHand : public AActor
{
	GENERATED_BODY()
public:
	ATestHand() { PrimaryActorTick.bCanEverTick = PrimaryActorTick.bStartWithTickEnabled = true; }
	void Tick(float) override { Do(); }

	TFunction<void()> Do = [] {};
};

UCLASS()
class ATestHandAtWork : public ATestHand
{
	GENERATED_BODY()
public:
	ATestHandAtWork() { PrimaryActorTick.TickGroup = TG_DuringPhysics; }
};
