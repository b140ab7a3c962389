#include "TestMeshes.h"

#include "Animation/Skeleton.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/SkeletalMeshSocket.h"
#include "Engine/StaticMesh.h"
#include "Engine/StaticMeshSocket.h"
#include "Materials/MaterialInterface.h"
#include "PhysicsEngine/BodySetup.h"
#include "UObject/ObjectGlobals.h"

UStaticMesh* MakeTestMesh(const FBox& box, const TArray<UMaterialInterface*>& materials, const TArray<FTestSocket>& sockets)
{
	UStaticMesh* const mesh = NewObject<UStaticMesh>();
	mesh->SetBoundingBox(box);
	for (int32 slot = 0; slot < materials.Num(); ++slot)
	{
		mesh->GetStaticMaterials().Emplace(materials[slot], FName(TEXT("Slot"), slot + 1));
	}
	for (const FTestSocket& each : sockets)
	{
		UStaticMeshSocket* const socket = NewObject<UStaticMeshSocket>(mesh);
		socket->SocketName = each.Name;
		socket->RelativeLocation = each.Place.GetLocation();
		socket->RelativeRotation = each.Place.Rotator();
		socket->RelativeScale = each.Place.GetScale3D();
		mesh->Sockets.Add(socket);
	}
	FKBoxElem shape;
	shape.Center = box.GetCenter();
	shape.X = float(box.GetSize().X);
	shape.Y = float(box.GetSize().Y);
	shape.Z = float(box.GetSize().Z);
	UBodySetup* const body = NewObject<UBodySetup>(mesh);
	body->AggGeom.BoxElems.Add(shape);
	mesh->SetBodySetup(body);
	return mesh;
}

USkeletalMesh* MakeTestSkeletalMesh(const TArray<FTestBone>& bones, const TArray<FTestSocket>& sockets)
{
	USkeletalMesh* const mesh = NewObject<USkeletalMesh>();
	mesh->SetBoundingBox(FBox(FVector(-50), FVector(50)));
	mesh->SetSkeleton(NewObject<USkeleton>(mesh));
	for (const FTestBone& bone : bones)
	{
		mesh->GetRefSkeleton().Add(bone.Name, mesh->GetRefSkeleton().FindBoneIndex(bone.Parent), bone.Place);
	}
	for (const FTestSocket& each : sockets)
	{
		USkeletalMeshSocket* const socket = NewObject<USkeletalMeshSocket>(mesh);
		socket->SocketName = each.Name;
		socket->BoneName = each.Bone;
		socket->RelativeLocation = each.Place.GetLocation();
		socket->RelativeRotation = each.Place.Rotator();
		socket->RelativeScale = each.Place.GetScale3D();
		mesh->Sockets.Add(socket);
	}
	return mesh;
}
