#pragma once

#include "Components/StaticMeshComponent.h"
#include "QPColoredInstanceMeshProxy.generated.h"

/** A mesh of a building that can be painted. */
UCLASS()
class VARNHOLT_API UQPColoredInstanceMeshProxy : public UStaticMeshComponent
{
	GENERATED_BODY()
public:
	/** Whether it draws itself instead of an instance. */
	UFUNCTION(BlueprintPure)
	bool ShouldBlockInstancing() const { return mBlockInstancing; }
	void SetBlockInstancing(bool block) { mBlockInstancing = block; }

private:
	UPROPERTY(EditDefaultsOnly)
	bool mBlockInstancing = false;
};
