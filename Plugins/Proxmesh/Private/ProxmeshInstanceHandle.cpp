#include "ProxmeshInstanceHandle.h"

#include "ProxmeshComponent.h"
#include "ProxmeshInstance.h"
#include "ProxmeshManager.h"

bool FInstanceHandle::IsLive() const
{
	return Instance && Instance->Component;
}

void FInstanceHandle::HideInstance(bool)
{
	if (IsLive())
	{
		Instance->bIsHidden = true;
	}
}

void FInstanceHandle::UnHideInstance(bool)
{
	if (IsLive())
	{
		Instance->bIsHidden = false;
	}
}

bool FInstanceHandle::IsHidden() const
{
	return Instance && Instance->bIsHidden;
}

AActor* FInstanceHandle::GetOwner() const
{
	return Instance ? Instance->Owner.Get() : nullptr;
}

void FInstanceHandle::SetOwner(AActor* owner)
{
	if (IsLive())
	{
		static_cast<AProxmeshManager*>(Instance->Component->GetOwner())->SetInstanceOwner(*Instance, owner);
	}
}

UClass* FInstanceHandle::GetOwnerClass() const
{
	return Instance ? Instance->OwnerClass.Get() : nullptr;
}

int32 FInstanceHandle::GetOwnerIndex() const
{
	return Instance ? Instance->OwnerIndex : INDEX_NONE;
}

void FInstanceHandle::SetOwnerIndex(int32 index)
{
	if (Instance)
	{
		Instance->OwnerIndex = index;
	}
}

UInstancedStaticMeshComponent* FInstanceHandle::GetComponent() const
{
	return Instance ? Instance->Component : nullptr;
}

TArrayView<const float> FInstanceHandle::GetCustomData() const
{
	if (!IsLive())
	{
		return {};
	}
	const int32 count = Instance->Component->NumCustomDataFloats;
	return {Instance->Component->PerInstanceSMCustomData.GetData() + Instance->Index * count, count};
}

FTransform FInstanceHandle::GetTransform() const
{
	FTransform transform;
	if (IsLive())
	{
		Instance->Component->GetInstanceTransform(Instance->Index, transform, true);
	}
	return transform;
}

void FInstanceHandle::SetScale(const FVector& scale)
{
	if (IsLive())
	{
		FTransform transform;
		Instance->Component->GetInstanceTransform(Instance->Index, transform);
		transform.SetScale3D(scale);
		Instance->Component->UpdateInstanceTransform(Instance->Index, transform);
	}
}
