#pragma once

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Holograms/Logistics/QPSupportedSplineHologram.h"
#include "QPConveyorBeltHologram.generated.h"

class AQPBuildableConveyorBelt;
class AQPConveyorPoleHologram;
class AQPWallAttachmentHologram;
class UStaticMeshComponent;

/**
 * Preview of a conveyor belt.
 *
 * Players can begin at either end. The built belt always moves items from its input to its output.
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
	/** Calculates the route of the belt between its two ends. */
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
	/** Returns how much farther apart the two connections have to be for a belt, in cm. 0 if a belt fits. */
	double FindMissingRoom(const UQPFactoryConnectionComponent& from, const UQPFactoryConnectionComponent& to) const;
	/** In degrees */
	float GetMaxIncline() const { return mMaxIncline; }

	/** Direction (input or output) of the building's connection to which the start is snapped. FCD_ANY if the start is free. */
	EFactoryConnectionDirection GetActiveConnectionDirection() const;
	TArray<AQPBuildable*> GetAnyConnectedBuildables() const;

protected:
	FSupports GetSupports(int32 end) const override;
	AQPSupportHologram* GetStandingSupport(int32 end) const override;
	void ForgetSnapped(int32 end) override { mSnappedConnectionComponents[end] = nullptr; }
	bool TakeNewPartners() override;
	bool IsEndLost(int32 end) const override;
	USceneComponent* GetEndComponent(int32 end) const override;
	void OnStartPlaced() override;
	void ResetEndSupport() override;
	bool CanTakePlaceOf(const AActor* line) const override;
	void SetUpgradedLine(AActor* line) override;
	void TakeShapeOf(const AActor* line) override;
	void TakeConnectionsOf(const AActor* line) override;

	void CheckValidPlacement() override;
	bool ValidateMinLength() const;
	bool ValidateIncline() const;
	TArray<UQPFactoryConnectionComponent*> GetRelevantFactoryConnectionsForGuidelines() const override;

	void ConfigureActor(AQPBuildable* inBuildable) const override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	void OnRep_SplineData() override;
	void UpdateSplineComponent() override;
	void UpdateClearanceData() override;
	/** Sets the directions of the preview's two connections. A belt that starts at a building's input runs toward this input. */
	void SetupSnappedConnectionDirections();
	UFUNCTION()
	void OnRep_ConnectionArrowComponentDirection();

	// Supports that can be built together with the belt, at most one for each end. Wall and ceiling supports hold the belt at their
	// SnapConnection.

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

	/** Connections of the preview itself, at the start and the end of the spline. Both face out of the belt. */
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> mConnectionComponents[2];
	/** Connections of other buildings to which the ends are snapped */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnectionComponents[2];
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorBelt> mUpgradedConveyorBelt;

	UPROPERTY(EditDefaultsOnly)
	float mBendRadius = 199.f;
	/** In degrees */
	UPROPERTY(EditDefaultsOnly)
	float mMaxIncline = 35.f;
	/** Build mode with right-angled turns */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPHologramBuildModeDescriptor> mBuildModeStraight;
	UPROPERTY(ReplicatedUsing = OnRep_ConnectionArrowComponentDirection)
	EFactoryConnectionDirection mConnectionArrowComponentDirection = EFactoryConnectionDirection::FCD_ANY;
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> mConnectionArrowComponent;
	UPROPERTY()
	TObjectPtr<UStaticMesh> mMesh;

private:
	/** Returns the connection at which the support at this end (0 or 1) holds the belt. Null if this end has no support. */
	UQPFactoryConnectionComponent* FindSupportConnection(int32 end) const;
	bool TrySnapToConnection(const FHitResult& hitResult);

	// Routing (QPConveyorBeltRouting.cpp)

	bool IsStraightMode() const { return IsCurrentBuildMode(mBuildModeStraight); }
	/** Returns true if routing must not rotate the end support, because the player has rotated it or locked the preview. */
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
		/** Zero if the end is free. The belt can then have any direction there */
		FVector Normal;
		/** Length of the straight part that the route must have at this end, in cm */
		float Clearance;
	};
	/** Finds a route without changing the preview. Returns false if no valid belt fits. */
	bool FindCourse(TArray<FSplinePointData>& out_points, const FEnd& start, const FEnd& end) const;
	double FindMissingRoom(const FEnd& start, const FEnd& end) const;
	float GetEndClearance(int32 end) const;

	float mBeltMeshLength = 0.f;
	bool mEndSupportScrolled = false;
	/** True if the player has turned the belt to the other side of the wall pole by scrolling. */
	bool mReverseWallPoleDirection = false;
	/** Way from the end of the belt to where the pole at this end was aimed. A belt may end elsewhere if its bends do not fit. */
	FVector mWayFromEndToAim = FVector::ZeroVector;
};
