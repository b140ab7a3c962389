#pragma once

#include "Components/InstancedStaticMeshComponent.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshComponent.generated.h"

struct FProxmeshInstance;

/** All instances of one set-up. Knows whose each of them is, so that only those collide whose owners can be met. */
UCLASS()
class UProxmeshComponent : public UInstancedStaticMeshComponent
{
	GENERATED_BODY()

public:
	/** Before registration. */
	void SetUp(const FInstanceData& data);
	bool IsFor(const FInstanceData& data) const;

	/** The record says already whose it is. */
	void AddRecord(FProxmeshInstance& record, const FTransform& transform);
	/** False when a listener that heard of it has removed it first. */
	bool RemoveRecord(FProxmeshInstance& record);
	/** Whoever overlaps it hears that it goes from one owner, and comes to the other. */
	void ChangeOwner(FProxmeshInstance& record, TFunctionRef<void()> change);
	using Super::UpdateInstanceCollision;

	/** Null for a bad index. Any thread, while the game thread waits. */
	FProxmeshInstance* FindRecord(int32 index) const { return Records.IsValidIndex(index) ? Records[index] : nullptr; }

protected:
	bool ShouldInstanceCollide(int32 index) const override;

private:
	/** In the order of the instances. */
	TArray<FProxmeshInstance*> Records;
	/** What all instances have in common. */
	UPROPERTY()
	FInstanceData Common;
};
