#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPassthroughHologram.generated.h"

class AQPBuildableFoundation;
class UStaticMeshComponent;

/** The preview of a hole through a floor, as deep as the floor is thick, or through all floors that lie on each other. */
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

	/** Holes as long as this are too long. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxPassthroughLength = 5600.f;
	/** Goes on through the floors right above and below. */
	UPROPERTY(EditDefaultsOnly)
	bool mAllowMultiFoundationPassThrough = false;
	/** The length of the hole. Servers measure it themselves. */
	UPROPERTY(ReplicatedUsing = OnRep_SnappedBuildingThickness)
	float mSnappedBuildingThickness = 0.f;
	/** From the lower cap to the upper one. */
	UPROPERTY()
	TArray<TObjectPtr<UStaticMeshComponent>> mMeshComponents;
	/** What it goes through. */
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildableFoundation>> mSnappedFoundations;

private:
	UFUNCTION()
	void OnRep_SnappedBuildingThickness() { RebuildMeshesAndUpdateClearance(); }

	void SetThickness(float thickness);
	/** Moves it to the middle of the floors that it goes through there. */
	void FitIntoFloors();
	/** Adds the floors that lie on the given one, and returns how thick they are together. */
	double Extend(const AQPBuildableFoundation& first, const FVector& direction);
	/** Adds new floors around that place, and returns the thickest of them. */
	const AQPBuildableFoundation* FindFloors(const FVector& location);

	FQPClearanceData mPassthroughClearance;
};
