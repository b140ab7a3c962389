#include "ProxmeshComponent.h"

#include "ProxmeshInstance.h"

void UProxmeshComponent::SetUp(const FInstanceData& data)
{
	Common = data;
	SetStaticMesh(data.Mesh);
	OverrideMaterials = data.OverrideMaterials;
	NumCustomDataFloats = data.NumCustomFloats;
	SetCullDistances(0, FMath::TruncToInt(data.DrawDistance));
	SetCollisionProfileName(data.CollisionProfile);
}

bool UProxmeshComponent::IsFor(const FInstanceData& data) const
{
	return Common.Mesh == data.Mesh && Common.CollisionProfile == data.CollisionProfile &&
		   Common.NumCustomFloats == data.NumCustomFloats && Common.DrawDistance == data.DrawDistance &&
		   Common.SecondDistance == data.SecondDistance && Common.OverrideMaterials == data.OverrideMaterials;
}

void UProxmeshComponent::AddRecord(FProxmeshInstance& record, const FTransform& transform)
{
	// Stored before the physics body is created, because listeners may ask for the owner of the new body.
	record.Component = this;
	record.Index = Records.Add(&record);
	AddInstance(transform);
}

bool UProxmeshComponent::RemoveRecord(FProxmeshInstance& record)
{
	// Removes the physics body first. Its listeners may still ask for the owner of the body, and may remove instances, even this one.
	record.bIsLeaving = true;
	UpdateInstanceCollision(record.Index);
	if (!record.Component)
	{
		return false;
	}
	const int32 index = record.Index;
	Records.Last()->Index = index;
	Records.RemoveAtSwap(index, 1, false);
	record.Component = nullptr;
	record.Index = INDEX_NONE;
	RemoveInstance(index);
	return true;
}

void UProxmeshComponent::ChangeOwner(FProxmeshInstance& record, TFunctionRef<void()> change)
{
	const bool isWatched = !GetOverlapInfos().IsEmpty();
	if (isWatched)
	{
		EndInstanceOverlaps(record.Index);
		if (!record.Component)
		{
			return;
		}
	}
	change();
	UpdateInstanceCollision(record.Index);
	if (isWatched)
	{
		UpdateInstanceOverlaps(record.Index);
	}
}

bool UProxmeshComponent::ShouldInstanceCollide(int32 index) const
{
	const FProxmeshInstance& record = *Records[index];
	const AActor* const owner = record.Owner.Get();
	return !record.bIsLeaving && (!owner || owner->GetActorEnableCollision());
}
