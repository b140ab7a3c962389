#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "FoliageType_InstancedStaticMesh.h"
#include "InstancedFoliageActor.h"
#include "UObject/ReferenceCollector.h"

UObject* UFoliageType_InstancedStaticMesh::GetSource() const
{
	return Mesh;
}

AInstancedFoliageActor::AInstancedFoliageActor(const FObjectInitializer& initializer) : Super(initializer)
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	RootComponent->SetMobility(EComponentMobility::Static);
}

void AInstancedFoliageActor::ForEachFoliageInfo(TFunctionRef<bool(UFoliageType*, FFoliageInfo&)> visit)
{
	for (auto& info : FoliageInfos)
	{
		if (!visit(info.Key, *info.Value))
		{
			return;
		}
	}
}

FFoliageInfo* AInstancedFoliageActor::FindInfo(const UFoliageType* type)
{
	const auto found = FoliageInfos.FindByPredicate([type](const auto& info) { return info.Key == type; });
	return found ? found->Value.Get() : nullptr;
}

const FFoliageInfo* AInstancedFoliageActor::FindInfo(const UFoliageType* type) const
{
	return const_cast<AInstancedFoliageActor*>(this)->FindInfo(type);
}

FFoliageInfo* AInstancedFoliageActor::AddFoliageInfo(UFoliageType* type, UHierarchicalInstancedStaticMeshComponent* component)
{
	check(!component || component->GetOuter() == this);
	if (FFoliageInfo* const known = FindInfo(type))
	{
		known->Component = component;
		return known;
	}
	FoliageInfos.Emplace(type, MakeUnique<FFoliageInfo>(FFoliageInfo{component}));
	return FoliageInfos.Last().Value.Get();
}

void AInstancedFoliageActor::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	for (auto& info : static_cast<AInstancedFoliageActor*>(self)->FoliageInfos)
	{
		collector.AddReferencedObject(info.Key);
		collector.AddReferencedObject(info.Value->Component);
	}
	Super::AddReferencedObjects(self, collector);
}
