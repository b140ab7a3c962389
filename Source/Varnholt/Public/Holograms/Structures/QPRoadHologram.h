#pragma once

#include "Holograms/Logistics/QPSplineHologram.h"
#include "QPRoadHologram.generated.h"

class UQPRoadConnectionComponent;

/** Preview of a road. It leads from the first click to the second, and can continue other roads. Roads can be built through anything. */
UCLASS()
class VARNHOLT_API AQPRoadHologram : public AQPSplineHologram
{
	GENERATED_BODY()
public:
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void PostConstructMessageDeserialization() override;

protected:
	bool ScrollPart(int32 degrees) override { return mStep != 0; }
	bool AreMessageMembersSound() const override;
	void CheckValidPlacement() override;
	void CheckClearance(const FVector& locationOffset) override {}
	void CheckValidFloor() override {}
	void UpdateSplineComponent() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	/** Returns the nearest end of another road within the radius, or null. */
	UQPRoadConnectionComponent* FindOverlappingConnectionComponent(
		const FVector& location, float radius, const UQPRoadConnectionComponent* ignored) const;
	void PlaceStart(const FVector& location, const FVector& direction);
	void PlaceEnd(const FVector& location, const FVector& direction, const FVector& normal);

	/** Ends of other roads to which the start and the end are connected */
	UPROPERTY()
	TObjectPtr<UQPRoadConnectionComponent> mSnappedConnectionComponents[2];
	/** 0 while the player places the start, 1 while the player places the end */
	int32 mStep = 0;
};
