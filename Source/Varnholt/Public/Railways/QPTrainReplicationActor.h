#pragma once

#include "Delegates/Delegate.h"
#include "GameFramework/Actor.h"
#include "Railways/TrainSimulationData.h"
#include "QPTrainReplicationActor.generated.h"

class AQPRailroadVehicle;

/**
 * Replicates the vehicles and the position of a train to clients nearby.
 *
 * This actor moves with the train. The train creates a new actor whenever its vehicles change. The longer the train, the greater the
 * distance up to which clients receive the actor.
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
	/** Has to be called before BeginPlay. Server only. */
	void SetVehicles(const TArray<TObjectPtr<AQPRailroadVehicle>>& vehicles);
	const FTrainReplicatedSimulationData& GetLastServerSimulationState() const { return mLastServerSimulationState; }
	/** Called on the server in each frame, after the train has moved. */
	void SetServerSimulationState(const FTrainReplicatedSimulationData& state);
	/** Broadcast on clients when the vehicles have changed. */
	TMulticastDelegate<void()> mOnVehiclesChanged;

	/** Both delegates notify the replication driver, which replicates vehicles together with the actor of their train. Server only. */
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

/** For trains with up to 10 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorShort : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorShort() { NetCullDistanceSquared = FMath::Square(96'000.f); }
};

/** For trains with up to 20 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorMedium : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorMedium() { NetCullDistanceSquared = FMath::Square(112'000.f); }
};

/** For trains with up to 30 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorLong() { NetCullDistanceSquared = FMath::Square(128'000.f); }
};

/** For trains with more than 30 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorVeryLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
public:
	AQPTrainReplicationActorVeryLong() { NetCullDistanceSquared = FMath::Square(240'000.f); }
};
