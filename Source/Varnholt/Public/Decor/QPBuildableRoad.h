#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "QPBuildableRoad.generated.h"

class UQPRoadConnectionComponent;
class UQPSplineComponent;

/** A road for vehicles: a spline with a connection at each end, where the next road can continue. */
UCLASS()
class VARNHOLT_API AQPBuildableRoad : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableRoad();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Server only, before BeginPlay. Needs at least two points, in local space. */
	void SetSplineData(const TArray<FSplinePointData>& points) { mSplineData = points; }
	UQPSplineComponent* GetSplineComponent() const { return mSplineComponent; }

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPRoadConnectionComponent> mConnection0;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPRoadConnectionComponent> mConnection1;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UQPSplineComponent> mSplineComponent;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
};
