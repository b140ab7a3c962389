#include "AkAudioDevice.h"
#include "Async/TaskGraphInterfaces.h"
#include "Blueprint/WidgetTree.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateDismantle.h"
#include "Components/SpotLightComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Player/QPInputLibrary.h"
#include "RailwayRing.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadRemoteCallObject.h"
#include "Railways/QPRailwayDismantleDisqualifiers.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "RecordedSounds.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SampleRailwayRequests.h"
#include "ScreenKeys.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	class MultiplayerTrains : public FJoinedPlayersTest
	{
	protected:
		explicit MultiplayerTrains(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host) {}

		/** Distance between a client's vehicle and that of the server. */
		double GetError(const FNetMachine& client, AQPRailroadVehicle* vehicle) const
		{
			const AQPRailroadVehicle* const copy = Bench.FindCopy(client, vehicle);
			return copy ? FVector::Dist(copy->GetActorLocation(), vehicle->GetActorLocation()) : 1e9;
		}
		/** Location of the rider relative to the vehicle. */
		static FVector GetPlaceOn(const AQPRailroadVehicle* vehicle, const AActor* rider)
		{
			return vehicle->GetActorTransform().InverseTransformPosition(rider->GetActorLocation());
		}
		/** Builds a line that is long enough to accelerate. The station at its end provides the power. */
		AQPBuildableRailroadStation* LayLine()
		{
			Line = Railway.Lay({{0, 3000, 0}, {9000, 3000, 0}, {18000, 3000, 0}, {27000, 3000, 0}, {36000, 3000, 0}});
			return Railway.AddStation({37600, 3000, 0}, {1, 0, 0});
		}
		/** Returns true if the client's keys control the vehicle. */
		bool IsDriving(const FNetMachine& client, AQPRailroadVehicle* vehicle) const
		{
			const AQPRailroadVehicle* const copy = Bench.FindCopy(client, vehicle);
			return copy && copy->IsLocallyControlled() && copy->GetTrain() && copy->GetTrain()->GetMultipleUnitMaster();
		}
		/** Puts Ann and Ben into two locomotives of one train. */
		void SeatAnnAndBen(AQPBuildableRailroadTrack* line)
		{
			First = Railway.AddTrain(line, 6000)->GetFirstVehicle();
			AQPRailroadVehicle* const second = Railway.AddVehicle(First->GetClass(), line, 4400);
			Railway.Subsystem->CoupleTrains(First, second);
			Bench.Step(Second);
			ASSERT_TRUE(First->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
			ASSERT_TRUE(second->DriverEnter(FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>()));
			ASSERT_TRUE(
				Bench.StepUntil([&] { return IsDriving(*Bench.Clients[0], First) && IsDriving(*Bench.Clients[1], second); }));
		}

		/** The player turns the autopilot of a moving train off. Sets First to the player's locomotive. */
		void TakeOver(const FNetMachine& player);
		/** The player takes over from the autopilot while holding the throttle key. */
		void ExpectToTakeOver(const FNetMachine& player);

		const FRailwayBench Railway{Bench.Server};
		AQPRailroadVehicle* First = nullptr;
		TArray<AQPBuildableRailroadTrack*> Line;
	};

	/** The server has its own player. */
	class HostedTrains : public MultiplayerTrains
	{
	protected:
		HostedTrains() : MultiplayerTrains(EHost::Playing) {}
	};
}

TEST_F(MultiplayerTrains, KeepRidersOnTheRoofDuringConnectionLoss)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FRailwayRing ring(Bench.Server, 2, 1);
	AQPTrain* const train = ring.AddTrain(ring.Trunk[1], 7000, 1);
	AQPRailroadVehicle* const car = train->GetLastVehicle();
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	body->TeleportTo(car->GetActorLocation() + FVector(300, 0, 520), FRotator::ZeroRotator, false, true);
	Bench.Step(3 * Second);
	const FVector place = GetPlaceOn(car, body);
	ASSERT_NEAR(300, place.X, 50);
	ASSERT_GT(place.Z, 400);

	ring.Schedule(train, ring.Stations);
	constexpr double Walk = 250;
	const auto expectOnRoof = [&](const TCHAR* when)
	{
		EXPECT_TRUE(GetPlaceOn(car, body).Equals(place, Walk)) << FString(when) << " " << GetPlaceOn(car, body).ToString();
		const AQPRailroadVehicle* const copy = Bench.FindCopy(ann, car);
		ASSERT_TRUE(copy);
		EXPECT_TRUE(GetPlaceOn(copy, GetBody(ann)).Equals(place, Walk))
			<< FString(when) << " " << GetPlaceOn(copy, GetBody(ann)).ToString();
	};
	for (int32 pause = 0; pause < 5; ++pause)
	{
		Bench.Step(4 * Second);
		expectOnRoof(TEXT("before"));
		Bench.SetUnplugged(ann, true);
		Bench.Step(2 * Second);
		Bench.SetUnplugged(ann, false);
		Bench.Step(2 * Second);
		EXPECT_LT(GetError(ann, car), 1500) << pause;
		expectOnRoof(TEXT("after"));
	}
	train->SetSelfDrivingEnabled(false);
	ASSERT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity == 0; }, 60));
	Bench.Step(5 * Second);
	EXPECT_LT(GetError(ann, car), 1);
	expectOnRoof(TEXT("at rest"));
	EXPECT_LT(GetError(Join(TEXT("Ben")), car), 1) << "who joins late";
}

