#pragma once

#include "Buildables/QPBuildable.h"
#include "Components/SplineComponent.h"
#include "InstancedSplineMeshComponent.h"
#include "Railways/RailroadTrackPosition.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "QPBuildableRailroadTrack.generated.h"

class AQPBuildableRailroadSwitchControl;
class AQPRailroadVehicle;
class FQPRailroadSignalBlock;
class UQPPowerConnectionComponent;
class UQPRailroadTrackConnectionComponent;

/**
 * A piece of track along a spline, with a connection at each end where other tracks join.
 *
 * Only the spline points are saved and replicated. The actor itself is never rotated.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadTrack : public AQPBuildable, public IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	/** Half size and offset of the collision boxes. */
	static const FVector COLLISION_EXTENT;
	static const FVector COLLISION_OFFSET;

	AQPBuildableRailroadTrack();

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;

	/**
	 * Replaces the track by two that meet at `distance`, and returns them in order. Returns an empty array if one would be too short.
	 * Server only.
	 */
	static TArray<AQPBuildableRailroadTrack*> Split(AQPBuildableRailroadTrack* track, float distance, bool connectNewTracks);
	/** After a split, returns the new track at the first (0) or second (1) connection of this old track. Otherwise null. */
	AQPBuildableRailroadTrack* GetPart(int32 index) const { return mParts[index].Get(); }

	// Shape of the track

	UFUNCTION(BlueprintPure)
	float GetLength() const { return mLength; }
	/** `index` is 0 for the connection at the start of the spline, and 1 for the connection at its end. */
	UQPRailroadTrackConnectionComponent* GetConnection(int32 index) const;
	/** The returned position faces along the spline. */
	FRailroadTrackPosition FindTrackPositionClosestToWorldLocation(const FVector& location);
	void GetWorldLocationAndDirectionAtDistance(float distance, FVector& out_location, FVector& out_direction) const;
	/** Returns zero vectors for an invalid position. */
	void GetWorldLocationAndDirectionAtPosition(
		const FRailroadTrackPosition& position, FVector& out_location, FVector& out_direction) const;

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	/** May be changed only before BeginPlay. */
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	float GetMeshLength() const override { return mMeshLength; }

	/** Appends the boxes in which no other building may stand, relative to the actor. A negative maxDistance means the whole spline. */
	static void CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance = -1.f);
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool DoesContainLightweightInstances_Native() const override { return true; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }
	/** Always false, because a railway line through the wilderness is not a base. */
	bool ShouldBeConsideredForBase_Implementation() override { return false; }

	// Dismantling. Vehicles on the track have to be dismantled together with it.

	bool CanDismantle_Implementation() const override;
	void Dismantle_Implementation() override;
	/** Includes the cost of the switch levers that are dismantled with the track. */
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	/** Returns the levers that are no longer needed without this track. They are dismantled with the track. */
	TArray<AQPBuildableRailroadSwitchControl*> FindLeversThatGoAlong() const;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;

	// Platform, track graph and crossing tracks

	/** True if the track belongs to a train platform, and is dismantled with it. */
	bool GetIsOwnedByPlatform() const { return mIsOwnedByPlatform; }
	void SetIsOwnedByPlatform(bool isOwned) { mIsOwnedByPlatform = isOwned; }
	/** INDEX_NONE on clients. */
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	/** Power connection shared by everything on the track graph. Null on clients. */
	UQPPowerConnectionComponent* GetThirdRail() const;
	/** Tracks that cross or touch this one, except at its connections. Server only. */
	const TArray<TObjectPtr<AQPBuildableRailroadTrack>>& GetOverlappingTracks();

	// Vehicles on the track

	void OnVehicleEntered(AQPRailroadVehicle* vehicle);
	void OnVehicleExited(AQPRailroadVehicle* vehicle);
	TArray<AQPRailroadVehicle*> GetVehicles() const;
	/** Vehicles that are being dismantled do not count. */
	bool IsOccupied() const;
	/** Returns true if a vehicle is closer to the connection than the given distance. */
	bool IsConnectionOccupied(const UQPRailroadTrackConnectionComponent* connection, float distance) const;

	// Signal block. Clients have only its ID.

	TWeakPtr<FQPRailroadSignalBlock> GetSignalBlock() const { return mSignalBlock; }
	bool HasSignalBlock() const { return mSignalBlock.IsValid(); }
	int32 GetSignalBlockID() const { return mSignalBlockID; }

	// Block visualization: colored tracks while players place signals (QPBuildableRailroadTrackBlocks.cpp)

	bool CanShowBlockVisualization() const { return mSignalBlockID != INDEX_NONE; }
	bool IsBlockVisualizationActive() const { return mBlockVisualization.IsValid(); }
	void ShowBlockVisualization();
	void StopBlockVisualization();

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override;

