#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableFactoryBuilding.generated.h"

class UQPColoredInstanceMeshProxy;

/**
 * Base class of walls, floors and other structural parts.
 *
 * Each part has two native classes: one with a mesh component, and a "Lightweight" one without. Parts that are drawn as instances derive
 * from the lightweight class. Such a part usually has no actor: the game only stores its data.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableFactoryBuilding : public AQPBuildable
{
	GENERATED_BODY()
public:
	/** Name of the mesh component. Subclasses for lightweight buildings do not create this component. */
	static const FName MeshComponentFName;

	AQPBuildableFactoryBuilding(const FObjectInitializer& initializer = FObjectInitializer::Get());

protected:
	/** Null for lightweight buildings, which have no mesh component. */
	UPROPERTY(VisibleAnywhere, BlueprintReadOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mMeshComponentProxy;
	/** Has no effect. Exists for Blueprint classes that set it. mCustomOcclusionShape defines where no rain falls. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mCustomRainBoundsMesh;
};

UCLASS(Abstract)
class VARNHOLT_API AQPBuildableFactoryBuildingLightweight : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableFactoryBuildingLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get());
};
