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

/** Of these items, in all inventories of the world and on all belts. */
int32 CountEverywhere(UWorld* world, const TArray<TSubclassOf<UQPItemDescriptor>>& items);

/** One belt in, one belt out, and a power line. */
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

/** Digs two ores a second, three seconds after it was built. */
UCLASS()
class ATestDrill : public AQPBuildableResourceExtractor
{
	GENERATED_BODY()
public:
	ATestDrill(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Burns logs for at most 30. */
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

/** Opens a well after three seconds of work. */
UCLASS()
class ATestWellHead : public AQPBuildableFrackingActivator
{
	GENERATED_BODY()
public:
	ATestWellHead(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
};

/** Gives 20 litres a second into a pipe. */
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
