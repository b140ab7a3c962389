#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "QPBuildableRoad.generated.h"

class UQPRoadConnectionComponent;
class UQPSplineComponent;

/** For vehicles: a curve with a joint at each end, where the next road goes on. */
UCLASS()
class VARNHOLT_API AQPBuildableRoad : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableRoad();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** At least two, as the road sees them. Server, before it begins to play. */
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