TEST_F(MultiplayerTrains, ObeyThrottleBrakeSwitchAndHornKeys)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TArray<AQPBuildableRailroadTrack*> line =
		Railway.Lay({{0, 3000, 0}, {8000, 3000, 0}, {16000, 3000, 0}, {24000, 3000, 0}});
	Railway.LayCurve({16000, 3000, 0}, {1, 0, 0}, {24000, 5000, 0}, {1, 0, 0});
	Railway.AddStation({25600, 3000, 0}, {1, 0, 0});
	AQPTrain* const train = Railway.AddTrain(line[0], 4000, 1);
	AQPLocomotive* const locomotive = CastChecked<AQPLocomotive>(train->GetFirstVehicle());
	const UQPRailroadTrackConnectionComponent* const nextSwitch = line[1]->GetConnection(1);
	const auto hold = [&](const FKey& key, int32 seconds)
	{
		ann.GetScreen().Press(key);
		Bench.Step(seconds * Second);
		ann.GetScreen().Release(key);
		Bench.Step(Second);
		return train->GetSimulationData().Velocity;
	};
	Bench.Step(Second);
	ASSERT_TRUE(locomotive->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, locomotive); }));
	EXPECT_EQ(ETrainStatus::TS_ManualDriving, train->GetTrainStatus());

	// The camera is above the locomotive, and looks down when the mouse is pulled back.
	ann.GetScreen().MoveMouse(FVector2D(0, 20));
	Bench.Step();
	FVector eyes;
	FRotator view;
	GetController(ann)->GetPlayerViewPoint(eyes, view);
	EXPECT_GT(eyes.Z, 400);
	EXPECT_LT(view.Pitch, -10);

	EXPECT_GT(hold(EKeys::W, 2), 300);
	float speed, traction, airBrake, dynamicBrake;
	Bench.FindCopy(ann, train)->GetTelemetry(speed, traction, airBrake, dynamicBrake);
	EXPECT_GT(speed, 100) << "for its sound";
	const int32 position = nextSwitch->GetSwitchPosition();
	hold(position == 0 ? EKeys::D : EKeys::A, 1);
	EXPECT_EQ(1 - position, nextSwitch->GetSwitchPosition());
	EXPECT_EQ(0, hold(EKeys::S, 5));
	const float back = hold(EKeys::S, 2);
	EXPECT_LT(back, -300) << "pressed anew, it goes back";
	EXPECT_GT(hold(EKeys::SpaceBar, 3), back / 2);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetError(ann, locomotive) < 100; }));

	const auto isLit = [&]
	{ return Bench.FindCopy(ann, locomotive)->FindComponentByClass<USpotLightComponent>()->Intensity > 0; };
	const auto* const beam = FindObject<UStaticMeshComponent>(Bench.FindCopy(ann, locomotive), TEXT("SpotlightBeam"));
	EXPECT_TRUE(isLit() && !beam->bHiddenInGame);
	const auto* const levers = locomotive->FindComponentByClass<UQPLocomotiveMovementComponent>();
	FAkAudioDevice::Get()->ClearRecords();
	ann.GetScreen().Press(EKeys::H);
	ASSERT_TRUE(Bench.StepUntil([&] { return levers->GetHornInput(); }));
	EXPECT_GT(CountSounds(TEXT("Sound_Horn")), 0);
	Bench.Step(Second);
	FAkAudioDevice::Get()->ClearRecords();
	Bench.Step(Second);
	EXPECT_EQ(CountSounds(TEXT("Sound_Horn")), 0) << "it begins only once";
	ann.GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return train->GetTrainStatus() == ETrainStatus::TS_Parked; }));
	Bench.Step();
	EXPECT_FALSE(levers->GetHornInput()) << "nobody holds the horn";
	EXPECT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity == 0; }, 30)) << "nobody holds the brake";
	EXPECT_FALSE(isLit() || !beam->bHiddenInGame);
}

TEST_F(MultiplayerTrains, LetDriversOperateThreeWaySwitches)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildableRailroadTrack* const line = Railway.LayOne({0, 3000, 0}, {8000, 3000, 0});
	for (const double y : {1000., 3000., 5000.})
	{
		Railway.LayCurve({8000, 3000, 0}, {1, 0, 0}, {16000, y, 0}, {1, 0, 0});
	}
	Railway.AddStation({17600, 3000, 0}, {1, 0, 0});
	AQPTrain* const train = Railway.AddTrain(line, 4000);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	UQPRailroadTrackConnectionComponent* const nextSwitch = line->GetConnection(1);
	Bench.Step(Second);
	ASSERT_TRUE(engine->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, engine); }));
	nextSwitch->SetSwitchPosition(0);
	EXPECT_EQ(1000, nextSwitch->GetConnections()[0]->GetTrack()->GetConnection(1)->GetComponentLocation().Y) << "on the left";
	const auto turnRight = [&]
	{
		ann.GetScreen().Press(EKeys::D);
		Bench.Step(Second / 4);
		ann.GetScreen().Release(EKeys::D);
		Bench.Settle();
		return nextSwitch->GetSwitchPosition();
	};
	EXPECT_EQ(1, turnRight());
	AQPRailroadVehicle* const car =
		Railway.AddVehicle(AQPFreightWagon::StaticClass(), nextSwitch->GetConnections()[1]->GetTrack(), 1000);
	EXPECT_EQ(1, turnRight()) << "something stands on it";
	car->Destroy();

	// On its way back, the engine moves the switch to the track from which it comes. Otherwise, its cars could take different ways.
	const auto drive = [&](const FKey& key, TFunctionRef<bool()> isDone)
	{
		ann.GetScreen().Press(key);
		EXPECT_TRUE(Bench.StepUntil(isDone, 30));
		ann.GetScreen().Release(key);
		Bench.Settle(Second / 2);
	};
	drive(EKeys::W, [&] { return engine->GetActorLocation().X > 9000; });
	drive(EKeys::S, [&] { return train->GetSimulationData().Velocity == 0; });
	nextSwitch->SetSwitchPosition(2);
	drive(EKeys::S, [&] { return engine->GetActorLocation().X < 7500; });
	EXPECT_EQ(1, nextSwitch->GetSwitchPosition());
}

