#pragma once

#include "GameFramework/Actor.h"
#include "QPGasPillarDesctructionActor.generated.h"

class UGeometryCollectionComponent;

/** Fragments of a destroyed gas pillar. */
UCLASS()
class VARNHOLT_API AQPGasPillarDesctructionActor : public AActor
{
	GENERATED_BODY()
public:
	AQPGasPillarDesctructionActor();

	/** Sets strength and origin of the force that destroyed the pillar. */
	void SetDestructionInfo(float appliedDamageScale, const FVector& forceLocation);
	UFUNCTION(BlueprintImplementableEvent)
	void OnDestructionInfoSet();

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UGeometryCollectionComponent> mGeometryCollectionComponent;
	UPROPERTY(EditDefaultsOnly)
	float mDestructionImpulseScale = 2.f;
	UPROPERTY(BlueprintReadOnly)
	float mAppliedDamageScale = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector mForceLocation = FVector::ZeroVector;
};
