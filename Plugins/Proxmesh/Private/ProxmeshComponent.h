#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshComponent.generated.h"

struct FProxmeshInstance;

/**
 * All instances with the same mesh, materials, collision profile and draw distances. Stores the owner of each instance, because an
 * instance only collides if its owner has collision.
 */
UCLASS()
class UProxmeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	/** Has to be called before registration. */
	void SetUp(const FInstanceData& data);
	bool IsFor(const FInstanceData& data) const;

	/** The owner has to be set in the record before. */
	void AddRecord(FProxmeshInstance& record, const FTransform& transform);
	/** Returns false if a listener has removed the instance first. */
	bool RemoveRecord(FProxmeshInstance& record);
	/**
	 * Calls `change`, which sets another owner. Overlapping actors are told that the instance leaves the old owner, and then enters the
	 * new one.
	 */
	void ChangeOwner(FProxmeshInstance& record, TFunctionRef<void()> change);
	using Super::UpdateInstanceCollision;

	/** Returns null for an invalid index. Can be called from any thread while the game thread waits. */
	FProxmeshInstance* FindRecord(int32 index) const { return Records.IsValidIndex(index) ? Records[index] : nullptr; }

protected:
	bool ShouldInstanceCollide(int32 index) const override;

private:
	/** By instance index. */
	TArray<FProxmeshInstance*> Records;
	/** Mesh and settings that all instances share. */
	UPROPERTY()
	FInstanceData Common;
};
