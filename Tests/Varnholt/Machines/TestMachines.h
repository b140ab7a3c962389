#pragma once

#include "Machines/QPBuildableFrackingActivator.h"
#include "Machines/QPBuildableFrackingExtractor.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableGeneratorGeoThermal.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPBuildableResourceExtractor.h"
#include "TestMachines.generated.h"

class UQPPipeConnectionComponent;
class UQPPowerConnectionComponent;

/** Returns the number of these items in all inventories and on all belts of the world. */
int32 CountEverywhere(UWorld* world, const TArray<TSubclassOf<UQPItemDescriptor>>& items);

/** Has one belt input, one belt output and a power connection. */
UCLASS()
class ATestSmelter : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	ATestSmelter(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Input;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Output;
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Mines two ores per second, beginning three seconds after construction. */
UCLASS()
class ATestDrill : public AQPBuildableResourceExtractor
{
	GENERATED_BODY()
public:
	ATestDrill(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Burns logs and provides a power of up to 30. */
UCLASS()
class ATestBurner : public AQPBuildableGeneratorFuel
{
	GENERATED_BODY()
public:
	ATestBurner(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void SetFuel(const TCHAR* path) { mDefaultFuelClasses = {TSoftClassPtr<UQPItemDescriptor>(FSoftObjectPath(path))}; }

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Activates a well after three seconds of work. */
UCLASS()
class ATestWellHead : public AQPBuildableFrackingActivator
{
	GENERATED_BODY()
public:
	ATestWellHead(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Gives 20 liters per second into a pipe. */
UCLASS()
class ATestWellTap : public AQPBuildableFrackingExtractor
{
	GENERATED_BODY()
public:
	ATestWellTap(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> Output;
};

UCLASS()
class ATestVentGenerator : public AQPBuildableGeneratorGeoThermal
{
	GENERATED_BODY()
public:
	ATestVentGenerator(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};
