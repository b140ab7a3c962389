#pragma once

#include "GameFramework/PhysicsVolume.h"
#include "Resources/QPExtractableResourceInterface.h"
#include "QPWaterVolume.generated.h"

/**
 * A lake or a piece of the sea: whoever is in it swims, and pumps draw from it without end. Listed in the world settings while it is
 * there.
 */
UCLASS()
class VARNHOLT_API AQPWaterVolume : public APhysicsVolume, public IQPExtractableResourceInterface
{
	GENERATED_BODY()
public:
	AQPWaterVolume();

	void OnConstruction(const FTransform& transform) override;
	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;
	/** Vehicles are large: they find out by themselves how deep they are in it. */
	bool IsOverlapInVolume(const USceneComponent& component) const override;

	// Any number of pumps may stand in it.

	void SetIsOccupied(bool occupied) override {}
	bool IsOccupied() const override { return false; }
	bool CanBecomeOccupied() const override { return false; }
	bool HasAnyResources() const override { return true; }
	TSubclassOf<UQPResourceDescriptor> GetResourceClass() const override { return mResourceClass; }
	int32 ExtractResource(int32 amount) override { return amount; }
	float GetExtractionSpeedMultiplier() const override;
	/** The nearest point of the water. */
	FVector GetPlacementLocation(const FVector& hitLocation) const override;
	bool CanPlaceResourceExtractor() const override { return mCanPlaceExtractor; }

private:
	UPROPERTY(EditAnywhere)
	bool mCanPlaceExtractor = true;
	UPROPERTY(VisibleAnywhere)
	TSubclassOf<UQPResourceDescriptor> mResourceClass;
};
