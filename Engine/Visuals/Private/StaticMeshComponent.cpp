#include "Components/StaticMeshComponent.h"

#include "Engine/StaticMesh.h"

UMeshComponent::UMeshComponent(const FObjectInitializer& initializer) : Super(initializer) {}

UStaticMeshComponent::UStaticMeshComponent(const FObjectInitializer& initializer) : Super(initializer) {}

bool UStaticMeshComponent::SetStaticMesh(UStaticMesh* mesh)
{
	if (StaticMesh == mesh)
	{
		return false;
	}
	StaticMesh = mesh;
	if (IsRegistered())
	{
		RecreatePhysicsState();
		UpdateBounds();
		MarkRenderStateDirty();
	}
	return true;
}

UBodySetup* UStaticMeshComponent::GetBodySetup()
{
	return StaticMesh ? StaticMesh->GetBodySetup() : nullptr;
}