void MultiplayerTrains::TakeOver(const FNetMachine& player)
{
	AQPBuildableRailroadStation* const station = LayLine();
	AQPTrain* const train = Railway.AddTrain(Line[0], 4000, 1);
	First = train->GetFirstVehicle();
	Bench.Step(Second);
	ASSERT_TRUE(First->DriverEnter(Bench.Server->GetGameState()->PlayerArray[0]->GetPawn<AQPCharacterPlayer>()));
	Railway.Schedule(train, {station});
	ASSERT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity > 1000; }, 30));
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(train->GetLastVehicle()));
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	IQPDismantleInterface::Execute_GetDismantleDisqualifiers(train->GetLastVehicle(), reasons, {});
	EXPECT_TRUE(reasons.Contains(UQPDDRailwayVehicleIsMoving::StaticClass()));
	player.GetScreen().Tap(EKeys::R);
	PressOnScreen(Bench, player, TEXT("Autopilot off"));
	player.GetScreen().Tap(EKeys::Escape);
}

void MultiplayerTrains::ExpectToTakeOver(const FNetMachine& player)
{
	TakeOver(player);
	const auto getSpeed = [this] { return First->GetTrain()->GetSimulationData().Velocity; };
	player.GetScreen().Press(EKeys::W);
	ASSERT_TRUE(Bench.StepUntil([&] { return getSpeed() == 0; }, 30));
	EXPECT_TRUE(Bench.StepUntil([&] { return getSpeed() > 300; }));
}

TEST_F(MultiplayerTrains, ObeyHeldThrottleAfterAutopilotIsOff)
{
	ExpectToTakeOver(Join(TEXT("Ann")));
}

TEST_F(HostedTrains, ObeyHeldThrottleAfterAutopilotIsOff)
{
	ExpectToTakeOver(Bench.Server);
}

TEST_F(MultiplayerTrains, SpeedUpAfterAutopilotOffAndBrakeRelease)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	TakeOver(ann);
	Bench.Step(Second / 2);
	ann.GetScreen().Press(EKeys::SpaceBar);
	Bench.Step(5);
	ann.GetScreen().Release(EKeys::SpaceBar);
	Bench.Step(5);
	const float speed = First->GetTrain()->GetSimulationData().Velocity;
	ann.GetScreen().Press(EKeys::W);
	EXPECT_TRUE(Bench.StepUntil([&] { return First->GetTrain()->GetSimulationData().Velocity > speed + 100; }));
}

namespace
{
	int32 NumDerailedOnClients = 0;
	const FScriptBodyRegistration CountDerailed(TEXT("MultiplayerTrains.CountDerailed"),
		MakeScriptBody([](AQPRailroadVehicle* vehicle) { NumDerailedOnClients += !vehicle->HasAuthority(); }));
}

TEST_F(MultiplayerTrains, TellContentOnceThatTheyDerail)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Car.json"), R"({
		"Car": { "parent": "/Game/Railways/BP_GoodsCar", "events": { "ReceiveOnDerail": "MultiplayerTrains.CountDerailed" } }
	})");
	const FNetMachine& ann = Join(TEXT("Ann"));
	LayLine();
	AQPRailroadVehicle* const car =
		Railway.AddVehicle(LoadClass<AQPRailroadVehicle>(nullptr, TEXT("/Test/Car.Car_C")), Line[0], 4000);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, car); }));
	NumDerailedOnClients = 0;
	// The state of the car may arrive before the call.
	car->OnDerail(FVector::ZeroVector);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, car)->IsDerailed(); }));
	car->GetTrain()->NetMulticast_OnDerail(0);
	Bench.Step(Second);
	EXPECT_EQ(1, NumDerailedOnClients);
}

TEST_F(MultiplayerTrains, AreParkedWhileTheirDriverIsDisconnected)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	LayLine();
	AQPTrain* const train = Railway.AddTrain(Line[0], 4000, 1);
	AQPLocomotive* const locomotive = CastChecked<AQPLocomotive>(train->GetFirstVehicle());
	Bench.Step(Second);
	ASSERT_TRUE(locomotive->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	const auto canSpeedUp = [&](FNetMachine& driver)
	{
		driver.GetScreen().Press(EKeys::W);
		return Bench.StepUntil([&] { return train->GetSimulationData().Velocity > 300; }, 5);
	};
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, locomotive); }));
	EXPECT_TRUE(canSpeedUp(ann));

	// Ann leaves the game while she holds the key.
	Bench.RemoveClient(ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_EQ(ETrainStatus::TS_Parked, train->GetTrainStatus());
	EXPECT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity == 0; }, 30));

	// Ann returns to the seat, which puts the train back on the rails.
	FNetMachine& again = Bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return Bench.FindCopy(again, locomotive) && Bench.FindCopy(again, locomotive)->IsLocallyControlled(); }));
	EXPECT_EQ(ETrainStatus::TS_ManualDriving, train->GetTrainStatus());
	EXPECT_TRUE(canSpeedUp(again));
	again.GetScreen().Release(EKeys::W);
	train->NetMulticast_OnDerail(0);
	Bench.Step(Second);
	EXPECT_FALSE(canSpeedUp(again));
	EXPECT_EQ(0, train->GetSimulationData().Velocity);
	again.GetScreen().Release(EKeys::W);
	Bench.Step();
	train->Rerail();
	Bench.Step(5 * Second);
	EXPECT_EQ(ETrainStatus::TS_ManualDriving, train->GetTrainStatus());
	EXPECT_TRUE(canSpeedUp(again));

	// A train that hits a derailed one derails, too.
	AQPTrain* const lying = Railway.AddTrain(Line[3], 4000, 1);
	Bench.Step(Second);
	lying->NetMulticast_OnDerail(0);
	EXPECT_TRUE(Bench.StepUntil([&] { return train->IsDerailed(); }, 60));
}

