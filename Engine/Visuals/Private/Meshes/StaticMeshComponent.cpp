#include "Components/StaticMeshComponent.h"

#include "Engine/StaticMesh.h"
#include "Engine/StaticMeshSocket.h"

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
	}
	MarkRenderStateDirty();
	return true;
}

UBodySetup* UStaticMeshComponent::GetBodySetup()
{
	return StaticMesh ? StaticMesh->GetBodySetup() : nullptr;
}

FBoxSphereBounds UStaticMeshComponent::CalcBounds(const FTransform& localToWorld) const
{
	const FBox box = StaticMesh ? StaticMesh->GetBoundingBox() : FBox();
	return box.IsValid ? FBoxSphereBounds(box).TransformBy(localToWorld) : Super::CalcBounds(localToWorld);
}

int32 UStaticMeshComponent::GetNumMaterials() const
{
	return StaticMesh ? StaticMesh->GetStaticMaterials().Num() : 0;
}

int32 UStaticMeshComponent::GetMaterialIndex(FName slot) const
{
	return StaticMesh ? StaticMesh->GetMaterialIndex(slot) : INDEX_NONE;
}

UMaterialInterface* UStaticMeshComponent::GetMeshMaterial(int32 slot) const
{
	return StaticMesh ? StaticMesh->GetMaterial(slot) : nullptr;
}

bool UStaticMeshComponent::DoesSocketExist(FName socket) const
{
	return StaticMesh && StaticMesh->FindSocket(socket);
}

FTransform UStaticMeshComponent::GetSocketTransform(FName socket, ERelativeTransformSpace space) const
{
	const UStaticMeshSocket* const found = StaticMesh && !socket.IsNone() ? StaticMesh->FindSocket(socket) : nullptr;
	return found ? GetInnerTransform(found->GetRelativeTransform(), space) : Super::GetSocketTransform(socket, space);
}
