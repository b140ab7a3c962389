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
 * A piece of track along a curve, with an end at each side where others join.
 *
 * It knows who stands on it and which tracks cross it. The railroad subsystem puts it into a graph and, at the server, into a signal
 * block. Only the points of the curve are saved and sent. Tracks are never turned: the points lie along the world's axes.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadTrack : public AQPBuildable, public IQPSplineBuildableInterface
{
	GENERATED_BODY()
public:
	/** Of what one runs into: half the size, and how high it lies. */
	static const FVector COLLISION_EXTENT;
	static const FVector COLLISION_OFFSET;

	AQPBuildableRailroadTrack();

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PostSerializedFromBlueprint(bool isBlueprintWorld = false) override;

	/**
	 * Puts two tracks in its place that meet at that distance, with its neighbours, levers and trains. Answers the one before and the
	 * one behind; none, and nothing is changed, when one of them would have no length. Server.
	 */
	static TArray<AQPBuildableRailroadTrack*> Split(AQPBuildableRailroadTrack* track, float distance, bool connectNewTracks);
	/** Of one that was cut: the track that has its first end now, or the one that has its second. Null for others. */
	AQPBuildableRailroadTrack* GetPart(int32 index) const { return mParts[index].Get(); }

	// Its shape.

	UFUNCTION(BlueprintPure)
	float GetLength() const { return mLength; }
	/** 0 where the curve begins, 1 where it ends. */
	UQPRailroadTrackConnectionComponent* GetConnection(int32 index) const;
	/** Looks along the curve. */
	FRailroadTrackPosition FindTrackPositionClosestToWorldLocation(const FVector& location);
	void GetWorldLocationAndDirectionAtDistance(float distance, FVector& out_location, FVector& out_direction) const;
	/** The direction is the one that the position looks in. Zeros for an invalid one. */
	void GetWorldLocationAndDirectionAtPosition(
		const FRailroadTrackPosition& position, FVector& out_location, FVector& out_direction) const;

	UQPConnectionComponent* GetSplineConnection0() const override;
	UQPConnectionComponent* GetSplineConnection1() const override;
	USplineComponent* GetSplineComponent() const override { return mSplineComponent; }
	const TArray<FSplinePointData>& GetSplinePointData() const override { return mSplineData; }
	/** For whoever builds it, before it begins to play. */
	TArray<FSplinePointData>* GetMutableSplinePointData() override { return &mSplineData; }
	UStaticMesh* GetSplineMesh() const override { return mMesh; }
	float GetMeshLength() const override { return mMeshLength; }

	/** Boxes along a curve, as the actor sees them. A distance below 0 means the whole curve. */
	static void CreateClearanceData(const USplineComponent* spline, const TArray<FSplinePointData>& points,
		const FTransform& actorTransform, TArray<FQPClearanceData>& out_data, float maxDistance = -1.f);
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	bool DoesContainLightweightInstances_Native() const override { return true; }
	TArray<FInstanceData> GetActorLightweightInstanceData_Implementation() override;
	bool ShouldBlockGuidelinePathForHologram(const AQPHologram* hologram) const override { return false; }
	/** A line through the wilderness is no base. */
	bool ShouldBeConsideredForBase_Implementation() override { return false; }

	// Taking it down: only together with all that stands on it.

	bool CanDismantle_Implementation() const override;
	void Dismantle_Implementation() override;
	/** With the price of the levers that go along. */
	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;
	/** Those whose switches end with it. Nobody can take them down by themselves. */
	TArray<AQPBuildableRailroadSwitchControl*> FindLeversThatGoAlong() const;
	void GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const override;
	bool SupportsDismantleDisqualifiers_Implementation() const override { return true; }
	void GetDismantleDisqualifiers_Implementation(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers,
		const TArray<AActor*>& allSelectedActors) const override;

	// Its platform, its graph and those that cross it.

	/** It belongs to a train platform, and goes with it. */
	bool GetIsOwnedByPlatform() const { return mIsOwnedByPlatform; }
	void SetIsOwnedByPlatform(bool isOwned) { mIsOwnedByPlatform = isOwned; }
	/** INDEX_NONE at clients. */
	int32 GetTrackGraphID() const { return mTrackGraphID; }
	/** Joins the power of all that belongs to the graph; null at clients. */
	UQPPowerConnectionComponent* GetThirdRail() const;
	/** Tracks that it crosses or touches beside its ends. Server. */
	const TArray<TObjectPtr<AQPBuildableRailroadTrack>>& GetOverlappingTracks();

	// Who stands on it.

	void OnVehicleEntered(AQPRailroadVehicle* vehicle);
	void OnVehicleExited(AQPRailroadVehicle* vehicle);
	TArray<AQPRailroadVehicle*> GetVehicles() const;
	/** By others than those that are taken down, too. */
	bool IsOccupied() const;
	/** Whether something stands closer to that end than this. */
	bool IsConnectionOccupied(const UQPRailroadTrackConnectionComponent* connection, float distance) const;

	// Its signal block. Clients only know the number.

	TWeakPtr<FQPRailroadSignalBlock> GetSignalBlock() const { return mSignalBlock; }
	bool HasSignalBlock() const { return mSignalBlock.IsValid(); }
	int32 GetSignalBlockID() const { return mSignalBlockID; }

	// Players see the blocks as colours on the tracks while they place signals (QPBuildableRailroadTrackBlocks.cpp).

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
	/** Whoever stands on the track moves over. */
	void SetSignalBlock(const TWeakPtr<FQPRailroadSignalBlock>& block);
	UFUNCTION()
	void OnRep_SignalBlockID();
	/** Looks for them in the world. Both sides know of each other. Whether there are any. */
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
	/** How often it cost its price, where it came from cutting or joining others; else its length tells. */
	UPROPERTY(SaveGame)
	int32 mCostMultiplier = INDEX_NONE;
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mConnections[2];
	UPROPERTY(EditDefaultsOnly)
	bool mIsOwnedByPlatform = false;
	UPROPERTY(VisibleInstanceOnly)
	int32 mTrackGraphID = INDEX_NONE;
	float mLength = 0.f;
	/** Where it begins and, if it is straight, its direction: trains ask where they are all the time. Zero for others. */
	FVector mBegin = FVector::ZeroVector;
	FVector mStraightWay = FVector::ZeroVector;
	UPROPERTY(VisibleInstanceOnly)
	TArray<TObjectPtr<AQPBuildableRailroadTrack>> mOverlappingTracks;
	/** Each once. Clients are not told when one of them is destroyed: only the living count. */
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
	/** The first of three floats of each piece. */
	UPROPERTY(EditDefaultsOnly)
	int32 mBlockVisualizationColorDataStartIndex = 0;

	mutable TArray<FQPClearanceData> mCachedClearanceData;
	/** The last walk of the graph's rebuild that came by. */
	uint32 mLastWalk = 0;
	TWeakObjectPtr<AQPBuildableRailroadTrack> mParts[2];
};
