#pragma once

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "QPConveyorBeltHologram.generated.h"

class AQPBuildableConveyorBelt;
class AQPConveyorPoleHologram;
class AQPWallAttachmentHologram;
class UStaticMeshComponent;

/**
 * The preview of a belt.
 *
 * Players may lay it in either direction. The built belt always runs from its input to its output.
 */
UCLASS()
class VARNHOLT_API AQPConveyorBeltHologram : public AQPSupportedSplineHologram
{
	GENERATED_BODY()
public:
	AQPConveyorBeltHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SpawnChildren(AActor* hologramOwner, const FVector& spawnLocation, APawn* hologramInstigator) override;
	void GetSupportedBuildModes_Implementation(
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const override;

	bool TrySnapToActor(const FHitResult& hitResult) override;
	void AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation) override;
	/** Lays the belt. */
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void Scroll(int32 delta) override;
	void ReplaceHologram(AQPHologram* hologram, bool takeOverTransform) override;
	AActor* GetUpgradedActor() const override;
	void PostConstructMessageDeserialization() override;
	float GetHologramHoverHeight() const override { return 100.f; }
	int32 GetBaseCostMultiplier() const override;
	UQPConnectionComponent* GetSnappedConnection(int32 end) const override;
	float GetMinChordLength() const override;
	double FindMissingRoom() const override;
	/** The same for a belt that nobody has begun yet, between a free end of a building and one of a preview. 0 when it fits. */
	double FindMissingRoom(const UQPFactoryConnectionComponent& from, const UQPFactoryConnectionComponent& to) const;
	/** Degrees. */
	float GetMaxIncline() const { return mMaxIncline; }

	/** What flows through the start. Any, as long as that is open. */
	EFactoryConnectionDirection GetActiveConnectionDirection() const;
	TArray<AQPBuildable*> GetAnyConnectedBuildables() const;

protected:
	FSupports GetSupports(int32 end) const override;
	AQPSupportHologram* GetStandingSupport(int32 end) const override;
	void ForgetSnapped(int32 end) override { mSnappedConnectionComponents[end] = nullptr; }
	bool IsEndLost(int32 end) const override;
	USceneComponent* GetEndComponent(int32 end) const override;
	void OnStartPlaced() override;
	void ResetEndSupport() override;
	bool CanTakePlaceOf(const AActor* line) const override;
	void SetUpgradedLine(AActor* line) override;
	void TakeShapeOf(const AActor* line) override;
	void TakeConnectionsOf(const AActor* line) override;

	void CheckValidPlacement() override;
	/** Longer than half a mesh. */
	bool ValidateMinLength() const;
	bool ValidateIncline() const;
	TArray<UQPFactoryConnectionComponent*> GetRelevantFactoryConnectionsForGuidelines() const override;

	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	void OnRep_SplineData() override;
	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;
	/** Which way it will run. Players who begin at an input lay it backwards. */
	void SetupSnappedConnectionDirections();
	UFUNCTION()
	void OnRep_ConnectionArrowComponentDirection();

	// Supports. The wall and the ceiling ones hold the belt at the first belt connection that they have.

	UPROPERTY(Replicated)
	TObjectPtr<AQPConveyorPoleHologram> mChildPoleHologram[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPWallAttachmentHologram> mChildWallPoleHologram[2];
	UPROPERTY(Replicated)
	TObjectPtr<AQPWallAttachmentHologram> mChildCeilingPoleHologram[2];
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mChildWallPoleSnapConnection[2];
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mChildCeilingPoleSnapConnection[2];
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultConveyorPoleRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultConveyorWallPoleRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultConveyorCeilingPoleRecipe;

	/** Its own. The first one faces against the belt, the second one along it. */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnectionComponents[2];
	/** Those of other buildings. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnectionComponents[2];
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorBelt> mUpgradedConveyorBelt;

	UPROPERTY(EditDefaultsOnly)
	float mBendRadius = 199.f;
	/** Degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxIncline = 35.f;
	/** The mode in which it turns at right angles. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeStraight;
	UPROPERTY(ReplicatedUsing = OnRep_ConnectionArrowComponentDirection)
	EFactoryConnectionDirection mConnectionArrowComponentDirection = EFactoryConnectionDirection::FCD_ANY;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mConnectionArrowComponent;
	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;

private:
	/** Where the belt is held by the support in use, or null. */
	UQPFactoryConnectionComponent* FindSupportConnection(int32 end) const;
	bool TrySnapToConnection(const FHitResult& hitResult);

	// Laying it (QPConveyorBeltRouting.cpp).

	bool IsStraightMode() const { return IsCurrentBuildMode(mBuildModeStraight); }
	/** The player has turned the end's support, which therefore stays as it is. */
	bool IsEndDirectionKept() const { return (mEndSupportScrolled || IsHologramLocked()) && !IsStraightMode(); }
	void RouteStub(const FHitResult& hitResult);
	void RouteBelt(const FHitResult& hitResult);
	void RouteToWallPole(const FVector& start, FVector startNormal);
	void RouteToCeilingPole(const FVector& start, const FVector& startNormal);
	void RouteToFloorPole(const FVector& start, const FVector& startNormal);
	void HangCeilingPoleAtEnd();
	void Route(const FVector& startPosition, const FVector& startNormal, const FVector& endPosition, const FVector& endNormal);
	void AutoRouteSpline(
		const FVector& startPosition, const FVector& startNormal, const FVector& endPosition, const FVector& endNormal);
	struct FEnd
	{
		FVector Position;
		/** Zero for a free end. */
		FVector Normal;
		/** How far the belt goes straight on from there before it bends. */
		float Clearance;
	};
	/** The same, without taking that way. False where no belt can bend like that. */
	bool FindCourse(TArray<FSplinePointData>& out_points, const FEnd& start, const FEnd& end) const;
	double FindMissingRoom(const FEnd& start, const FEnd& end) const;
	float GetEndClearance(int32 end) const;

	float mBeltMeshLength = 0.f;
	bool mEndSupportScrolled = false;
	/** Belts leave a wall pole on its other side. */
	bool mReverseWallPoleDirection = false;
};
