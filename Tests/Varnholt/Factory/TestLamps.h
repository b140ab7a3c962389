#pragma once

#include "Decor/QPBuildableFoundation.h"
#include "FactoryTick/QPPoolableProxyComponentBase.h"
#include "FactoryTick/QPPoolDataReaderInterface.h"
#include "TestLamps.generated.h"

// One proxy class for each type of component in a pool

UCLASS()
class UTestLightProxy : public UQPPoolableProxyComponentBase
{
	GENERATED_BODY()
};

UCLASS()
class UTestMeshProxy : public UQPPoolableProxyComponentBase
{
	GENERATED_BODY()
};

UCLASS()
class UTestInstanceProxy : public UQPPoolableProxyComponentBase
{
	GENERATED_BODY()
};

/** Uses the pool's component for its decoration template, and provides the settings of that component. */
UCLASS()
class ATestLamp : public AQPBuildable, public IQPPoolDataReaderInterface
{
	GENERATED_BODY()
public:
	void SetDecoration(UClass* decoration) { mDecoratorClass = decoration; }
	bool GetPoolHandleInitialState() const override { return IsOn; }
	FLinearColor GetLightColor_Implementation() const override { return FLinearColor::Green; }
	float GetLightIntensity_Implementation() const override { return Intensity; }
	FPoolLightSettings GetLightSettings_Implementation() const override;

	bool IsOn = true;
	float Intensity = 1.f;
};

/** A floor with collision. */
UCLASS()
class ATestFloor : public AQPBuildableFoundation
{
	GENERATED_BODY()
public:
	ATestFloor();
};
