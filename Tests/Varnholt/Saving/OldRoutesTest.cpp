#include "EngineUtils.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "UObject/Property.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPTargetPointLinkedList.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

#include <gtest/gtest.h>

static void SetMember(UObject* object, const TCHAR* name, UObject* value)
{
	CastField<FObjectPropertyBase>(object->GetClass()->FindPropertyByName(name))
		->SetObjectPropertyValue_InContainer(object, value);
}

/** Trucks and named routes of old saves, in which trucks have no info actor yet. */
TEST(OldRoutes, TrucksKeepTheirRoutesFromOldSaves)
{
	const TSubclassOf<AQPWheeledVehicle> type = LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck"));
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPWheeledVehicle* const truck = world->SpawnActor<AQPWheeledVehicle>(type, FVector(0, 0, 100), FRotator::ZeroRotator);
		world.Step();
		const auto makePoints = [&world]
		{
			TArray<AQPTargetPoint*> points;
			for (int32 index = 0; index < 3; ++index)
			{
				points.Add(world->SpawnActor<AQPTargetPoint>(FVector(1000 * index, 3000, 0), FRotator::ZeroRotator));
				if (index > 0)
				{
					points[index - 1]->SetNext(points[index]);
				}
			}
			return points;
		};
		const TArray<AQPTargetPoint*> points = makePoints();
		UQPTargetPointLinkedList* const route = NewObject<UQPTargetPointLinkedList>(truck);
		route->mFirst = points[0];
		route->mLast = points[2];
		route->mCurrentTarget = points[1];
		SetMember(truck, TEXT("mTargetNodeLinkedList"), route);
		truck->GetInfo()->Destroy();
		SetMember(truck, TEXT("mInfo"), nullptr);

		AQPDrivingTargetList* const list = world->SpawnActor<AQPDrivingTargetList>();
		list->TakeOver(makePoints()[0]);
		AQPSavedWheeledVehiclePath* const path = world->SpawnActor<AQPSavedWheeledVehiclePath>();
		path->mTargetList = list;
		path->mOriginalVehicleType = type.Get();
		for (AQPTargetPoint* const point : points)
		{
			point->SetOwningList(list); // otherwise the current version would not save them
		}
		world.Save(TEXT("OldRoutes"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=OldRoutes"));
	world.Step();
	AQPWheeledVehicle* const truck = *TActorIterator<AQPWheeledVehicle>(world);
	ASSERT_TRUE(truck && truck->GetTargetList());
	EXPECT_EQ(truck->GetTargetList()->CountTargets(), 3);
	EXPECT_EQ(truck->GetInfo()->GetTarget(), truck->GetTargetList()->FindTargetByIndex(1));
	const AQPSavedWheeledVehiclePath* const path = *TActorIterator<AQPSavedWheeledVehiclePath>(world);
	ASSERT_TRUE(path && path->mTargetList);
	EXPECT_EQ(path->mTargetList->GetVehicleType(), type);
}
