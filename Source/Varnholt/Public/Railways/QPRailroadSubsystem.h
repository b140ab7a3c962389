#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Railways/ChangedTrackEnds.h"
#include "Railways/RailroadTrackPosition.h"
#include "Railways/TrackGraph.h"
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

/** A collision that derails two trains. The trains derail as soon as the world around them is loaded. */
struct FPendingTrainCollisionEvent
{
	FVector Location;
	/** The vehicle that has hit the other one. */
	TWeakObjectPtr<AQPRailroadVehicle> Vehicle;
	/** The vehicle that was hit. */
	TWeakObjectPtr<AQPRailroadVehicle> OtherVehicle;
	/** Velocities of the two trains before the collision. */
	float Velocity = 0;
	float OtherVelocity = 0;
};

/**
 * Manages all tracks, trains and stations of the world, and moves the trains.
 *
 * The server sorts the tracks into graphs, and divides each graph into signal blocks. Clients also move their trains, and correct the
 * positions with data from the server.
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
		/** Fraction of the vehicle's movement after which it hits the other vehicle. 1 without a hit. */
		float Time = 1;
		AQPRailroadVehicle* Vehicle = nullptr;
	};

	AQPRailroadSubsystem();

	/** Null until the subsystem exists, which may take a while on clients. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPRailroadSubsystem* Get(const UObject* worldContext);
	static AQPRailroadSubsystem* Get(const UWorld* world);

	/** Called once on the server, before a save is loaded. */
	void Init();
	void Serialize(FArchive& archive) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Updates the tracks and moves all trains. */
	void Tick(float dt) override;
	bool ShouldSave_Implementation() const override { return true; }
	/** Connects the loaded stations and trains, and removes invalid data (QPRailroadSubsystemLoading.cpp). */
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** Debug output (QPRailroadSubsystemDebug.cpp). */
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	// Track positions

	/**
	 * Moves a position along the rails, following the switches. Stops endStop cm before the end of a line, and returns false.
	 *
	 * @param out_moved   Moved distance. At the end of a line, only the distance to the beginning of the last track.
	 */
	static bool MoveTrackPosition(FRailroadTrackPosition& inout_position, float delta, float& out_moved, float endStop = 0.f);

	// Tracks and their graphs (QPRailroadTrackGraphs.cpp)

	void AddTrack(AQPBuildableRailroadTrack* track);
	void RemoveTrack(AQPBuildableRailroadTrack* track);
	/** Called when a track end is no longer connected to a neighbor, or when its track was removed. */
	void OnTrackEndChanged(UQPRailroadTrackConnectionComponent* end);
	UQPPowerConnectionComponent* GetThirdRailForTrack(const AQPBuildableRailroadTrack* track) const;
	UQPPowerConnectionComponent* GetThirdRailForTrackGraph(int32 graphID) const;
	const TMap<int32, FTrackGraph>& GetTrackGraphs() const { return mTrackGraphs; }
	void Debug_MarkAllGraphsAsChanged();
	void Debug_MarkAllGraphsForFullRebuild();

	// Signals (QPRailroadSignalBlocks.cpp), server only

	void AddSignal(AQPBuildableRailroadSignal* signal);
	void RemoveSignal(AQPBuildableRailroadSignal* signal);

	// Colors of signal blocks. They are shown as long as at least one requester has enabled them (QPRailroadBlockVisualization.cpp).

	void EnableBlockVisualization(UObject* requester);
	void DisableBlockVisualization(UObject* requester);
	void ToggleBlockVisualizationAlways(bool isOn);
	FLinearColor GetBlockVisualizationColor(int32 blockID) const;

	// Trains

	UFUNCTION(BlueprintCallable)
	void GetAllTrains(TArray<AQPTrain*>& out_trains) const;
	/** Appends the trains on one track graph. */
	UFUNCTION(BlueprintCallable)
	void GetTrains(int32 trackID, TArray<AQPTrain*>& out_trains) const;
	/** Null on clients. */
	AQPTrainScheduler* GetTrainScheduler() const { return mTrainScheduler; }

	// Path searches (RailroadNavigation.cpp)

	/** Returns true if another search may begin in this frame. */
	bool CanSearchPath() const { return mNumEndsSearched < mMaxEndsSearched; }
	/** If isUnreachable is true, later searches for `goal` from `ends` fail immediately, until tracks or signals change. */
	void OnPathSearched(const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals,
		const TArray<const UQPRailroadTrackConnectionComponent*>& ends, bool isUnreachable);
	bool IsKnownUnreachable(const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals,
		const UQPRailroadTrackConnectionComponent* from) const;

	// Assembling vehicles into trains (QPRailroadTrainAssembly.cpp), server only

	void AddRailroadVehicle(AQPRailroadVehicle* vehicle);
	void RemoveRailroadVehicle(AQPRailroadVehicle* vehicle);
	/** Merges the train of the other vehicle into the parent's train. */
	void CoupleTrains(AQPRailroadVehicle* parentVehicle, AQPRailroadVehicle* otherVehicle);
	void DecoupleTrains(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* secondVehicle, EDecouplingPolicy policy);
	/** Distance between the centers of two coupled vehicles. */
	static float GetCouplingDistance(float lengthA, float lengthB) { return (lengthA + lengthB) * 0.5f; }
	/** Connects the train to the third rail of its track graph. A derailed train gets no power. */
	void ReconnectTrainToThirdRail(AQPTrain* train);
	/** Sorts the trains by name. */
	UFUNCTION(BlueprintCallable)
	static void SortTrains(UPARAM(ref) TArray<AQPTrain*>& trains);
	/** Links `connection` invisibly to this third rail only. An existing link to it stays, because a new one would interrupt the power. */
	static void JoinThirdRail(UQPCircuitConnectionComponent* connection, UQPCircuitConnectionComponent* thirdRail);
	/** Called on the server for a collision that derails both trains. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnTrainsCollided(AQPTrain* train, AQPTrain* otherTrain);

	// Stations (QPRailroadStations.cpp)

	void AddTrainStation(AQPBuildableRailroadStation* station);
	void RemoveTrainStation(AQPBuildableRailroadStation* station);
	/** Updates the track graph ID of a station, and connects the station to the power supply of this graph. */
	void UpdateTrainStation(AQPBuildableRailroadStation* station);
	UFUNCTION(BlueprintCallable)
	void GetAllTrainStations(TArray<AQPTrainStationIdentifier*>& out_stations) const;
	/** Appends the stations on one track graph. */
	UFUNCTION(BlueprintCallable)
	void GetTrainStations(int32 trackID, TArray<AQPTrainStationIdentifier*>& out_stations) const;
	void RefreshPlatformPowerConnectionsFromStation(
		AQPBuildableRailroadStation* station, UQPCircuitConnectionComponent* connection);
	void UpdateCargoPlatformPowerConnection(int32 graphID, AQPBuildableTrainPlatformCargo* platform);