TEST_F(MultiplayerTrains, PushAsideWhoeverIsOnTheRails)
{
	Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	AQPBuildableRailroadStation* const station = LayLine();
	AQPTrain* const train = Railway.AddTrain(Line[0], 4000);
	const TSubclassOf<AQPWheeledVehicle> type = LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck"));
	// One truck stands at a right angle to the rails, the other one at an oblique angle.
	TArray<AQPWheeledVehicle*> trucks;
	for (const FRotator& heading : {FRotator(0, 90, 0), FRotator(0, 30, 0)})
	{
		trucks.Add(Bench.Server->SpawnActor<AQPWheeledVehicle>(type, FVector(16000 + 3000 * trucks.Num(), 3000, 100), heading));
	}
	AQPCharacterPlayer* const ann = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPCharacterPlayer* const ben = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
	ben->TeleportTo({22000, 3000, 100}, FRotator::ZeroRotator, false, true);
	ann->TeleportTo({16000, 2000, 100}, FRotator::ZeroRotator, false, true);
	ASSERT_TRUE(Bench.StepUntil([&] { return !trucks[0]->IsSimulated() && !trucks[1]->IsSimulated(); }));
	ASSERT_TRUE(trucks[0]->DriverEnter(ann));
	Bench.Step(2 * Second);
	Railway.Schedule(train, {station});
	const auto isThere = [&] { return train->GetFirstVehicle()->GetActorLocation().X > 36000; };
	ASSERT_TRUE(Bench.StepUntil(isThere, 60)) << Railway.Describe();
	Bench.Step(3 * Second);
	for (const AQPWheeledVehicle* const truck : trucks)
	{
		const FVector place = truck->GetActorLocation();
		EXPECT_GT(FMath::Abs(place.Y - 3000), 200) << place.ToString();
		EXPECT_NEAR(place.Z, 0, 100) << place.ToString() << truck->GetActorRotation().ToString();
	}
	EXPECT_GT(FMath::Abs(ben->GetActorLocation().Y - 3000), 150) << ben->GetActorLocation().ToString();
	EXPECT_LT(ben->GetHealthComponent()->GetCurrentHealth(), ben->GetHealthComponent()->GetMaxHealth());
}

TEST_F(MultiplayerTrains, StopBehindAParkedTrainOnAllClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildableRailroadStation* const station = LayLine();
	const AQPRailroadVehicle* const parked = Railway.AddTrain(Line[1], 4000)->GetFirstVehicle();
	AQPTrain* const train = Railway.AddTrain(Line[1], 4000 - parked->GetLength() - 50);
	Bench.Step(Second);
	Railway.Schedule(train, {station});
	Bench.Step(10 * Second);
	EXPECT_FALSE(train->IsDerailed());
	EXPECT_LT(GetError(ann, train->GetFirstVehicle()), 50);
}

TEST_F(MultiplayerTrains, DerailOnAllClientsAndCanBePutBack)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TArray<AQPBuildableRailroadTrack*> line = Railway.Lay({{0, 3000, 0}, {8000, 3000, 0}, {16000, 3000, 0}});
	AQPBuildableRailroadStation* const station = Railway.AddStation({17600, 3000, 0}, {1, 0, 0});
	AQPTrain* const train = Railway.AddTrain(line[0], 2500, 1);
	AQPTrain* const parked = Railway.AddTrain(line[1], 4000, 1);
	Bench.Step(Second);
	Railway.Schedule(train, {station});
	ASSERT_TRUE(Bench.StepUntil([&] { return parked->IsDerailed(); }));
	Bench.Step(Second);
	const auto stand = [this](const FVector& place)
	{
		FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(place, FRotator::ZeroRotator, false, true);
		Bench.Step(Second);
	};
	const auto ask = [&](AQPTrain* part) {
		GetController(ann)->GetRemoteCallObjectOfClass<UQPRailroadRemoteCallObject>()->Server_RerailTrain(
			Bench.FindCopy(ann, part));
	};
	stand({-10000, 3000, 100});
	ask(train);
	Bench.Settle(Second);
	EXPECT_TRUE(train->IsDerailed()) << "from afar";
	stand({8000, 2000, 100});
	for (AQPTrain* const part : {train, parked})
	{
		EXPECT_TRUE(part->IsDerailed());
		EXPECT_TRUE(Bench.FindCopy(ann, part->GetFirstVehicle())->IsDerailed());
		EXPECT_EQ(ETrainStatus::TS_Derailed, Bench.FindCopy(ann, part)->GetTrainStatus());
		EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(part->GetFirstVehicle()));
		ask(part);
	}
	Bench.Step(5 * Second);
	for (AQPTrain* const part : {train, parked})
	{
		EXPECT_FALSE(part->IsDerailed());
		EXPECT_FALSE(Bench.FindCopy(ann, part->GetFirstVehicle())->IsDerailed());
		EXPECT_LT(GetError(ann, part->GetFirstVehicle()), 1);
		EXPECT_EQ(3000, part->GetFirstVehicle()->GetActorLocation().Y);
	}
}

