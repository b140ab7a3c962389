#include "Decor/QPBuildableFactoryBuilding.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"

const FName AQPBuildableFactoryBuilding::MeshComponentFName = TEXT("BuildingMeshProxy");

AQPBuildableFactoryBuilding::AQPBuildableFactoryBuilding(const FObjectInitializer&)
{
	mMeshComponentProxy = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(MeshComponentFName);
	if (mMeshComponentProxy)
	{
		mMeshComponentProxy->SetupAttachment(RootComponent);
		mMeshComponentProxy->SetMobility(EComponentMobility::Static);
		mMeshComponentProxy->SetGenerateOverlapEvents(false);
		mMeshComponentProxy->SetCollisionProfileName(TEXT("BuildingMesh"));
	}
}

AQPBuildableFactoryBuildingLightweight::AQPBuildableFactoryBuildingLightweight(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
{
	mManagedByLightweightBuildableSubsystem = true;
}
