#pragma once

#include "Delegates/Delegate.h"
#include "GameFramework/Actor.h"
#include "Railways/TrainSimulationData.h"
#include "QPTrainReplicationActor.generated.h"

class AQPRailroadVehicle;

/**
 * Tells clients near a train of its vehicles and of where they are. It moves with the train, which makes a new one whenever its vehicles
 * change; the longer the train, the farther off clients hear of it.
 */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActor : public AActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActor();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	const TArray<TObjectPtr<AQPRailroadVehicle>>& GetVehicles() const { return mVehicles; }
	/** Before it begins to play. Server. */
	void SetVehicles(const TArray<TObjectPtr<AQPRailroadVehicle>>& vehicles);
	const FTrainReplicatedSimulationData& GetLastServerSimulationState() const { return mLastServerSimulationState; }
	/** Server, after each frame's movement. */
	void SetServerSimulationState(const FTrainReplicatedSimulationData& state);
	/** Clients: there are other vehicles now. */
	TMulticastDelegate<void()> mOnVehiclesChanged;

	/** For the replication driver: vehicles are sent to whoever gets their train's. Server. */
	static TMulticastDelegate<void(AQPTrainReplicationActor*)> OnTrainReplicationActorAdded;
	static TMulticastDelegate<void(AQPTrainReplicationActor*)> OnTrainReplicationActorRemoved;

protected:
	UFUNCTION()
	void OnRep_Vehicles() { mOnVehiclesChanged.Broadcast(); }
	UFUNCTION()
	void OnRep_LastServerSimulationState();

	UPROPERTY(ReplicatedUsing = OnRep_Vehicles)
	TArray<TObjectPtr<AQPRailroadVehicle>> mVehicles;
	UPROPERTY(ReplicatedUsing = OnRep_LastServerSimulationState)
	FTrainReplicatedSimulationData mLastServerSimulationState;
};

/** Up to 10 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorShort : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorShort() { NetCullDistanceSquared = FMath::Square(96'000.f); }
};

/** Up to 20. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorMedium : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorMedium() { NetCullDistanceSquared = FMath::Square(112'000.f); }
};

/** Up to 30. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorLong() { NetCullDistanceSquared = FMath::Square(128'000.f); }
};

/** More. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorVeryLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorVeryLong() { NetCullDistanceSquared = FMath::Square(240'000.f); }
};
