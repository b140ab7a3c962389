#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPassthroughHologram.generated.h"

class AQPBuildableFoundation;
class UStaticMeshComponent;

/** Preview of a hole through a floor. It goes through one floor, or through all floors that lie directly on each other. */
UCLASS()
class VARNHOLT_API AQPPassthroughHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPPassthroughHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostConstructMessageDeserialization() override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramNudgeLocation() override;
	int32 GetBaseCostMultiplier() const override;
	void GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const override;

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;
	virtual void RebuildMeshesAndUpdateClearance();

	/** In cm */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPassthroughLength = 5600.f;
	/** True if the hole also goes through the floors directly above and below the snapped floor. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowMultiFoundationPassThrough = false;
	/** Length of the hole. The server calculates this value and does not take it from the client. */
	UPROPERTY(ReplicatedUsing = OnRep_SnappedBuildingThickness)
	float mSnappedBuildingThickness = 0.f;
	/** Meshes of the passthrough, from the lower cap to the upper one */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMeshComponents;
	/** Floors through which the hole goes */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableFoundation>> mSnappedFoundations;

private:
	UFUNCTION()
	void OnRep_SnappedBuildingThickness() { RebuildMeshesAndUpdateClearance(); }

	void SetThickness(float thickness);
	/** Finds all floors that the hole has to pass through, and moves the preview to the middle of their total thickness. */
	void FitIntoFloors();
	/** Adds the floors above or below `first`, depending on `direction`, to mSnappedFoundations. Returns their total thickness. */
	double Extend(const AQPBuildableFoundation& first, const FVector& direction);
	/**
	 * Adds the floors at the location to mSnappedFoundations. Returns the thickest floor that was not in mSnappedFoundations before, or
	 * null.
	 */
	const AQPBuildableFoundation* FindFloors(const FVector& location);

	FQPClearanceData mPassthroughClearance;
};