private:
	friend class AQPRailroadSubsystem;
	friend struct FSplineBuildings;

	void SetupConnections();
	FVector FindStraightWay() const;
	void UnrotateForBlueprintPlaced();
	void SetTrackGraphID(int32 id) { mTrackGraphID = id; }
	/** Sets the block of the track, and moves the vehicles on the track to this block. */
	void SetSignalBlock(const TWeakPtr<FQPRailroadSignalBlock>& block);
	UFUNCTION()
	void OnRep_SignalBlockID();
	/** Finds the tracks that cross this one, and adds each track to the other's list. Returns true if there are any. */
	bool UpdateOverlappingTracks();
	void AddOverlappingTrack(AQPBuildableRailroadTrack* track);

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mMesh;
	UPROPERTY(EditDefaultsOnly)
	float mMeshLength = 0.f;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USplineComponent> mSplineComponent;
	UPROPERTY(SaveGame, Replicated)
	TArray<FSplinePointData> mSplineData;
	/** Cost multiplier of a track that was split or joined. INDEX_NONE if the cost follows from the length. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mConnections[2];
	UPROPERTY(EditDefaultsOnly)
	bool mIsOwnedByPlatform = false;
	UPROPERTY(VisibleInstanceOnly)
	int32 mTrackGraphID = INDEX_NONE;
	float mLength = 0.f;
	/** Start and direction of the track, cached for speed. The direction is zero for a curved track. */
	FVector mBegin = FVector::ZeroVector;
	FVector mStraightWay = FVector::ZeroVector;
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<AQPBuildableRailroadTrack>> mOverlappingTracks;
	/** Weak, because clients are not notified when a vehicle is destroyed. */
	TArray<TWeakObjectPtr<AQPRailroadVehicle>> mVehicles;
	TWeakPtr<FQPRailroadSignalBlock> mSignalBlock;
	UPROPERTY(VisibleInstanceOnly, ReplicatedUsing = OnRep_SignalBlockID)
	int32 mSignalBlockID = 0;

	TWeakObjectPtr<UInstancedSplineMeshComponent> mBlockVisualization;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mBlockVisualizationMesh;
	UPROPERTY(EditDefaultsOnly)
	float mBlockVisualizationMeshLength = 0.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mBlockVisualizationNumPrimitiveDataFloats = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mBlockVisualizationNumPerInstancePrimitiveDataCountOffset = 0;
	UPROPERTY(EditDefaultsOnly)
	FSplineDataSettings mBlockVisualizationSplineDataSettings;
	/** Index in the custom data of a mesh instance at which its color (three values) begins. */
	UPROPERTY(EditDefaultsOnly)
	int32 mBlockVisualizationColorDataStartIndex = 0;

	mutable TArray<FQPClearanceData> mCachedClearanceData;
	/** ID of the last graph traversal that visited the track. See AQPRailroadSubsystem::mWalk. */
	uint32 mLastWalk = 0;
	TWeakObjectPtr<AQPBuildableRailroadTrack> mParts[2];
};
