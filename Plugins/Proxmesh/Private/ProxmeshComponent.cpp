#include "ProxmeshComponent.h"

void UProxmeshComponent::SetUp(const FInstanceData& data, bool solid)
{
	Common = data;
	bIsSolid = solid;
	SetStaticMesh(data.Mesh);
	OverrideMaterials = data.OverrideMaterials;
	NumCustomDataFloats = data.NumCustomFloats;
	SetCullDistances(0, FMath::TruncToInt(data.DrawDistance));
	SetGenerateOverlapEvents(false);
	SetCollisionProfileName(solid ? data.CollisionProfile : FName(TEXT("NoCollision")));
}

bool UProxmeshComponent::IsFor(const FInstanceData& data) const
{
	return Common.Mesh == data.Mesh && Common.CollisionProfile == data.CollisionProfile &&
		   Common.NumCustomFloats == data.NumCustomFloats && Common.DrawDistance == data.DrawDistance &&
		   Common.SecondDistance == data.SecondDistance && Common.OverrideMaterials == data.OverrideMaterials;
}
