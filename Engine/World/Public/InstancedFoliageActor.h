#pragma once

#include "FoliageType.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "InstancedFoliageActor.generated.h"

class UHierarchicalInstancedStaticMeshComponent;

/** The instances of one type of foliage in one level. */
struct FFoliageInfo
{
	/** Lies below the foliage actor. May be null. */
	UHierarchicalInstancedStaticMeshComponent* GetComponent() const { return Component; }

	TObjectPtr<UHierarchicalInstancedStaticMeshComponent> Component;
};

/** The foliage of a level or of a cell: its own place tells the cell of all its instances. */
UCLASS(NotPlaceable)
class ENGINE_API AInstancedFoliageActor : public AActor
{
	GENERATED_BODY()

public:
	/** Maps have an actor for the foliage of each cell of this size. */
	static constexpr double CellSize = 25600.;

	explicit AInstancedFoliageActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** In the order in which the types were added, until the function answers false. */
	void ForEachFoliageInfo(TFunctionRef<bool(UFoliageType*, FFoliageInfo&)> visit);
	FFoliageInfo* FindInfo(const UFoliageType* type);
	const FFoliageInfo* FindInfo(const UFoliageType* type) const;
	/** The component becomes the home of the type's instances; it must lie below this actor. */
	FFoliageInfo* AddFoliageInfo(UFoliageType* type, UHierarchicalInstancedStaticMeshComponent* component);

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

private:
	TArray<TPair<TObjectPtr<UFoliageType>, TUniquePtr<FFoliageInfo>>> FoliageInfos;
};