TEST_F(MultiplayerTrains, StandStillUntilTheirDriverPressesAKey)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	LayLine();
	AQPTrain* const train = Railway.AddTrain(Line[0], 4000);
	Bench.Step(Second);
	const auto speedUp = [&]
	{
		ASSERT_TRUE(train->GetFirstVehicle()->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
		ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, train->GetFirstVehicle()); }));
		ann.GetScreen().Press(EKeys::W);
		ASSERT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity > 300; }));
	};
	// The server must not move the train before it has received a key press from the driver.
	const auto isMoving = [&] { return train->GetSimulationData().Velocity != 0; };
	speedUp();
	train->NetMulticast_OnDerail(0);
	Bench.Step(Second);
	ann.GetScreen().Release(EKeys::W);
	Bench.Step(Second);
	// Ann's client receives the update of the train first, and that of the locomotive later.
	Bench.HoldActor(ann, train->GetFirstVehicle());
	train->Rerail();
	EXPECT_FALSE(Bench.StepUntil(isMoving, 3)) << "after the train was put back";
	Bench.HoldActor(ann, train->GetFirstVehicle(), false);
	Bench.Step(Second);
	EXPECT_FALSE(isMoving());

	ann.GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return !train->IsPlayerDriven(); }));
	Bench.Step(Second);
	speedUp();
	ann.GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return !train->IsPlayerDriven() && !isMoving(); }));
	ann.GetScreen().Release(EKeys::W);
	Bench.Step(Second);
	ASSERT_TRUE(train->GetFirstVehicle()->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	EXPECT_FALSE(Bench.StepUntil(isMoving, 3)) << "after Ann left the train while she held W";
}

TEST_F(MultiplayerTrains, CanBeRerailedAtTheirHologram)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPTrain* const train = Railway.AddTrain(Railway.LayOne({0, 3000, 0}, {9000, 3000, 0}), 6000);
	Bench.Step(Second);
	train->NetMulticast_OnDerail(0);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	ASSERT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(ann, engine)->IsDerailed() && Bench.FindCopy(ann, train)->IsDerailed(); }));
	// The derailed train lies far from its track.
	for (AQPRailroadVehicle* const each : {engine, Bench.FindCopy(ann, engine)})
	{
		each->SetActorLocation({6000, 16000, 100}, false, nullptr, ETeleportType::TeleportPhysics);
	}
	FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo({6000, 2500, 100}, FRotator::ZeroRotator, false, true);
	Bench.Step(Second);
	GetController(ann)->SetControlRotation(FRotator(0, 90, 0));
	Bench.Step(Second);
	const AQPCharacterPlayer& body = *GetBody(ann);
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			const AActor* const usable = body.GetBestUsableActor();
			return usable && std::as_const(*body.GetOutline()).GetOutlineStateForActor(usable);
		}));
	ExpectOnScreen(Bench, ann, TEXT("to put the train back on its track"));
	ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(Bench.StepUntil([&] { return !train->IsDerailed(); }));
	EXPECT_EQ(3000, engine->GetActorLocation().Y);
}

TEST_F(MultiplayerTrains, NeedLittleBandwidth)
{
	constexpr int32 Seconds = 10;
	constexpr int64 MostBytes = 40'000 * Seconds;
	FNetMachine& ann = Join(TEXT("Ann"));
	FRailwayRing ring(Bench.Server, 4);
	ring.AddTrains(20, 1);
	Bench.Step(10 * Second);
	const int64 before = Bench.GetConnection(ann)->GetBytesSent();
	Bench.Step(Seconds * Second);
	EXPECT_LT(Bench.GetConnection(ann)->GetBytesSent() - before, MostBytes);
	for (const AQPTrain* const train : ring.Trains)
	{
		EXPECT_LT(GetError(ann, train->GetLastVehicle()), 300) << train->GetTrainName().ToString();
	}
}

