#pragma once

#include "FactoryTick/PoolItem.h"
#include "UObject/ObjectMacros.h"
#include "PoolInstance.generated.h"

class UClass;
class USceneComponent;
class USpotLightComponent;
class UStaticMeshComponent;
struct FHitResult;

/** What a component of the pool has to bring up to date. */
UENUM(BlueprintType, Meta = (Bitflags))
enum class EPoolInstanceFlags : uint8
{
	None = 0,
	/** The ground may be elsewhere now. */
	Dirty_EnvironmentContext = 1,
	Dirty_ColorState = 2,
	Dirty_ForceStateOff = 4,
	Dirty_StateOn = 8,
	Dirty_Any = 15,
	Dirty_Scalability = 22
};
ENUM_CLASS_FLAGS(EPoolInstanceFlags)

/**
 * One component of the pool, lent to the item that needs it most.
 *
 * Belongs to the background thread, which lends it; only tasks of the game thread touch the component itself.
 */
class VARNHOLT_API FPoolInstanceBase
{
public:
	explicit FPoolInstanceBase(EPoolInstanceFlags flags = EPoolInstanceFlags::None) : Flags(flags) {}
	FPoolInstanceBase(const FPoolInstanceBase&) = delete;
	FPoolInstanceBase& operator=(const FPoolInstanceBase&) = delete;

	/** The item no longer needs it. */
	virtual void Release(int32 itemId);
	virtual void Claim(int32 itemId);
	/** Makes the component look as its item wants it. False when nothing has changed. Game thread. */
	virtual bool Update(const FPoolItems& items) = 0;
	virtual bool IsFree() const { return PoolItemId == INDEX_NONE; }
	virtual UClass* GetComponentClass() const = 0;
	/** Takes the component along. Game thread. */
	virtual ~FPoolInstanceBase();

	void ClearFlags() { Flags = EPoolInstanceFlags::None; }
	void SetFlags(EPoolInstanceFlags flags) { Flags |= flags; }
	bool IsDirty() const { return Flags != EPoolInstanceFlags::None; }
	void MarkDirty() { Flags = EPoolInstanceFlags::Dirty_Any; }
	EPoolInstanceFlags GetFlags() const { return Flags; }
	/** The index of the item that it serves. */
	int32 GetPoolItemId() const { return PoolItemId; }
	USceneComponent* GetActorComponent() const { return Component.Get(); }

	TWeakObjectPtr<USceneComponent> Component;

protected:
	void SetPoolItemId(int32 itemId);

	/** Finds the nearest of the hits on something of these classes that is nearer than `distance`, which becomes its own. */
	static bool ResolveHitResults(
		const TArray<FHitResult>& hits, const TArray<UClass*>& classes, FVector& outLocation, float& distance);
	/** What a light or mesh shines or stands on, in that direction. */
	bool FindGround(const FVector& start, const FVector& direction, float length, FVector& outLocation, float& outDistance) const;

	int32 PoolItemId = INDEX_NONE;
	EPoolInstanceFlags Flags;
};

class VARNHOLT_API FPoolMeshComponent final : public FPoolInstanceBase
{
public:
	FPoolMeshComponent() : FPoolInstanceBase(EPoolInstanceFlags::Dirty_Any) {}

	bool Update(const FPoolItems& items) override;
	UClass* GetComponentClass() const override;

private:
	void ShowItem(UStaticMeshComponent& mesh, const FPoolItem& item, EPoolInstanceFlags work) const;
};

class VARNHOLT_API FPoolLightComponent final : public FPoolInstanceBase
{
public:
	bool Update(const FPoolItems& items) override;
	UClass* GetComponentClass() const override;

private:
	void ShowItem(USpotLightComponent& light, FPoolItem& item, EPoolInstanceFlags work) const;
};

/** Draws a mesh for any number of items, and so is always free for one more. */
class VARNHOLT_API FPoolInstanceComponent final : public FPoolInstanceBase
{
public:
	FPoolInstanceComponent() : FPoolInstanceBase(EPoolInstanceFlags::Dirty_Any) {}

	void Release(int32 itemId) override;
	void Claim(int32 itemId) override;
	bool Update(const FPoolItems& items) override;
	UClass* GetComponentClass() const override;

private:
	TArray<int32> ClaimedItemIds;
};

/** The components of one kind. */
struct FPoolInstanceType
{
	int32 GetMaxCount() const { return Instances.Num(); }

	TArray<TUniquePtr<FPoolInstanceBase>> Instances;
};
