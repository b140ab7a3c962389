#pragma once

#include "Framework/QPSubsystem.h"
#include "Railways/ChangedTrackEnds.h"
#include "Railways/RailroadTrackPosition.h"
#include "Railways/TrackGraph.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPRailroadSubsystem.generated.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadStation;
class AQPBuildableRailroadSwitchControl;
class AQPBuildableTrainPlatformCargo;
class AQPRailroadVehicle;
class AQPTrain;
class AQPTrainScheduler;
class AQPTrainStationIdentifier;
class UQPCircuitConnectionComponent;
struct FQPRailroadBlockReservation;

/** Two trains met so hard that both derail, as soon as the world around them is there. */
struct FPendingTrainCollisionEvent
{
	FVector Location;
	/** The one that moved, and the one that was hit. */
	TWeakObjectPtr<AQPRailroadVehicle> Vehicle;
	TWeakObjectPtr<AQPRailroadVehicle> OtherVehicle;
	/** Of their trains, before. */
	float Velocity = 0;
	float OtherVelocity = 0;
};

/**
 * Knows all tracks, trains and stations of the world, and lets the trains run.
 *
 * At the server it sorts the tracks into graphs, and these into signal blocks; both are brought up to date once a frame, for those
 * graphs alone in which something changed. Then trains look ahead, drivers steer, the scheduler opens signals, and all trains move.
 * Clients move the trains they know of in the same way, and correct them by what they hear.
 */
UCLASS()
class VARNHOLT_API AQPRailroadSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	enum class EDecouplingPolicy : uint8
	{
		EDP_KeepFirst = 1,
		EDP_KeepSecond = 2
	};

	struct FRailroadHitResult
	{
		/** The share of the way, 1 without a hit. */
		float Time = 1;
		AQPRailroadVehicle* Vehicle = nullptr;
	};

	AQPRailroadSubsystem();

	/** Null until it is there, which may be late at clients. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPRailroadSubsystem* Get(const UObject* worldContext);
	static AQPRailroadSubsystem* Get(const UWorld* world);

	/** Server, once, before a save is loaded. */
	void Init();
	void Serialize(FArchive& archive) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** The whole order of a railway's frame. */
	void Tick(float dt) override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Mends what a save has lost, and tells stations and vehicles to whom they belong (QPRailroadSubsystemLoading.cpp). */
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** For those who look for mistakes (QPRailroadSubsystemDebug.cpp). */
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	// Positions.

	/**
	 * Moves a position along the rails, as switches stand: forwards when the distance is positive. It stops that far before the end of a
	 * line, and the answer is false.
	 *
	 * @param out_moved   all of the distance or, where it stopped, what of it was done when it came to the last track
	 */
	static bool MoveTrackPosition(FRailroadTrackPosition& inout_position, float delta, float& out_moved, float endStop = 0.f);

	// Tracks and their graphs (QPRailroadTrackGraphs.cpp).

	void AddTrack(AQPBuildableRailroadTrack* track);
	void RemoveTrack(AQPBuildableRailroadTrack* track);
	/** It has lost a neighbour, or its whole track. */
	void OnTrackEndChanged(UQPRailroadTrackConnectionComponent* end);
	UQPPowerConnectionComponent* GetThirdRailForTrack(const AQPBuildableRailroadTrack* track) const;
	UQPPowerConnectionComponent* GetThirdRailForTrackGraph(int32 graphID) const;
	const TMap<int32, FTrackGraph>& GetTrackGraphs() const { return mTrackGraphs; }
	void Debug_MarkAllGraphsAsChanged();
	void Debug_MarkAllGraphsForFullRebuild();

	// Signals (QPRailroadSignalBlocks.cpp). Server.

	void AddSignal(AQPBuildableRailroadSignal* signal);
	void RemoveSignal(AQPBuildableRailroadSignal* signal);

	// The colours of signal blocks, while somebody wants to see them (QPRailroadBlockVisualization.cpp).

	void EnableBlockVisualization(UObject* requester);
	void DisableBlockVisualization(UObject* requester);
	void ToggleBlockVisualizationAlways(bool isOn);
	FLinearColor GetBlockVisualizationColor(int32 blockID) const;

	// Trains.

	UFUNCTION(BlueprintCallable)
	void GetAllTrains(TArray<AQPTrain*>& out_trains) const;
	/** Those on that graph. Appends. */
	UFUNCTION(BlueprintCallable)
	void GetTrains(int32 trackID, TArray<AQPTrain*>& out_trains) const;
	/** Null at clients. */
	AQPTrainScheduler* GetTrainScheduler() const { return mTrainScheduler; }

	// Searches for a way (RailroadNavigation.cpp).

	/** Whether a train may begin one in this frame. */
	bool CanSearchPath() const { return mNumEndsSearched < mMaxEndsSearched; }
	/**
	 * Tells what one has cost, and which ends it has found not to lead to the goal: the next train that asks from there is answered at
	 * once, until tracks or signals change.
	 */
	void OnPathSearched(const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals,
		const TArray<const UQPRailroadTrackConnectionComponent*>& ends, bool isUnreachable);
	bool IsKnownUnreachable(const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals,
		const UQPRailroadTrackConnectionComponent* from) const;

	// How vehicles become trains (QPRailroadTrainAssembly.cpp). Server.

	void AddRailroadVehicle(AQPRailroadVehicle* vehicle);
	void RemoveRailroadVehicle(AQPRailroadVehicle* vehicle);
	/** The other vehicle's train becomes a part of the parent's. */
	void CoupleTrains(AQPRailroadVehicle* parentVehicle, AQPRailroadVehicle* otherVehicle);
	void DecoupleTrains(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* secondVehicle, EDecouplingPolicy policy);
	/** Between the middles of two vehicles that are coupled. */
	static float GetCouplingDistance(float lengthA, float lengthB) { return (lengthA + lengthB) * 0.5f; }
	/** A derailed one gets none. */
	void ReconnectTrainToThirdRail(AQPTrain* train);
	/** By their names. */
	UFUNCTION(BlueprintCallable)
	static void SortTrains(UPARAM(ref) TArray<AQPTrain*>& trains);
	/** Its only hidden link shall be that one. A link that is right already is not touched: power would be out for a moment. */
	static void JoinThirdRail(UQPCircuitConnectionComponent* connection, UQPCircuitConnectionComponent* thirdRail);
	/** A collision that derails them. Server. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnTrainsCollided(AQPTrain* train, AQPTrain* otherTrain);

	// Stations (QPRailroadStations.cpp).

	void AddTrainStation(AQPBuildableRailroadStation* station);
	void RemoveTrainStation(AQPBuildableRailroadStation* station);
	/** It stands on another graph now. */
	void UpdateTrainStation(AQPBuildableRailroadStation* station);
	UFUNCTION(BlueprintCallable)
	void GetAllTrainStations(TArray<AQPTrainStationIdentifier*>& out_stations) const;
	/** Those on that graph. Appends. */
	UFUNCTION(BlueprintCallable)
	void GetTrainStations(int32 trackID, TArray<AQPTrainStationIdentifier*>& out_stations) const;
	void RefreshPlatformPowerConnectionsFromStation(
		AQPBuildableRailroadStation* station, UQPCircuitConnectionComponent* connection);
	void UpdateCargoPlatformPowerConnection(int32 graphID, AQPBuildableTrainPlatformCargo* platform);