TEST_F(MultiplayerTrains, ContinueTheirTripsAfterLoadingASave)
{
	using EStatus = ETrainPlatformDockingStatus;
	constexpr int32 NumItems = 100;
	const TSubclassOf<UQPItemDescriptor> plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
	const auto isPlatformAt = [this](EStatus status)
	{
		for (const AQPBuildableTrainPlatformCargo* const platform : TActorRange<AQPBuildableTrainPlatformCargo>(Bench.Server))
		{
			if (platform->GetDockingStatus() == status)
			{
				return true;
			}
		}
		return false;
	};
	const auto countItems = [this, plate]
	{
		int32 sum = 0;
		for (const AQPFreightWagon* const car : TActorRange<AQPFreightWagon>(Bench.Server))
		{
			sum += car->GetFreightInventory()->GetNumItems(plate);
		}
		for (const AQPBuildableTrainPlatformCargo* const platform : TActorRange<AQPBuildableTrainPlatformCargo>(Bench.Server))
		{
			sum += platform->GetInventory()->GetNumItems(plate);
		}
		return sum;
	};
	const auto save = [this](const TCHAR* name)
	{
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(name);
		WaitForBackgroundTasks();
	};
	const auto isAny = [](const FRailwayRing& ring, TFunctionRef<bool(const AQPTrain*)> isNow)
	{ return ring.Trains.ContainsByPredicate(isNow); };
	const struct
	{
		const TCHAR* Name;
		TFunction<bool(const FRailwayRing&)> IsNow;
	} moments[] = {
		{TEXT("AtSpeed"), [&](const FRailwayRing& ring)
			{ return isAny(ring, [](const AQPTrain* train) { return train->GetSimulationData().Velocity > 2000; }); }},
		{TEXT("Docking"), [&](const FRailwayRing&) { return isPlatformAt(EStatus::ETPDS_WaitingToStart); }},
		{TEXT("Loading"), [&](const FRailwayRing&) { return isPlatformAt(EStatus::ETPDS_Loading); }},
		{TEXT("Waiting"), [&](const FRailwayRing&) { return isPlatformAt(EStatus::ETPDS_IdleWaitForTime); }},
		{TEXT("BeforeASignal"),
			[&](const FRailwayRing& ring)
			{
				return isAny(ring,
					[](const AQPTrain* train)
					{
						return train->GetSimulationData().Velocity == 0 &&
							   train->GetAtcData().NextRestrictiveSignal.Aspect == ERailroadSignalAspect::RSA_Stop;
					});
			}},
		{TEXT("Derailed"),
			[&](const FRailwayRing& ring)
			{
				ring.Trains[0]->NetMulticast_OnDerail(1000);
				return true;
			}},
	};

	{
		FRailwayRing ring(Bench.Server, 2, 1, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways/Build_GoodsPlatform")));
		ring.AddTrains(2, 1, 30);
		// The first station loads, and the second one unloads.
		bool loads = true;
		for (AQPBuildableTrainPlatformCargo* const platform : TActorRange<AQPBuildableTrainPlatformCargo>(Bench.Server))
		{
			platform->SetIsInLoadMode(loads);
			if (Exchange(loads, false))
			{
				platform->GetInventory()->AddStack(FInventoryStack(NumItems, plate));
			}
		}
		for (const auto& moment : moments)
		{
			ASSERT_TRUE(Bench.StepUntil([&] { return moment.IsNow(ring); }, 300)) << FString(moment.Name) << ring.Describe();
			save(moment.Name);
		}
	}
	for (const auto& [name, isNow] : moments)
	{
		const FLogCapture log;
		Bench.Server.Browse(FString::Printf(TEXT("memory://FlatGround?listen?loadgame=%s"), name));
		Bench.Step(2);
		EXPECT_FALSE(log.Contains(TEXT("nullpointers"))) << FString(name);
		EXPECT_EQ(NumItems, countItems()) << FString(name);
		const FRailwayBench railway(Bench.Server);
		TArray<AQPTrain*> trains;
		railway.Subsystem->GetAllTrains(trains);
		ASSERT_EQ(2, trains.Num());
		int32 numDerailed = 0;
		for (AQPTrain* const train : trains)
		{
			numDerailed += train->IsDerailed();
			EXPECT_EQ(train->IsSelfDrivingEnabled(), !train->IsDerailed()) << FString(name);
			train->Rerail();
			train->SetSelfDrivingEnabled(true);
		}
		EXPECT_EQ(FString(name) == TEXT("Derailed") ? 1 : 0, numDerailed) << FString(name);
		EXPECT_TRUE(railway.RunUntilAllArrive(1, 400, [&] { Bench.Step(); })) << FString(name) << "\n" << railway.Describe();
		EXPECT_EQ(NumItems, countItems()) << FString(name);
	}
}

TEST_F(MultiplayerTrains, LoadFreightUntilTheDriverPressesLeaveNow)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPBuildableRailroadStation* const station = Railway.AddStation(
		{0, 3000, 0}, {1, 0, 0}, 1, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways/Build_GoodsPlatform")));
	Bench.Step(10);
	AQPTrain* const train = Railway.AddTrain(station->GetRailroadTrack(), 800, 1);
	Bench.Step(30);
	AQPLocomotive* const engine = Cast<AQPLocomotive>(train->GetFirstVehicle());
	ASSERT_TRUE(engine->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	Bench.Step(Second);
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, engine); }));
	AQPLocomotive* const copy = Bench.FindCopy(ann, engine);
	ASSERT_TRUE(Bench.StepUntil([&] { return copy->GetTrain()->GetDockingState() == ETrainDockingState::TDS_ReadyToDock; }));

	ann.GetScreen().Tap(EKeys::R);
	Bench.Step(Second);
	const auto press = [&](const TCHAR* caption)
	{
		const UQPInteractWidget* const window =
			GetController(ann)->GetGameUI()->GetInteractWidgetOfClass(USampleListWindow::StaticClass());
		ASSERT_TRUE(window);
		USampleEntryButton* found = nullptr;
		const auto find = [&]
		{
			window->WidgetTree->ForEachWidget(
				[&](UWidget* part)
				{
					USampleEntryButton* const button = Cast<USampleEntryButton>(part);
					found = button && button->GetCaption() == caption ? button : found;
				});
			return found != nullptr;
		};
		ASSERT_TRUE(Bench.StepUntil(find)) << FString(caption);
		ann.GetScreen().Click(found->GetCachedWidget());
		Bench.Step(Second);
	};
	USampleRailwayRequests* const requests = GetController(ann)->GetRemoteCallObjectOfClass<USampleRailwayRequests>();
	// Filters are replicated and saved, so the server has to limit their number.
	FTimeTableStop stop{
		station->GetStationIdentifier(), {ETrainDockingDefinition::TDD_FullyLoadUnload, 0, true}, FGuid::NewGuid()};
	stop.DockingRuleSet.LoadFilterDescriptors.SetNum(1999);
	train->NewTimeTable()->SetStops({stop});
	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	requests->Server_ChangeStop(copy, {.Kind = ESampleStopChange::Load, .IsOn = true, .Item = coal, .Id = stop.Id});
	Bench.Settle(Second);
	EXPECT_FALSE(train->GetTimeTable()->GetStop(0).DockingRuleSet.LoadFilterDescriptors.Contains(coal));
	requests->Server_ChangeStop(copy, {.Kind = ESampleStopChange::Load, .Id = stop.Id});
	EXPECT_TRUE(
		Bench.StepUntil([&] { return train->GetTimeTable()->GetStop(0).DockingRuleSet.LoadFilterDescriptors.IsEmpty(); }));
	press(TEXT("Rename"));
	ann.GetScreen().Type(TEXT(" Ore "));
	ann.GetScreen().Tap(EKeys::Enter);
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetTrain()->GetTrainName().ToString() == TEXT("Ore"); }));
	press(TEXT("More about stop 1"));
	press(TEXT("Set seconds at 1"));
	ann.GetScreen().Type(TEXT("20"));
	ann.GetScreen().Tap(EKeys::Enter);
	EXPECT_TRUE(Bench.StepUntil([&] { return train->GetTimeTable()->GetStop(0).DockingRuleSet.DockForDuration == 20; }));
	press(TEXT("Load and unload"));
	Bench.Step(10 * Second);
	EXPECT_EQ(1, train->GetTimeTable()->GetNumStops());
	EXPECT_TRUE(copy->GetTrain()->IsDocked()) << "there is nothing to load";
	const FNetMachine& ben = Join(TEXT("Ben"));
	const FVector hall = FRailwayBench::GetPlatforms(station)[0]->GetActorLocation() + FVector(0, 800, 100);
	FindOnServer(TEXT("Ben"))->GetPawn()->TeleportTo(hall + FVector(0, 200, 0), FRotator::ZeroRotator, false, true);
	Bench.Step(Second);
	GetController(ben)->SetControlRotation(FRotator(0, -90, 0));
	ExpectOnScreen(Bench, ben, TEXT("Goods Platform: cannot be opened while a train is docked there"));
	const FVector car = train->GetLastVehicle()->GetActorLocation();
	FindOnServer(TEXT("Ben"))->GetPawn()->TeleportTo(car + FVector(0, -500, 100), FRotator::ZeroRotator, false, true);
	Bench.Step(Second);
	GetController(ben)->SetControlRotation(FRotator(0, 90, 0));
	ExpectOnScreen(Bench, ben, TEXT("Goods Car: cannot be opened while its train is docked"));
	EXPECT_FALSE(IQPUseableInterface::Execute_IsUseable(train->GetLastVehicle()));
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(train->GetLastVehicle()));

	ben.Do([&] { GetBody(ben)->HotKeyDismantle(); });
	ExpectOnScreen(Bench, ben, TEXT("Its train is being loaded or unloaded"));
	GetController(ben)->SetControlRotation(
		(engine->GetActorLocation() + FVector(0, 0, 150) - GetBody(ben)->GetPawnViewLocation()).Rotation());
	ExpectOnScreen(Bench, ben, TEXT("Somebody sits inside"));
	GetController(ben)->SetControlRotation(FRotator(0, 90, 0));
	press(TEXT("Leave now"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !train->IsDocked(); }, 5));
	train->NetMulticast_OnDerail(0);
	ExpectOnScreen(Bench, ben, TEXT("It is off the rails. Put it back first"));
}

