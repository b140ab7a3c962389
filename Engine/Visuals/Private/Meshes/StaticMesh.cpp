#include "Engine/StaticMesh.h"

#include "Engine/StaticMeshSocket.h"
#include "PhysicsEngine/BodySetup.h"
#include "PhysicsEngine/CollisionGeometry.h"

FBox UStaticMesh::GetBoundingBox() const
{
	if (!Box.IsValid && BodySetup)
	{
		if (const TSharedPtr<const FCollisionGeometry> geometry = BodySetup->GetGeometry())
		{
			return geometry->GetLocalBounds();
		}
	}
	return Box;
}

void UStaticMesh::PostLoad()
{
	Super::PostLoad();
	// Content files only contain the corners of the box, so the flag IsValid has to be set here.
	Box.IsValid |= Box.Min != Box.Max;
}

UMaterialInterface* UStaticMesh::GetMaterial(int32 slot) const
{
	return StaticMaterials.IsValidIndex(slot) ? StaticMaterials[slot].MaterialInterface.Get() : nullptr;
}

int32 UStaticMesh::GetMaterialIndex(FName slotName) const
{
	return StaticMaterials.IndexOfByPredicate(
		[slotName](const FStaticMaterial& material) { return material.MaterialSlotName == slotName; });
}

int32 UStaticMesh::GetNumSections(int32 lod) const
{
	return !HasValidRenderData()                       ? StaticMaterials.Num()
		   : RenderData.LODResources.IsValidIndex(lod) ? RenderData.LODResources[lod].Sections.Num()
													   : 0;
}

UStaticMeshSocket* UStaticMesh::FindSocket(FName name) const
{
	const TObjectPtr<UStaticMeshSocket>* const found =
		Sockets.FindByPredicate([name](const UStaticMeshSocket* socket) { return socket && socket->SocketName == name; });
	return found ? found->Get() : nullptr;
}
