#pragma once

#include "FoliageType.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "InstancedFoliageActor.generated.h"

class UHierarchicalInstancedStaticMeshComponent;

/** All instances of a foliage type in a level. */
struct FFoliageInfo
{
	/** The component is owned by the foliage actor. May be null. */
	UHierarchicalInstancedStaticMeshComponent* GetComponent() const { return Component; }

	TObjectPtr<UHierarchicalInstancedStaticMeshComponent> Component;
};

/** Foliage in one cell of a level. The actor stands in the center of its cell. */
UCLASS(NotPlaceable)
class ENGINE_API AInstancedFoliageActor : public AActor
{
	GENERATED_BODY()

public:
	/** Size of a foliage cell in cm. Each cell has its own actor. */
	static constexpr double CellSize = 25600.;

	explicit AInstancedFoliageActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Visits the types in the order in which they were added, until the function returns false. */
	void ForEachFoliageInfo(TFunctionRef<bool(UFoliageType*, FFoliageInfo&)> visit);
	FFoliageInfo* FindInfo(const UFoliageType* type);
	const FFoliageInfo* FindInfo(const UFoliageType* type) const;
	/** Sets the component that holds the instances of the type. Its outer must be this actor. */
	FFoliageInfo* AddFoliageInfo(UFoliageType* type, UHierarchicalInstancedStaticMeshComponent* component);

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

private:
	TArray<TPair<TObjectPtr<UFoliageType>, TUniquePtr<FFoliageInfo>>> FoliageInfos;
};