TEST_F(MultiplayerTrains, KeepTheirNextStopWhenOthersAreRemoved)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPTrain* const train = Railway.AddTrain(Railway.Lay({{0, 3000, 0}, {8000, 3000, 0}})[0], 4000);
	const FString near = Railway.AddStation({9600, 3000, 0}, {1, 0, 0})->GetStationIdentifier()->GetStationName().ToString();
	const FString far = Railway.AddStation({-1600, 3000, 0}, {-1, 0, 0})->GetStationIdentifier()->GetStationName().ToString();
	Bench.Step(Second);
	ASSERT_TRUE(train->GetFirstVehicle()->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, train->GetFirstVehicle()); }));
	Bench.Step(Second);
	ann.GetScreen().Tap(EKeys::R);
	for (const FString& name : {near, far, near, far})
	{
		PressOnScreen(Bench, ann, TEXT("Stop at ") + name);
	}
	PressOnScreen(Bench, ann, TEXT("Go on to 3"));
	const auto expectNext = [&](const TCHAR* button, int32 number, const FString& name)
	{
		PressOnScreen(Bench, ann, button);
		ExpectOnScreen(Bench, ann, *FString::Printf(TEXT("%d. %s, for 15 seconds, next"), number, *name));
	};
	expectNext(TEXT("Remove 1"), 2, near);
	expectNext(TEXT("Move up 2"), 1, near);
	expectNext(TEXT("Move up 2"), 2, near);
	expectNext(TEXT("Remove 3"), 2, near);
	expectNext(TEXT("Remove 2"), 1, far);
}

TEST_F(MultiplayerTrains, NameTheDriverInAnotherEngine)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	AQPBuildableRailroadTrack* const line = Railway.LayOne({0, 3000, 0}, {9000, 3000, 0});
	Railway.AddStation({10600, 3000, 0}, {1, 0, 0});
	ASSERT_NO_FATAL_FAILURE(SeatAnnAndBen(line));
	ExpectOnScreen(Bench, ann, TEXT("Ben drives this train from another engine"));
}

