#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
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
 * Lists all vehicles of the world, their routes, and the routes that players have saved under a name.
 *
 * The server gives physics only to vehicles near a player. Clients only know the trucks and the named routes.
 */
UCLASS()
class VARNHOLT_API AQPVehicleSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	/** Seconds between two checks whether a truck has fallen through the ground and has to be moved back. */
	static constexpr double SecondsBetweenRescues = 60;

	AQPVehicleSubsystem();
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }

	static AQPVehicleSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPVehicleSubsystem* Get(const UObject* worldContext);

	// Registry. All objects register and unregister themselves.

	void AddVehicle(AQPVehicle* vehicle);
	void RemoveVehicle(AQPVehicle* vehicle);
	const TArray<TObjectPtr<AQPVehicle>>& GetVehicles() const { return mVehicles; }
	void AddWheeledVehicle(AQPWheeledVehicleInfo* info);
	void RemoveWheeledVehicle(AQPWheeledVehicleInfo* info);
	void AddTargetList(AQPDrivingTargetList* list);
	void RemoveTargetList(AQPDrivingTargetList* list);
	const TArray<TObjectPtr<AQPDrivingTargetList>>& GetTargetLists() const { return mTargetLists; }
	void AddTargetPoint(AQPTargetPoint* point);
	/** With removeFromList, also removes the point from its route. Vehicles then continue to the next point. */
	UFUNCTION(BlueprintCallable)
	void RemoveTargetPoint(AQPTargetPoint* point, bool removeFromList);
	const FTargetPointGrid& GetTargetPlaces() const { return mTargetPlaces; }
	void AddDockingStation(AQPBuildableDockingStation* station);
	void RemoveDockingStation(AQPBuildableDockingStation* station);
	/** Returns the station whose docking area contains the location. Null if there is none. */
	AQPBuildableDockingStation* FindDockingStation(const FVector& location) const;
	/** Called for each point of a loaded save, before the point registers itself with AddTargetPoint. */
	void ExpectLoadedTargetPoint(AQPTargetPoint* point);
	/** True once all route points of a loaded save have registered. Vehicles can follow their routes from then on. */
	bool IsInitialized() const { return mIsInitialized; }

	// Routes (QPVehicleSubsystemRoutes.cpp), server only

	/** Updates the spline and the crossings of a route. Has to be called after its points have changed. */
	void UpdateTargetList(AQPDrivingTargetList* list);
	/** Destroys the route, unless a truck uses it or it has a name. */
	void DestroyUnusedTargetList(AQPDrivingTargetList* list);
	void FindVehiclesUsingPath(const AQPDrivingTargetList* list, TArray<AQPWheeledVehicleInfo*>& out_vehicles) const;
	UFUNCTION(BlueprintPure)
	int32 CalculateWheeledVehicleUserCount(const AQPDrivingTargetList* list) const;
	/** Returns true if the vehicle `info` uses the route. If `info` is null, returns true if any vehicle uses it. */
	UFUNCTION(BlueprintPure)
	bool IsWheeledVehiclePathInUse(const AQPDrivingTargetList* list, const AQPWheeledVehicleInfo* info = nullptr) const;
	/** Returns the straight distance from the previous point, in cm. 0 without a route. */
	UFUNCTION(BlueprintPure)
	float CalculateStraightDistanceFromPrevious(const AQPTargetPoint* point) const;
	/** Null for a route without a name. */
	AQPSavedWheeledVehiclePath* FindSavedPath(const AQPDrivingTargetList* list) const;
	/** Updates the number of trucks that use each named route. */
	void UpdateSavedPaths();
	/** Saves the truck's route under a name, or renames it. Does nothing if the route is not finished. */
	void SaveWheeledVehiclePath(const FString& pathName, AQPWheeledVehicleInfo* info);
	/** Removes the name. Also destroys the route, unless a truck uses it. */
	void UnsaveWheeledVehiclePath(AQPSavedWheeledVehiclePath* savedPath);

	// Named routes, also available on clients

	bool HasSavedPaths() const { return !mSavedPaths.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	bool IsPathNameTaken(const FString& pathName) const;
	/** Appends the named routes whose names contain all words of textFilter. Null as vehicleClass means all classes. */
	void FindSavedWheeledVehiclePaths(const FString& textFilter, TSubclassOf<AQPWheeledVehicle> vehicleClass,
		AQPWheeledVehicleInfo* info, TArray<AQPSavedWheeledVehiclePath*>& out_paths) const;

	// Deadlocks (QPVehicleSubsystemDeadlocks.cpp), server only

	/** Truck that may drive on to end a deadlock, although other trucks have claimed its target. Null if there is none. */
	AQPWheeledVehicleInfo* GetTheChosenWheeledVehicle() const { return mTheChosenWheeledVehicle; }
	bool IsTheChosenWheeledVehicle(const AQPWheeledVehicleInfo* info) const { return info && info == mTheChosenWheeledVehicle; }
	/** Called when the chosen truck has passed the others or cannot drive on. Does nothing for other trucks. */
	void ResetBeingTheChosenWheeledVehicle(AQPWheeledVehicleInfo* info);
	void ResetAllDeadlocks();

	// Simulation distance (QPVehicleSubsystem.cpp)

	/** Returns the distance to the nearest player, in cm, beyond which the vehicle has no physics. */
	float GetEffectiveSimulationDistance(const AQPVehicle* vehicle) const;

protected:
	/** Event for Blueprints. Called if trucks block each other and none of them can continue. Not called again within five seconds. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnThereBeDeadlocks();

private:
	void Initialize();
	/** Returns a unique name such as "Truck Station 3". */
	FString FindStationName(const AQPBuildableDockingStation& station) const;

	// Crossings (QPVehicleSubsystemCrossings.cpp)

	/** Finds the points of other routes at which vehicles would touch the vehicles on this route. */
	void FindCrossings(AQPDrivingTargetList* list);
	/** Updates the samples of all points on the route. Returns false if they are the same as before. */
	bool SampleSegments(const AQPDrivingTargetList& list);
	void FindIntersectingTargets(AQPTargetPoint& target) const;
	/** Called after loading. Puts each self-driving truck back to its saved place on the route, and sets its next target. */
	void AssignVehicleTargets();
	void AssignVehicleTarget(AQPWheeledVehicleInfo& info, AQPBuildableDockingStation* dock) const;

	void DetectDeadlocks();
	/** If nothing stands or drives in the truck's way, lets the truck drive on and returns true. Otherwise returns false. */
	bool TryToResolveEasyDeadlock(AQPWheeledVehicleInfo* info);

	void TickVehicleSimulation();
	/** Returns the camera locations of all players. */
	TArray<FVector> FindPlayers() const;
	/** Returns the squared distance to the closest player. Very large if there is no player. */
	static float FindClosestPlayerSq(const AQPVehicle* vehicle, const TArray<FVector>& players);
	/** Moves the truck onto the ground if the truck has fallen through it. */
	void TryRescueVehicle(AQPWheeledVehicleInfo* info);

	/** Maximum number of vehicles per frame whose distance to the players is checked. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxVehicleIterationsPerTick = 10;
	// Index of the last checked vehicle in mVehicles (for its distance to the players) and in mWheeledVehicles (for TryRescueVehicle)
	int32 mVehicleSimulationIndex = 0;
	int32 mRescueIndex = 0;

	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPVehicle>> mVehicles;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPWheeledVehicleInfo>> mWheeledVehicles;
	/** Named routes, the latest one first. */
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<AQPSavedWheeledVehiclePath>> mSavedPaths;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPDrivingTargetList>> mTargetLists;
	FTargetPointGrid mTargetPlaces;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPBuildableDockingStation>> mDockingStations;
	/** Points of a loaded save that have not registered yet. IsInitialized() stays false until all of them have registered. */
	TArray<TWeakObjectPtr<AQPTargetPoint>> mLoadedTargetPoints;
	bool mIsInitialized = false;
	UPROPERTY(Transient)
	TObjectPtr<AQPWheeledVehicleInfo> mTheChosenWheeledVehicle;
	int32 mNextDeadlockId = 0;
	// World times in seconds
	double mNextDeadlockCheckTime = 0;
	double mNextDeadlockNotifyTime = 0;
};
