#pragma once

#include "Components/SceneComponent.h"
#include "Saving/QPSaveInterface.h"
#include "QPConnectionComponent.generated.h"

/** A place where a building joins another: a conveyor, a pipe, a wire. The subclasses know what passes there. */
UCLASS()
class VARNHOLT_API UQPConnectionComponent : public USceneComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	bool ShouldSave_Implementation() const override { return true; }
	/** Never to be asked: a connection is saved with its building. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }
};
