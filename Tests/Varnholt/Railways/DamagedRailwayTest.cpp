#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableRailroadBridge.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPTrain.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

// Railways of incomplete saves and blueprint files still have to load

namespace
{
	class DamagedRailway : public testing::Test
	{
	protected:
		DamagedRailway()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Railway(World)
		{
		}
		~DamagedRailway() override { TestHooks::ResetAll(); }

		template <typename T>
		static T& GetMember(UObject* object, const TCHAR* name)
		{
			return *FindFProperty<FProperty>(object->GetClass(), name)->ContainerPtrToValuePtr<T>(object);
		}

		FTestWorld World;
		FRailwayBench Railway;
	};
}

TEST_F(DamagedRailway, LosesTracksWithoutSplinePoints)
{
	AQPBuildableRailroadTrack* const track = World.Spawn<AQPBuildableRailroadTrack>();
	AQPBuildableRailroadBridge* const bridge = World.Spawn<AQPBuildableRailroadBridge>();
	World.Step(0.1f, 2);
	EXPECT_FALSE(IsValid(track) || IsValid(bridge));
	EXPECT_TRUE(Railway.Subsystem->GetTrackGraphs().IsEmpty());
}

TEST_F(DamagedRailway, RestoresOneSidedTrackConnections)
{
	const TArray<AQPBuildableRailroadTrack*> tracks = Railway.Lay({{0, 0, 0}, {3000, 0, 0}, {6000, 0, 0}});
	UQPRailroadTrackConnectionComponent* const first = tracks[0]->GetConnection(1);
	UQPRailroadTrackConnectionComponent* const second = tracks[1]->GetConnection(0);
	using FConnections = TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>;
	GetMember<FConnections>(second, TEXT("mConnectedComponents")) = {};
	GetMember<FConnections>(first, TEXT("mConnectedComponents")) = {nullptr, first, second};
	GetMember<int32>(first, TEXT("mSwitchPosition")) = 7;
	IQPSaveInterface::Execute_PostLoadGame(first, 46, 0);
	EXPECT_EQ(FConnections{second}, first->GetConnections());
	EXPECT_EQ(FConnections{first}, second->GetConnections());
	EXPECT_EQ(0, first->GetSwitchPosition());
	EXPECT_EQ(0, second->GetSwitchPosition());
}

TEST_F(DamagedRailway, SplitsTrainsCoupledInACircle)
{
	AQPBuildableRailroadTrack* const track = Railway.LayOne({0, 0, 0}, {9000, 0, 0});
	AQPRailroadVehicle* wagons[3];
	for (int32 index = 0; index < 3; ++index)
	{
		wagons[index] = Railway.AddVehicle(AQPFreightWagon::StaticClass(), track, 7000 - 2000.f * float(index));
	}
	for (int32 index = 0; index < 3; ++index)
	{
		wagons[index]->CoupleVehicleAt(wagons[(index + 1) % 3], ERailroadVehicleCoupler::RVC_BACK);
		wagons[(index + 1) % 3]->CoupleVehicleAt(wagons[index], ERailroadVehicleCoupler::RVC_FRONT);
	}
	AQPTrain* const train = World.Spawn<AQPTrain>();
	AQPTrain* const twin = World.Spawn<AQPTrain>();
	AQPTrain* const empty = World.Spawn<AQPTrain>();
	for (AQPTrain* const one : {train, twin})
	{
		GetMember<TObjectPtr<AQPRailroadVehicle>>(one, TEXT("FirstVehicle")) = wagons[0];
	}
	GetMember<TArray<TObjectPtr<AQPTrain>>>(Railway.Subsystem, TEXT("mTrains")) = {nullptr, empty, train, twin};
	IQPSaveInterface::Execute_PostLoadGame(Railway.Subsystem, 46, 0);
	TArray<AQPTrain*> trains;
	Railway.Subsystem->GetAllTrains(trains);
	EXPECT_EQ(TArray<AQPTrain*>{train}, trains);
	EXPECT_FALSE(IsValid(twin) || IsValid(empty));
	EXPECT_EQ(wagons[2], train->GetLastVehicle());
	EXPECT_FALSE(wagons[2]->GetVehicleBehind());
	EXPECT_FALSE(wagons[0]->GetVehicleAhead());

	// The oldest saves have trains of another class, which are replaced.
	IQPSaveInterface::Execute_PostLoadGame(Railway.Subsystem, 27, 0);
	Railway.Subsystem->GetAllTrains(trains);
	ASSERT_EQ(1, trains.Num());
	EXPECT_NE(train, trains[0]);
	EXPECT_EQ(wagons[0], trains[0]->GetFirstVehicle());
	EXPECT_EQ(trains[0], wagons[1]->GetTrain());
}

TEST_F(DamagedRailway, PartsVehiclesOnlyWhereATrainWouldNeverEnd)
{
	AQPTrain* const train = Railway.AddTrain(Railway.LayOne({0, 0, 0}, {9000, 0, 0}), 8000, 2);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	AQPRailroadVehicle* const middle = engine->GetVehicleBehind();
	AQPRailroadVehicle* const last = train->GetLastVehicle();
	middle->SetOrientationReversed(true);
	last->SetTrain(nullptr);
	IQPSaveInterface::Execute_PostLoadGame(Railway.Subsystem, 46, 0);
	EXPECT_EQ(middle, engine->GetVehicleBehind());
	EXPECT_EQ(engine, middle->GetVehicleAhead());
	EXPECT_FALSE(middle->GetVehicleBehind() || engine->GetVehicleAhead());
	EXPECT_FALSE(last->GetVehicleBehind() || last->GetVehicleAhead());
}
