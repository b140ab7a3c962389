#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/SceneComponent.h"
#include "QPConnectionComponent.generated.h"

/** Location where a building connects to a conveyor, pipe or wire. There is a subclass for each kind of connection. */
UCLASS()
class VARNHOLT_API UQPConnectionComponent : public USceneComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	bool ShouldSave_Implementation() const override { return true; }
	/** Never called. See IQPSaveInterface::GatherDependencies. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }
};
