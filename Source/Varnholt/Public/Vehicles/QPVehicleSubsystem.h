#pragma once

#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "Vehicles/TargetPointGrid.h"
#include "QPVehicleSubsystem.generated.h"

class AQPBuildableDockingStation;
class AQPDrivingTargetList;
class AQPSavedWheeledVehiclePath;
class AQPTargetPoint;
class AQPVehicle;
class AQPWheeledVehicle;
class AQPWheeledVehicleInfo;

/**
 * Knows all vehicles of the world, their routes, and those routes that players gave a name.
 *
 * On the server it gives physics only to vehicles near a player, and brings back trucks that have fallen out of the world. Clients
 * know the trucks and the named routes.
 */
UCLASS()
class VARNHOLT_API AQPVehicleSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Of the same truck, out of the depths. */
	static constexpr double SecondsBetweenRescues = 60;

	AQPVehicleSubsystem();
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	static AQPVehicleSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPVehicleSubsystem* Get(const UObject* worldContext);

	// Who there is. All come and go by themselves.

	void AddVehicle(AQPVehicle* vehicle);
	void RemoveVehicle(AQPVehicle* vehicle);
	const TArray<TObjectPtr<AQPVehicle>>& GetVehicles() const { return mVehicles; }
	void AddWheeledVehicle(AQPWheeledVehicleInfo* info);
	void RemoveWheeledVehicle(AQPWheeledVehicleInfo* info);
	void AddTargetList(AQPDrivingTargetList* list);
	void RemoveTargetList(AQPDrivingTargetList* list);
	const TArray<TObjectPtr<AQPDrivingTargetList>>& GetTargetLists() const { return mTargetLists; }
	void AddTargetPoint(AQPTargetPoint* point);
	/** The vehicles that went there go on to the next one. */
	UFUNCTION(BlueprintCallable)
	void RemoveTargetPoint(AQPTargetPoint* point, bool removeFromList);
	const FTargetPointGrid& GetTargetPlaces() const { return mTargetPlaces; }
	void AddDockingStation(AQPBuildableDockingStation* station);
	void RemoveDockingStation(AQPBuildableDockingStation* station);
	/** Whose docking area that is; null for nobody's. */
	AQPBuildableDockingStation* FindDockingStation(const FVector& location) const;
	/** A point that comes from a save, and will register. */
	void ExpectLoadedTargetPoint(AQPTargetPoint* point);
	/** All routes of the save stand: vehicles may follow them. */
	bool IsInitialized() const { return mIsInitialized; }

	// Routes (QPVehicleSubsystemRoutes.cpp). Server.

	/** After its points have changed: makes its path, and finds out anew what crosses it. Whoever follows it goes on. */
	void UpdateTargetList(AQPDrivingTargetList* list);
	/** Unless a truck follows it, or it has a name. */
	void DestroyUnusedTargetList(AQPDrivingTargetList* list);
	void FindVehiclesUsingPath(const AQPDrivingTargetList* list, TArray<AQPWheeledVehicleInfo*>& out_vehicles) const;
	UFUNCTION(BlueprintPure)
	int32 CalculateWheeledVehicleUserCount(const AQPDrivingTargetList* list) const;
	/** By that vehicle, or by any for null. */
	UFUNCTION(BlueprintPure)
	bool IsWheeledVehiclePathInUse(const AQPDrivingTargetList* list, const AQPWheeledVehicleInfo* info = nullptr) const;
	/** Centimetres from the point before, as the crow flies; 0 without a route. */
	UFUNCTION(BlueprintPure)
	float CalculateStraightDistanceFromPrevious(const AQPTargetPoint* point) const;
	/** Null for a route without a name. */
	AQPSavedWheeledVehiclePath* FindSavedPath(const AQPDrivingTargetList* list) const;
	/** Counts the trucks that follow them. */
	void UpdateSavedPaths();
	/** A finished route only. One that has a name gets the new one. */
	void SaveWheeledVehiclePath(const FString& pathName, AQPWheeledVehicleInfo* info);
	/** The route goes with its name, unless a truck follows it. */
	void UnsaveWheeledVehiclePath(AQPSavedWheeledVehiclePath* savedPath);

	// Also on clients.

	bool HasSavedPaths() const { return !mSavedPaths.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	bool IsPathNameTaken(const FString& pathName) const;
	/** Those whose names have all the words, for trucks of a class or of any. Appends. */
	void FindSavedWheeledVehiclePaths(const FString& textFilter, TSubclassOf<AQPWheeledVehicle> vehicleClass,
		AQPWheeledVehicleInfo* info, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const;

	// Trucks that wait for each other (QPVehicleSubsystemDeadlocks.cpp). Server.

	/** The one that may go on although others hold its way, so that a knot of them comes apart. */
	AQPWheeledVehicleInfo* GetTheChosenWheeledVehicle() const { return mTheChosenWheeledVehicle; }
	bool IsTheChosenWheeledVehicle(const AQPWheeledVehicleInfo* info) const { return info && info == mTheChosenWheeledVehicle; }
	/** The chosen one is through, or gives up. Nothing happens for others. */
	void ResetBeingTheChosenWheeledVehicle(AQPWheeledVehicleInfo* info);
	void ResetAllDeadlocks();

	// Near and far (QPVehicleSubsystem.cpp).

	/** Beyond that distance from all players, the vehicle loses its physics. It has to come nearer to get them back. */
	float GetEffectiveSimulationDistance(const AQPVehicle* vehicle) const;

protected:
	/** No truck of a knot has room to leave it. Once in five seconds at most. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnThereBeDeadlocks();

private:
	void Initialize();
	/** "Truck Station 3", which no other has. */
	FString FindStationName(const AQPBuildableDockingStation& station) const;

	// Crossings (QPVehicleSubsystemCrossings.cpp).

	/** Other routes whose vehicles would touch those of this one. */
	void FindCrossings(AQPDrivingTargetList* list);
	void SampleSegments(const AQPDrivingTargetList& list);
	void FindIntersectingTargets(AQPTargetPoint& target) const;
	/** After loading: puts each truck that drives itself where it was. */
	void AssignVehicleTargets();
	void AssignVehicleTarget(AQPWheeledVehicleInfo& info, AQPBuildableDockingStation* dock) const;

	void DetectDeadlocks();
	/** Lets it through if nobody stands or drives in its way. */
	bool TryToResolveEasyDeadlock(AQPWheeledVehicleInfo* info);

	void TickVehicleSimulation();
	/** Their eyes. */
	TArray<FVector> FindPlayers() const;
	/** Squared; very large while nobody plays. */
	static float FindClosestPlayerSq(const AQPVehicle* vehicle, const TArray<FVector>& players);
	/** Onto the ground, when it lies below it. */
	void TryRescueVehicle(AQPWheeledVehicleInfo* info);

	/** How many vehicles get a look in one frame. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxVehicleIterationsPerTick = 10;
	// The ones that had the last look.
	int32 mVehicleSimulationIndex = 0;
	int32 mRescueIndex = 0;

	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPVehicle>> mVehicles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPWheeledVehicleInfo>> mWheeledVehicles;
	/** The last one that was saved comes first. */
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPSavedWheeledVehiclePath>> mSavedPaths;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPDrivingTargetList>> mTargetLists;
	FTargetPointGrid mTargetPlaces;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPBuildableDockingStation>> mDockingStations;
	/** Until all of them have registered, or are gone. */
	TArray<TWeakObjectPtr<AQPTargetPoint>> mLoadedTargetPoints;
	bool mIsInitialized = false;
	UPROPERTY(Transient)
	TObjectPtr<AQPWheeledVehicleInfo> mTheChosenWheeledVehicle;
	int32 mNextDeadlockId = 0;
	// Seconds of the world.
	double mNextDeadlockCheckTime = 0;
	double mNextDeadlockNotifyTime = 0;
};
