#pragma once

#include "Buildables/QPBuildable.h"
#include "BenchMachine.generated.h"

/** Building whose tick does `Work` divisions. */
UCLASS()
class ABenchMachine : public AQPBuildable
{
	GENERATED_BODY()
public:
	ABenchMachine() { mFactoryTickFunction.bCanEverTick = true; }
	void Factory_Tick(float dt) override;

	static int32 Work;
	double Ticks = 0.;
};