private:
	// Loading.

	void ConnectLoadedStations();
	void ConnectLoadedTrains();
	/** Trains were of the native class once. */
	void MigrateTrains();

	// For those who look for mistakes.

	void Debug_DisplayStations(UCanvas* canvas) const;
	void Debug_DisplayTrains(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) const;
	void Debug_DisplayTrackGraphs(UCanvas* canvas) const;
	void Debug_DrawSignalBlocks(UCanvas* canvas) const;
	void Debug_DrawReservations(UCanvas* canvas) const;

	// Track graphs.

	void AddTrackToGraph(AQPBuildableRailroadTrack* track, int32 graphID);
	void RemoveTrackFromGraph(AQPBuildableRailroadTrack* track);
	int32 CreateTrackGraph();
	void RemoveTrackGraph(int32 graphID);
	void MergeTrackGraphs(int32 first, int32 second);
	/** Parts it where tracks do not reach each other any more. */
	void RebuildTrackGraph(int32 graphID);
	/** As far as no walk of the same number has come by. */
	TArray<AQPBuildableRailroadTrack*> FindReachableTracks(AQPBuildableRailroadTrack* first);
	void TickTrackGraphs(float dt);
	void Debug_RebuildAtIntervals(float dt);
	void TakeSignalBlocksOfChangedGraphs(TArray<TSharedPtr<FQPRailroadBlockReservation>>& out_formerReservations,
		TArray<TSharedPtr<FQPRailroadSignalBlock>>& out_remainingBlocks);
	/** Answers which of those that are left have changed. */
	TArray<int32> RebuildChangedGraphs();
	void MarkGraphAsChanged(int32 graphID);
	/** They learn on which graph they stand, and get its power. */
	void UpdateGraphsOfTrainsAndStations();

	// Signal blocks.

	/** For the tracks that have none. */
	void RebuildSignalBlocks(int32 graphID);
	// Such blocks end when the graph is brought up to date.
	static void EndSignalBlock(const AQPBuildableRailroadTrack* track);
	/** On all sides of the joint. */
	static void EndSignalBlocksAround(const UQPRailroadTrackConnectionComponent* end);
	static void EndSignalBlocksAround(const AQPBuildableRailroadSignal* signal);
	static void EndAllSignalBlocks(const FTrackGraph& graph);
	TArray<AQPBuildableRailroadSignal*> FindSignals(const TArray<AQPBuildableRailroadTrack*>& tracks);
	/** With all tracks that trains reach from that signal on without meeting another. */
	void FillSignalBlock(const TSharedPtr<FQPRailroadSignalBlock>& block, const AQPBuildableRailroadSignal* firstSignal);

	/** Signals wait there for whoever lays it anew. */
	void LeaveSignals(const AQPBuildableRailroadTrack* track);
	void JoinLeftSignals(const AQPBuildableRailroadTrack* track);

	void TickBlockVisualization();

	// Trains as they move (QPRailroadTrainMovement.cpp)...

	void TickTrainDriving(float dt);
	void PreTickTrainMovement(float dt);
	void TickTrainMovement(float dt);
	void PostTickTrainMovement(float dt);
	void UpdateSimulationData(AQPTrain* train);
	void FindNearTrains();
	/** The speed that a client's train needs beside its own to come to where the server has it. */
	float CorrectClientTrain(AQPTrain* train, float dt) const;
	void MoveTrain(AQPTrain* train, float distance, float dt);
	/** The one in front, as far as it can. Shortens the distance for those behind it. */
	FRailroadTrackPosition MoveLeadVehicle(AQPTrain* train, AQPRailroadVehicle* vehicle, float& inout_distance, float dt);

	// ... meet (QPRailroadCollisions.cpp)...

	static FRailroadHitResult SolveVehicleCollisions(const AQPTrain* train, const AQPRailroadVehicle* vehicle,
		const FRailroadTrackPosition& start, const FRailroadTrackPosition& end, float distance);
	void OnTrainHit(AQPTrain* train, AQPRailroadVehicle* vehicle, const FRailroadHitResult& hit);
	void TickPendingCollisions();

	// ... and part.

	AQPTrain* CreateTrain(AQPRailroadVehicle* vehicle);
	AQPTrain* SpawnTrain(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle);
	void RemoveTrain(AQPTrain* train);

	// Names of stations.

	void InitializeStationNames();
	FText GenerateStationName() const;
	bool IsStationNameAvailable(const FString& name) const;
	void PurgeInvalidStationsFromTimeTables();

	/** For content: no road of the module reads these two. */
	UPROPERTY(EditDefaultsOnly)
	float mConnectDistance = 200;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildableRailroadSwitchControl> mSwitchControlClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPTrain> mTrainClass;
	/** How far players see the colours of blocks. */
	UPROPERTY(EditDefaultsOnly)
	float mBlockVisualizationDistance = 30000;
	UPROPERTY(EditDefaultsOnly)
	TArray<FLinearColor> mBlockVisualizationColors;
	/** A client's train that is farther off jumps to where the server has it. */
	UPROPERTY(EditDefaultsOnly)
	float mClientSimulationResetDistance = 3000;
	/** How quickly others follow the server's. */
	float mClientVelocityCorrectionFactor = 0.5f;
	float mClientPositionCorrectionFactor = 0.8f;

	int32 mTrackGraphIDCounter = 0;
	UPROPERTY(Transient)
	TArray<FString> mStationNames;
	/** Every machine. */
	TArray<TWeakObjectPtr<AQPBuildableRailroadTrack>> mTracks;
	UPROPERTY(Transient)
	TMap<int32, FTrackGraph> mTrackGraphs;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPTrainStationIdentifier>> mTrainStationIdentifiers;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPTrain>> mTrains;
	TArray<FPendingTrainCollisionEvent> mPendingCollisions;
	/** Those that stand without any track. */
	TArray<TWeakObjectPtr<AQPBuildableRailroadSignal>> mLeftSignals;
	/** Ends of tracks that searches came to in this frame. The last search may go beyond the limit. */
	static constexpr int32 mMaxEndsSearched = 4000;
	int32 mNumEndsSearched = 0;
	/** By the goal, and whether signals are ignored. They are never looked into. */
	TMap<TPair<const UQPRailroadTrackConnectionComponent*, bool>, TSet<const UQPRailroadTrackConnectionComponent*>>
		mUnreachableEnds;
	/** Since the graphs were brought up to date. */
	FChangedTrackEnds mChangedEnds;
	UPROPERTY(Transient)
	TObjectPtr<AQPTrainScheduler> mTrainScheduler;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UObject>> mBlockVisualizationRequesters;
	bool mBlockVisualizationAlways = false;
	/** Tracks remember the last walk that came by. */
	uint32 mWalk = 0;
};
