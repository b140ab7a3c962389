#pragma once

#include "FactoryTick/PoolItem.h"
#include "UObject/ObjectMacros.h"
#include "PoolInstance.generated.h"

class UClass;
class USceneComponent;
class USpotLightComponent;
class UStaticMeshComponent;
struct FHitResult;

/** Parts of a pooled component that have to be updated. */
UENUM(BlueprintType, Meta = (Bitflags))
enum class EPoolInstanceFlags : uint8
{
	None = 0,
	/** The ground near the component may have changed. Some lights and meshes are adjusted to their distance from the ground. */
	Dirty_EnvironmentContext = 1,
	Dirty_ColorState = 2,
	Dirty_ForceStateOff = 4,
	Dirty_StateOn = 8,
	Dirty_Any = 15,
	Dirty_Scalability = 22
};
ENUM_CLASS_FLAGS(EPoolInstanceFlags)

/**
 * Entry of the component pool. Its component shows a light or mesh of one building (an FPoolItem), and later of another.
 *
 * The background thread uses the entry. The game thread uses its component.
 */
class VARNHOLT_API FPoolInstanceBase
{
public:
	explicit FPoolInstanceBase(EPoolInstanceFlags flags = EPoolInstanceFlags::None) : Flags(flags) {}
	FPoolInstanceBase(const FPoolInstanceBase&) = delete;
	FPoolInstanceBase& operator=(const FPoolInstanceBase&) = delete;

	/** Called when the FPoolItem with this ID no longer needs the component. */
	virtual void Release(int32 itemId);
	virtual void Claim(int32 itemId);
	/** Makes the component show the current state of its FPoolItem. Returns false if nothing has changed. Game thread. */
	virtual bool Update(const FPoolItems& items) = 0;
	virtual bool IsFree() const { return PoolItemId == INDEX_NONE; }
	virtual UClass* GetComponentClass() const = 0;
	/** Destroys the component. Must run on the game thread. */
	virtual ~FPoolInstanceBase();

	void ClearFlags() { Flags = EPoolInstanceFlags::None; }
	void SetFlags(EPoolInstanceFlags flags) { Flags |= flags; }
	bool IsDirty() const { return Flags != EPoolInstanceFlags::None; }
	void MarkDirty() { Flags = EPoolInstanceFlags::Dirty_Any; }
	EPoolInstanceFlags GetFlags() const { return Flags; }
	/** Index in FPoolItems of the item that the component shows. */
	int32 GetPoolItemId() const { return PoolItemId; }
	USceneComponent* GetActorComponent() const { return Component.Get(); }

	TWeakObjectPtr<USceneComponent> Component;

protected:
	void SetPoolItemId(int32 itemId);

	/** Finds the nearest hit on these classes that is closer than `distance`, and sets `distance` to its distance. */
	static bool ResolveHitResults(
		const TArray<FHitResult>& hits, const TArray<UClass*>& classes, FVector& outLocation, float& distance);
	/** Searches for the ground or a foundation from `start` in the given direction, up to `length` cm. */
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

/** Draws the same mesh at many locations, so it can show several items (FPoolItem). */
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

/** The components for one FQPPoolType, which is a kind of light or mesh. */
struct FPoolInstanceType
{
	int32 GetMaxCount() const { return Instances.Num(); }

	TArray<TUniquePtr<FPoolInstanceBase>> Instances;
};
