#include "ProxmeshInstanceData.h"

#include "Components/StaticMeshComponent.h"

UStaticMeshComponent* FInstanceData::CreateStaticMeshComponent(UObject* outer) const
{
	UStaticMeshComponent* const component = NewObject<UStaticMeshComponent>(outer);
	component->SetStaticMesh(Mesh);
	component->OverrideMaterials = OverrideMaterials;
	component->SetRelativeTransform(RelativeTransform);
	return component;
}
