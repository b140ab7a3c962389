#pragma once

#include "Machines/QPBuildableGeneratorFuel.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionFactory.h"
#include "Power/QPPowerConnectionComponent.h"
#include "TestPipes.generated.h"

/** A straight pipe. */
UCLASS()
class ATestPipe : public AQPBuildablePipeline
{
	GENERATED_BODY()
public:
	void SetEnds(const FVector& begin, const FVector& end);
};

UCLASS()
class ATestPump : public AQPBuildablePipelinePump
{
	GENERATED_BODY()
public:
	ATestPump(const FObjectInitializer& initializer = FObjectInitializer::Get());

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> Input;
	UPROPERTY()
	TObjectPtr<UQPPipeConnectionComponent> Output;
};

/** Presses fuel into its pipe, as fast as the pipe accepts it. */
UCLASS()
class ATestFuelWell : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	ATestFuelWell(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void Factory_PushPipeOutput_Implementation(float dt) override;

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionFactory> Output;
	TSubclassOf<UQPItemDescriptor> Fuel;
	/** Amount in liters. */
	int64 Given = 0;
};

/** Burns as much fuel as possible. */
UCLASS()
class ATestFuelBurner : public AQPBuildableGeneratorFuel
{
	GENERATED_BODY()
public:
	ATestFuelBurner(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void LoadFuel() override;

	UPROPERTY()
	TObjectPtr<UQPPipeConnectionFactory> Input;
	UPROPERTY()
	TObjectPtr<UQPPowerConnectionComponent> Power;
	/** Amount in liters. */
	int64 Burnt = 0;
};
