#include "Items/QPDecorationDescriptor.h"

#include "Common/QPClassDefaults.h"
#include "Engine/StaticMesh.h"
#include "GameFramework/Actor.h"
#include "Materials/MaterialInstance.h"
#include "Resources/QPResourceSettings.h"

const UQPDecorationDescriptor* UQPDecorationDescriptor::FindDecoration(
	TSubclassOf<UQPItemDescriptor> inClass, const TCHAR* function)
{
	return FindClassDefaults(TSubclassOf<UQPDecorationDescriptor>(inClass.Get()), function);
}

UStaticMesh* UQPDecorationDescriptor::GetMesh(
	TSubclassOf<UQPItemDescriptor> inClass, TObjectPtr<UStaticMesh> UQPDecorationDescriptor::*mesh, const TCHAR* function)
{
	const UQPDecorationDescriptor* const decoration = FindDecoration(inClass, function);
	if (!decoration || decoration->*mesh)
	{
		return decoration ? (decoration->*mesh).Get() : nullptr;
	}
	return UQPResourceSettings::Get()->mDefaultItemMesh.LoadSynchronous();
}

UStaticMesh* UQPDecorationDescriptor::GetGroundMesh(TSubclassOf<UQPItemDescriptor> inClass)
{
	return GetMesh(inClass, &UQPDecorationDescriptor::mGroundMesh, TEXT("QPDecorationDescriptor::GetGroundMesh"));
}

UStaticMesh* UQPDecorationDescriptor::GetMesh1p(TSubclassOf<UQPItemDescriptor> inClass)
{
	return GetMesh(inClass, &UQPDecorationDescriptor::mMesh1p, TEXT("QPDecorationDescriptor::GetMesh1p"));
}

UStaticMesh* UQPDecorationDescriptor::GetMesh3p(TSubclassOf<UQPItemDescriptor> inClass)
{
	return GetMesh(inClass, &UQPDecorationDescriptor::mMesh3p, TEXT("QPDecorationDescriptor::GetMesh3p"));
}

FVector UQPDecorationDescriptor::GetGroundMeshScale(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPDecorationDescriptor* const decoration = FindDecoration(inClass, TEXT("QPDecorationDescriptor::GetGroundMeshScale"));
	return decoration ? decoration->mGroundMeshScale : FVector::ZeroVector;
}

TArray<UMaterialInstance*> UQPDecorationDescriptor::GetFirstPersonMaterialInstances(TSubclassOf<UQPItemDescriptor> inClass)
{
	TArray<UMaterialInstance*> materials;
	if (const UQPDecorationDescriptor* const decoration =
			FindDecoration(inClass, TEXT("QPDecorationDescriptor::GetFirstPersonMaterialInstances")))
	{
		materials.Append(decoration->mFirstPersonMaterials);
	}
	return materials;
}

TSubclassOf<AActor> UQPDecorationDescriptor::GetDecorationActorClass(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPDecorationDescriptor* const decoration = Cast<UQPDecorationDescriptor>(inClass.GetDefaultObject());
	return decoration ? decoration->mDecorationActorClass : nullptr;
}
