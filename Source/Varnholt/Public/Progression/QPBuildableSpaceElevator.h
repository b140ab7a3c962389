#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableSpaceElevator.generated.h"

/** Takes what players make to orbit. A world has one. */
UCLASS()
class VARNHOLT_API AQPBuildableSpaceElevator : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void Dismantle_Implementation() override;

private:
	void SetIsBuilt(bool isBuilt);
};