TEST_F(MultiplayerTrains, LetDriversExitWithTheReboundVehicleKey)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AQPLocomotive* const engine =
		CastChecked<AQPLocomotive>(Railway.AddTrain(Railway.LayOne({0, 3000, 0}, {9000, 3000, 0}), 5000)->GetFirstVehicle());
	ann.Do([&]
		{ UQPInputLibrary::RebindEnhancedKeyMapping(GetController(ann), TEXT("Vehicle_LeaveVehicle"), EKeys::Semicolon, {}); });
	ASSERT_TRUE(engine->DriverEnter(body));
	ASSERT_TRUE(Bench.StepUntil([&] { return IsDriving(ann, engine); }));
	Bench.Step(Second);
	ann.GetScreen().Tap(EKeys::E);
	Bench.Settle(Second);
	EXPECT_TRUE(body->IsDrivingVehicle());
	ann.GetScreen().Tap(EKeys::Semicolon);
	EXPECT_TRUE(Bench.StepUntil([&] { return !body->IsDrivingVehicle(); }));
	ann.Do([&] { UQPInputLibrary::ResetAllEnhancedKeyBindings(GetController(ann)); });
}

TEST_F(MultiplayerTrains, SplitTrainsKeepTheirDriver)
{
	Join(TEXT("Ann"));
	AQPBuildableRailroadTrack* const line = Railway.LayOne({0, 3000, 0}, {9000, 3000, 0});
	const TSubclassOf<AQPRailroadVehicle> car = LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_GoodsCar"));
	AQPRailroadVehicle* const first = Railway.AddVehicle(car, line, 7200);
	AQPRailroadVehicle* const middle = Railway.AddVehicle(car, line, 5600);
	AQPLocomotive* const engine = Cast<AQPLocomotive>(
		Railway.AddVehicle(LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_EngineCar")), line, 4000));
	Railway.Subsystem->CoupleTrains(first, middle);
	Railway.Subsystem->CoupleTrains(middle, engine);
	ASSERT_TRUE(engine->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	Bench.Step(10);
	ASSERT_EQ(engine, first->GetTrain()->GetMultipleUnitMaster());
	middle->Destroy();
	Bench.Step(10);
	ASSERT_NE(engine->GetTrain(), first->GetTrain());
	EXPECT_EQ(nullptr, first->GetTrain()->GetMultipleUnitMaster());
	EXPECT_EQ(ETrainStatus::TS_Parked, first->GetTrain()->GetTrainStatus());
	EXPECT_EQ(engine, engine->GetTrain()->GetMultipleUnitMaster());
	EXPECT_EQ(ETrainStatus::TS_ManualDriving, engine->GetTrain()->GetTrainStatus());
}

TEST_F(MultiplayerTrains, DriversExitingAtSpeedAreLeftBehind)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	FRailwayRing ring(Bench.Server, 2, 1);
	AQPTrain* const train = ring.AddTrain(ring.Trunk[1], 7000, 1);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	ASSERT_TRUE(engine->DriverEnter(body));
	ring.Schedule(train, ring.Stations);
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	ASSERT_TRUE(Bench.StepUntil([&] { return train->GetSimulationData().Velocity > 2000; }, 30));
	ann.GetScreen().Tap(EKeys::E);
	ASSERT_TRUE(Bench.StepUntil([&] { return !body->IsDrivingVehicle(); }));
	Bench.Step(5 * Second);
	EXPECT_GT(FVector::Dist(engine->GetActorLocation(), body->GetActorLocation()), 5000);
	for (const AQPCharacterPlayer* const seen : {body, Bench.FindCopy(ann, body), Bench.FindCopy(ben, body)})
	{
		ASSERT_TRUE(seen);
		EXPECT_TRUE(seen->GetCharacterMovement()->CurrentFloor.IsWalkableFloor());
		EXPECT_LT(FVector::Dist(body->GetActorLocation(), seen->GetActorLocation()), 5);
	}
}

TEST_F(MultiplayerTrains, CanBeDismantledTogetherWithTheirPlatform)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const AQPBuildableRailroadStation* const station = Railway.AddStation({0, 3000, 0}, {1, 0, 0}, 1);
	AQPBuildableTrainPlatform* const platform = FRailwayBench::GetPlatforms(station)[0];
	AQPRailroadVehicle* const car = Railway.AddTrain(station->GetRailroadTrack(), 800, 1)->GetLastVehicle();
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(station) || IQPDismantleInterface::Execute_CanDismantle(platform));
	ann.Do([&] { GetBody(ann)->HotKeyDismantle(); });
	Bench.Settle(Second);
	struct
	{
		TArray<AActor*> Actors;
		TArray<FDismantleLightweightBundle> Bundles;
	} request;
	request.Actors = {Bench.FindCopy(ann, platform), Bench.FindCopy(ann, car)};
	UQPBuildGunState* const state = GetBody(ann)->GetBuildGun()->GetCurrentState();
	state->ProcessEvent(state->FindFunctionChecked(TEXT("Server_DismantleActors")), &request);
	EXPECT_TRUE(Bench.StepUntil([&] { return platform->GetIsDismantled(); }));
	EXPECT_TRUE(platform->GetRailroadTrack()->GetIsDismantled());
	EXPECT_FALSE(station->GetIsDismantled());
}

TEST_F(MultiplayerTrains, KeepStopsThatTwoPlayersAdd)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	AQPBuildableRailroadTrack* const line = Railway.LayOne({0, 3000, 0}, {9000, 3000, 0});
	const FString stop =
		TEXT("Stop at ") + Railway.AddStation({10600, 3000, 0}, {1, 0, 0})->GetStationIdentifier()->GetStationName().ToString();
	ASSERT_NO_FATAL_FAILURE(SeatAnnAndBen(line));
	Bench.Step(Second);
	ann.GetScreen().Tap(EKeys::R);
	ben.GetScreen().Tap(EKeys::R);
	for (const FNetMachine* const player : {&ann, &ben, &ann, &ben})
	{
		PressOnScreen(Bench, *player, stop);
		Bench.Step(Second / 2);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return First->GetTrain()->GetTimeTable()->GetNumStops() == 4; }));
}
