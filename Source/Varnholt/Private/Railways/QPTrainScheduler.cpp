#include "Railways/QPTrainScheduler.h"

#include "Railways/QPRailroadBlockReservation.h"

void FTrainSchedulerInfo::CancelReservations()
{
	while (!Reservations.IsEmpty())
	{
		if (const TSharedPtr<FQPRailroadBlockReservation> reservation = Reservations.Pop().Pin())
		{
			reservation->Cancel();
		}
	}
	HasPendingReservations = false;
}
