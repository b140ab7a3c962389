#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/PhysicsAsset.h"
#include "PhysicsEngine/PhysicsSettings.h"
#include "UObject/Class.h"

UPhysicsSettings* UPhysicsSettings::Get()
{
	return GetMutableDefault<UPhysicsSettings>();
}

int32 UPhysicsAsset::FindBodyIndex(FName bone) const
{
	const int32* const index = BodySetupIndexMap.Find(bone);
	return index ? *index : INDEX_NONE;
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
