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
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	const TArray<TObjectPtr<AQPRailroadVehicle>>& GetVehicles() const { return mVehicles; }
	const FTrainReplicatedSimulationData& GetLastServerSimulationState() const { return mLastServerSimulationState; }
	/** Clients: there are other vehicles now. */
	TMulticastDelegate<void()> mOnVehiclesChanged;

protected:
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPRailroadVehicle>> mVehicles;
	UPROPERTY(Replicated)
	FTrainReplicatedSimulationData mLastServerSimulationState;
};

/** Up to 10 vehicles. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorShort : public AQPTrainReplicationActor
{
	GENERATED_BODY()
};

/** Up to 20. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorMedium : public AQPTrainReplicationActor
{
	GENERATED_BODY()
};

/** Up to 30. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
};

/** More. */
UCLASS()
class VARNHOLT_API AQPTrainReplicationActorVeryLong : public AQPTrainReplicationActor
{
	GENERATED_BODY()
};
