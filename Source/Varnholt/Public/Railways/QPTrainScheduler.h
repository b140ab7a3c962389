#pragma once

#include "GameFramework/Info.h"
#include "Railways/QPRailroadBlockReservation.h"
#include "Templates/UniquePtr.h"
#include "QPTrainScheduler.generated.h"

class AQPTrain;
struct FRailroadPath;

/** What the scheduler keeps of a train. Whoever takes it out cancels its reservations first. */
struct FTrainSchedulerInfo
{
	explicit FTrainSchedulerInfo(AQPTrain* train) : Train(train) {}

	void CancelReservations();

	AQPTrain* Train;
	/** The one that the reservations were made for. */
	TSharedPtr<FRailroadPath> Path;
	/** Nearest first. */
	TArray<TWeakPtr<FQPRailroadBlockReservation>> Reservations;
	bool HasPendingReservations = false;
	/** How many trains have to go before it. */
	int32 DependencyLevel = INDEX_NONE;
	int32 ReservationNumber = 0;
	/** The lowest is served first. */
	int32 Priority = 0;
	/** Those in its way. */
	TSet<TWeakObjectPtr<AQPTrain>> Dependencies;
};

/**
 * Decides which train may enter which signal block, so that none meet and none wait for each other for good.
 *
 * Trains that follow a path are served by what it finds in their look-ahead; they only hear of it through their signals. The railroad
 * subsystem owns it and runs it once a frame. Server.
 */
UCLASS()
class VARNHOLT_API AQPTrainScheduler : public AInfo
{
	GENERATED_BODY()
public:
	void AddTrain(AQPTrain* train);
	void RemoveTrain(AQPTrain* train);
	void TickScheduler();

private:
	TMap<AQPTrain*, TUniquePtr<FTrainSchedulerInfo>> mTrains;
	int32 mReservationNumber = 0;
	int32 mMaxReservationNumber = 100000;
};
