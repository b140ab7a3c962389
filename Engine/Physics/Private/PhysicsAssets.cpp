#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "PhysicsEngine/PhysicsSettings.h"
#include "UObject/Class.h"

UPhysicsSettings* UPhysicsSettings::Get()
{
	return GetMutableDefault<UPhysicsSettings>();
}

void UPhysicsAsset::UpdateBodySetupIndexMap()
{
	BodySetupIndexMap.Empty();
	for (int32 index = 0; index < SkeletalBodySetups.Num(); ++index)
	{
		if (SkeletalBodySetups[index])
		{
			BodySetupIndexMap.Add(SkeletalBodySetups[index]->BoneName, index);
		}
	}
}

void UPhysicsAsset::PostLoad()
{
	Super::PostLoad();
	UpdateBodySetupIndexMap();
}