private:
	// Repairs after a save was loaded

	void ConnectLoadedStations();
	void ConnectLoadedTrains();
	/** Replaces trains from old saves, which have the native class, by trains of mTrainClass. */
	void MigrateTrains();

	// Debug output

	void Debug_DisplayStations(UCanvas* canvas) const;
	void Debug_DisplayTrains(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) const;
	void Debug_DisplayTrackGraphs(UCanvas* canvas) const;
	void Debug_DrawSignalBlocks(UCanvas* canvas) const;
	void Debug_DrawReservations(UCanvas* canvas) const;

	// Track graphs

	void AddTrackToGraph(AQPBuildableRailroadTrack* track, int32 graphID);
	void RemoveTrackFromGraph(AQPBuildableRailroadTrack* track);
	int32 CreateTrackGraph();
	void RemoveTrackGraph(int32 graphID);
	void MergeTrackGraphs(int32 first, int32 second);
	/** Moves tracks to new graphs if they are no longer connected with the others. */
	void RebuildTrackGraph(int32 graphID);
	/** Returns all tracks that are connected to `first`, except those that the current traversal (mWalk) has already visited. */
	TArray<AQPBuildableRailroadTrack*> FindReachableTracks(AQPBuildableRailroadTrack* first);
	void TickTrackGraphs(float dt);
	void Debug_RebuildAtIntervals(float dt);
	void TakeSignalBlocksOfChangedGraphs(TArray<TSharedPtr<FQPRailroadBlockReservation>>& out_formerReservations,
		TArray<TSharedPtr<FQPRailroadSignalBlock>>& out_remainingBlocks);
	/** Rebuilds outdated track graphs and signal blocks. Returns the IDs of the changed graphs. */
	TArray<int32> RebuildChangedGraphs();
	void MarkGraphAsChanged(int32 graphID);
	/** Updates the track graph ID and the power of all trains and stations. */
	void UpdateGraphsOfTrainsAndStations();

	// Signal blocks

	/** Creates signal blocks for the tracks that have none. */
	void RebuildSignalBlocks(int32 graphID);
	// These functions mark blocks as out of date. The next update of their graph removes them.
	static void EndSignalBlock(const AQPBuildableRailroadTrack* track);
	/** Marks the blocks of all tracks that meet at the connection as out of date. */
	static void EndSignalBlocksAround(const UQPRailroadTrackConnectionComponent* end);
	static void EndSignalBlocksAround(const AQPBuildableRailroadSignal* signal);
	static void EndAllSignalBlocks(const FTrackGraph& graph);
	TArray<AQPBuildableRailroadSignal*> FindSignals(const TArray<AQPBuildableRailroadTrack*>& tracks);
	/** Adds all tracks that trains reach from the signal without passing another signal. */
	void FillSignalBlock(const TSharedPtr<FQPRailroadSignalBlock>& block, const AQPBuildableRailroadSignal* firstSignal);

	/** Stores signals that have no other track than `track`, which is being removed. JoinLeftSignals connects them to a new track. */
	void LeaveSignals(const AQPBuildableRailroadTrack* track);
	void JoinLeftSignals(const AQPBuildableRailroadTrack* track);

	void TickBlockVisualization();

	// Train movement (QPRailroadTrainMovement.cpp)

	void TickTrainDriving(float dt);
	void PreTickTrainMovement(float dt);
	void TickTrainMovement(float dt);
	void PostTickTrainMovement(float dt);
	void UpdateSimulationData(AQPTrain* train);
	void FindNearTrains();
	/** Client: returns the speed that has to be added so that the train approaches its location on the server. */
	float CorrectClientTrain(AQPTrain* train, float dt) const;
	void MoveTrain(AQPTrain* train, float distance, float dt);
	/** Returns the leading vehicle's position after it has moved by inout_distance. If it has to stop earlier, reduces inout_distance. */
	FRailroadTrackPosition MoveLeadVehicle(AQPTrain* train, AQPRailroadVehicle* vehicle, float& inout_distance, float dt);

	// Collisions (QPRailroadCollisions.cpp)

	static FRailroadHitResult SolveVehicleCollisions(const AQPTrain* train, const AQPRailroadVehicle* vehicle,
		const FRailroadTrackPosition& start, const FRailroadTrackPosition& end, float distance);
	void OnTrainHit(AQPTrain* train, AQPRailroadVehicle* vehicle, const FRailroadHitResult& hit);
	void TickPendingCollisions();

	// Creating and removing trains

	AQPTrain* CreateTrain(AQPRailroadVehicle* vehicle);
	AQPTrain* SpawnTrain(AQPRailroadVehicle* firstVehicle, AQPRailroadVehicle* lastVehicle);
	void RemoveTrain(AQPTrain* train);

	// Station names

	void InitializeStationNames();
	FText GenerateStationName() const;
	bool IsStationNameAvailable(const FString& name) const;
	void PurgeInvalidStationsFromTimeTables();

	/** mConnectDistance and mSwitchControlClass are used only by Blueprints, not by native code. */
	UPROPERTY(EditDefaultsOnly)
	float mConnectDistance = 200;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildableRailroadSwitchControl> mSwitchControlClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPTrain> mTrainClass;
	/** Distance up to which players see the colors that mark signal blocks, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mBlockVisualizationDistance = 30000;
	UPROPERTY(EditDefaultsOnly)
	TArray<FLinearColor> mBlockVisualizationColors;
	/** Maximum distance between a client's train and its server location, in cm. Beyond it, the train jumps to the server location. */
	UPROPERTY(EditDefaultsOnly)
	float mClientSimulationResetDistance = 3000;
	/** Fraction of the difference to the server's velocity that a client's train corrects per second. */
	float mClientVelocityCorrectionFactor = 0.5f;
	/** Fraction of the distance to the server location that a client's train corrects per second. */
	float mClientPositionCorrectionFactor = 0.8f;

	int32 mTrackGraphIDCounter = 0;
	UPROPERTY(Transient)
	TArray<FString> mStationNames;
	/** Filled on server and clients. */
	TArray<TWeakObjectPtr<AQPBuildableRailroadTrack>> mTracks;
	UPROPERTY(Transient)
	TMap<int32, FTrackGraph> mTrackGraphs;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPTrainStationIdentifier>> mTrainStationIdentifiers;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPTrain>> mTrains;
	TArray<FPendingTrainCollisionEvent> mPendingCollisions;
	/** Signals that have lost all their tracks. */
	TArray<TWeakObjectPtr<AQPBuildableRailroadSignal>> mLeftSignals;
	/** Maximum number of connections that path searches visit in a frame. The last search of a frame may exceed the maximum. */
	static constexpr int32 mMaxEndsSearched = 4000;
	/** Number of connections that path searches have visited in this frame. */
	int32 mNumEndsSearched = 0;
	/** Connections from which a goal cannot be reached, by goal. The bool is true if signals are ignored. Never dereferenced. */
	TMap<TPair<const UQPRailroadTrackConnectionComponent*, bool>, TSet<const UQPRailroadTrackConnectionComponent*>>
		mUnreachableEnds;
	/** Connections that have changed since the last update of the graphs. */
	FChangedTrackEnds mChangedEnds;
	UPROPERTY(Transient)
	TObjectPtr<AQPTrainScheduler> mTrainScheduler;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UObject>> mBlockVisualizationRequesters;
	bool mBlockVisualizationAlways = false;
	/** ID of the latest search in the track graph. Visited objects store it, so that none is visited twice. */
	uint32 mWalk = 0;
};
