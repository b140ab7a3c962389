#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableFactoryBuilding.generated.h"

class UQPColoredInstanceMeshProxy;

/**
 * What the factory's halls are made of.
 *
 * Each kind comes twice: with a mesh component of its own, and as a "Lightweight" one without, for content whose pieces are drawn as
 * instances and end as records.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableFactoryBuilding : public AQPBuildable
{
	GENERATED_BODY()
public:
	/** Buildings without a mesh component leave it out. */
	static const FName MeshComponentFName;

	AQPBuildableFactoryBuilding(const FObjectInitializer& initializer = FObjectInitializer::Get());

protected:
	/** Null for those that are drawn as instances. */
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshComponentProxy;
};

UCLASS(Abstract)
class VARNHOLT_API AQPBuildableFactoryBuildingLightweight : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableFactoryBuildingLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
