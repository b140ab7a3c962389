#include "AlteredClient.h"
#include "AttackedServer.h"
#include "CampBuilder.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Engine/NetDriver.h"
#include "Equipment/QPEquipment.h"
#include "Mangle.h"
#include "Net/NetInterference.h"
#include "Pipes/QPPipeBuilder.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "RailwayBench.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadRemoteCallObject.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleContent.h"
#include "SampleRailwayRequests.h"
#include "SampleRequests.h"
#include "SampleTransportRequests.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"
#include "Vehicles/QPWheeledVehicleMovementComponent.h"

#include <limits>

namespace
{
	/** Things to drive and to ride, on the empty ground in the east of the camp. */
	class FYard
	{
	public:
		explicit FYard(UWorld* world) : World(world), Railway(world)
		{
			constexpr double Y = 30000;
			const auto tracks = Railway.Lay({{12000, Y, 0}, {20000, Y, 0}, {28000, Y, 0}, {36000, Y, 0}});
			Railway.LayCurve({28000, Y, 0}, {1, 0, 0}, {36000, Y + 2000, 0}, {1, 0, 0});
			Railway.AddStation({37600, Y, 0}, {1, 0, 0});
			Railway.AddStation({10400, Y, 0}, {-1, 0, 0});
			Railway.AddTrain(tracks[0], 6000, 1, true);
			Railway.AddTrain(tracks[2], 3000);
			for (const double x : {15000., 15800., 16600.})
			{
				BuildTruck(FVector(x, 20000, 50));
			}
			World->SpawnActor<AQPPipeBuilder>(
				LoadSample<AQPPipeBuilder>(TEXT("Vehicles/Build_PipeLayer")), FVector(15000, 23000, 10), FRotator::ZeroRotator);
			BuildTube();
			const FCampBuilder builder(World, FTransform(FVector(15000, 40000, 0)));
			const AActor* const pole = builder.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), FVector::ZeroVector);
			builder.AddWires(pole, {builder.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), FVector(2500, 0, 0))});
		}

		/** Moves the player to a random place, into a vehicle or into the tube. Gives the player something to wear. */
		void Place(AQPCharacterPlayer& player, FRandomStream& random)
		{
			static const TCHAR* const Tools[] = {TEXT("Equipment/BP_Parachute"), TEXT("Equipment/BP_RocketPack"),
				TEXT("Equipment/BP_FloatPack"), TEXT("Equipment/BP_Grapple"), TEXT("Equipment/BP_WireGlider"),
				TEXT("Equipment/BP_SpringBoots")};
			const auto pick = [&random](const auto& things) { return things[random.RandHelper(things.Num())]; };
			const auto jumpTo = [&player](const FVector& place)
			{ player.TeleportTo(place, player.GetActorRotation(), false, true); };
			if (AQPDriveablePawn* const vehicle = player.GetDrivenVehicle())
			{
				vehicle->DriverLeave();
			}
			if (player.GetQPMovementComponent()->IsInHyperPipe())
			{
				player.GetQPMovementComponent()->PipeHyperForceExit(false);
			}
			if (!player.IsAliveAndWell())
			{
				return;
			}
			if (player.GetActiveEquipments().Num() < 4)
			{
				player.EquipEquipment(
					player.SpawnEquipment(LoadSample<AQPEquipment>(Tools[random.RandHelper(int32(std::size(Tools)))]), &player));
			}
			TArray<AQPVehicle*> vehicles;
			for (AQPVehicle* const vehicle : TActorRange<AQPVehicle>(World))
			{
				if ((vehicle->IsA<AQPWheeledVehicle>() || vehicle->IsA<AQPLocomotive>() || vehicle->IsA<AQPPipeBuilder>()) &&
					vehicle->CanDriverEnter(&player))
				{
					vehicles.Add(vehicle);
				}
			}
			switch (random.RandHelper(8))
			{
			case 0:
				jumpTo(FVector(16000, 21000, 200 + random.RandHelper(2) * 5000));
				break;
			case 1:
				jumpTo(FVector(-18000, 10000, -100));
				break;
			case 2:
				jumpTo(Entrance->GetActorLocation() + FVector(-200, 0, 100));
				player.GetQPMovementComponent()->EnterPipeHyper(Entrance);
				break;
			case 3:
				jumpTo(FVector(16000, 40000, 400));
				break;
			case 4:
				if (!vehicles.IsEmpty())
				{
					jumpTo(pick(vehicles)->GetActorLocation() + FVector(0, 0, 600));
				}
				break;
			default:
				if (!vehicles.IsEmpty())
				{
					AQPVehicle* const vehicle = pick(vehicles);
					jumpTo(vehicle->GetActorLocation() + FVector(0, 0, 600));
					vehicle->DriverEnter(&player);
				}
			}
		}

		/** Fails the test if a player or a vehicle was thrown out of the world. */
		void ExpectAllInWorld() const
		{
			// Further than a vehicle can fly during a long attack.
			constexpr double Edge = 1e9;
			for (const APawn* const pawn : TActorRange<APawn>(World))
			{
				ASSERT_LT(pawn->GetActorLocation().Size(), Edge) << pawn->GetName();
				ASSERT_LT(pawn->GetVelocity().Size(), Edge) << pawn->GetName();
			}
		}

	private:
		void BuildTruck(const FVector& place)
		{
			AQPWheeledVehicle* const truck = World->SpawnActor<AQPWheeledVehicle>(
				LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), place, FRotator::ZeroRotator);
			FCampBuilder::Fill(truck->GetFuelInventory(), TEXT("Desc_Coal"), 50);
		}
		void BuildTube()
		{
			Entrance = World->SpawnActor<AQPPipeHyperStart>(
				LoadSample<AQPPipeHyperStart>(TEXT("Pipes/Build_TubeEntrance")), FVector(15000, 35000, 0), FRotator::ZeroRotator);
			UQPPipeConnectionComponentBase* from = Entrance->GetConnection0();
			for (int32 index = 0; index < 3; ++index)
			{
				const FTransform place(from->GetComponentLocation());
				AQPBuildablePipeHyper* const tube = World->SpawnActorDeferred<AQPBuildablePipeHyper>(
					LoadSample<AQPBuildablePipeHyper>(TEXT("Pipes/Build_Tube")), place);
				const FVector way(2000, 0, 500);
				*tube->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
				tube->GetConnection0()->SetConnection(from);
				tube->FinishSpawning(place);
				from = tube->GetConnection1();
			}
		}

		UWorld* const World;
		const FRailwayBench Railway;
		AQPPipeHyperStart* Entrance = nullptr;
	};

	/** Moves and drives with random keys, and damages the messages about it. */
	class FAlteredMover
	{
	public:
		FAlteredMover(FNetMachine& machine, int32 seed) : Machine(machine), Random(seed + GetMangleSeed()), Calls(machine, seed)
		{
			Calls.DamageCalls();
			TFunction<void*(UObject&, UFunction&, void*)>& change = Machine->GetNetDriver()->Interference->ChangeCall;
			change = [this, damage = MoveTemp(change)](UObject& target, UFunction& function, void* arguments)
			{
				if (function.GetFName() == TEXT("ServerMove"))
				{
					const TArray<FCharacterMove>& moves = *static_cast<const TArray<FCharacterMove>*>(arguments);
					if (!IsSending && !moves.IsEmpty())
					{
						LastMove = moves.Last();
						Clock = FMath::Max(Clock, LastMove.TimeStamp);
					}
					return arguments;
				}
				if (function.GetFName() == TEXT("ReplicateMovementClientToServer"))
				{
					return MoveTruck(*static_cast<const FTruckPlace*>(arguments));
				}
				if (function.GetFName() == TEXT("Server_UpdateHitResult") && Random.RandHelper(2) == 0)
				{
					return Aim(static_cast<const AActor&>(target), *static_cast<const FHitResult*>(arguments));
				}
				return IsAboutMoving(*function.GetOuterUClass()) ? damage(target, function, arguments) : arguments;
			};
		}

		void Tick()
		{
			const AQPPlayerController* const controller = Cast<AQPPlayerController>(Machine.GetController());
			AQPCharacterPlayer* const body = controller ? AQPCharacterPlayer::FindBody(controller->GetPawn()) : nullptr;
			if (!body)
			{
				return;
			}
			PressKeys();
			SendMoves(*body);
			if (AQPWheeledVehicle* const truck = Cast<AQPWheeledVehicle>(controller->GetPawn()))
			{
				UseTruck(*truck);
			}
			if (AQPLocomotive* const locomotive = Cast<AQPLocomotive>(controller->GetPawn()))
			{
				UseTrain(*body, *locomotive);
			}
			if (AQPPipeBuilder* const builder = Cast<AQPPipeBuilder>(controller->GetPawn()))
			{
				LayPipes(*builder);
			}
			constexpr int32 CallsPerFrame = 5;
			Calls.Repeat(CallsPerFrame);
		}

	private:
		/** Arguments of AQPWheeledVehicle::ReplicateMovementClientToServer. */
		struct FTruckPlace
		{
			FVector Location;
			FQuat Rotation;
			FVector Velocity;
		};

		/** Makes the truck fly, sink and turn over for some seconds, as fast as the server allows. */
		void* MoveTruck(const FTruckPlace& place)
		{
			constexpr double Step = 300;
			constexpr int32 FramesPerFlight = 100;
			if (Random.RandHelper(FramesPerFlight) == 0 || !bIsFlying)
			{
				bIsFlying = Random.RandHelper(2) == 0;
				// Often flies into another vehicle.
				TArray<FVector> others;
				for (const AQPVehicle* const vehicle : TActorRange<AQPVehicle>(Machine))
				{
					others.Add(vehicle->GetActorLocation() - place.Location);
				}
				Direction = Random.RandHelper(2) == 0 ? others[Random.RandHelper(others.Num())].GetSafeNormal() : Random.VRand();
				TruckPlace = place;
				return &TruckPlace;
			}
			TruckPlace.Location += Direction * Step;
			TruckPlace.Rotation = FRotator(Random.FRandRange(-180., 180.), Random.FRandRange(-180., 180.), 0).Quaternion();
			TruckPlace.Velocity = Direction * Pick({0., 1e4, -1e4, 1e300});
			return &TruckPlace;
		}

		/** Aims at a place around the pipe layer, above it, below it or in its middle. */
		void* Aim(const AActor& builder, const FHitResult& hit)
		{
			const double distance = Pick({0., 1e-3, 30., 1000., 25000.});
			AimedHit = hit;
			AimedHit.ImpactPoint = AimedHit.Location =
				builder.GetActorLocation() + Pick({Random.VRand(), FVector::UpVector, FVector::DownVector}) * distance;
			AimedHit.ImpactNormal = AimedHit.Normal = Pick({Random.VRand(), FVector::ZeroVector, FVector::DownVector});
			return &AimedHit;
		}

		static bool IsAboutMoving(const UClass& type)
		{
			const UClass* const types[] = {AQPDriveablePawn::StaticClass(), UQPWheeledVehicleMovementComponent::StaticClass(),
				UChaosVehicleMovementComponent::StaticClass(), UQPLocomotiveMovementComponent::StaticClass(),
				UQPRailroadRemoteCallObject::StaticClass(), USampleRailwayRequests::StaticClass(),
				USampleTransportRequests::StaticClass(), APlayerController::StaticClass()};
			return TArray<const UClass*>(types, int32(std::size(types)))
				.ContainsByPredicate([&type](const UClass* base) { return type.IsChildOf(base); });
		}

		template <typename T>
		T Pick(std::initializer_list<T> values)
		{
			return values.begin()[Random.RandHelper(int32(values.size()))];
		}

		void PressKeys()
		{
			const FKey key = Pick({EKeys::W, EKeys::W, EKeys::S, EKeys::A, EKeys::D, EKeys::SpaceBar, EKeys::LeftShift,
				EKeys::LeftControl, EKeys::H, EKeys::LeftMouseButton});
			Random.RandHelper(3) == 0 ? Machine.GetScreen().Release(key) : Machine.GetScreen().Press(key);
			if (Random.RandHelper(100) == 0)
			{
				Machine.GetScreen().Tap(EKeys::E);
			}
			Machine.GetScreen().MoveMouse(FVector2D(Random.FRandRange(-50., 50.), Random.FRandRange(-10., 10.)));
		}

		void SendMoves(AQPCharacterPlayer& body)
		{
			constexpr double infinity = std::numeric_limits<double>::infinity();
			constexpr double nan = std::numeric_limits<double>::quiet_NaN();
			constexpr int32 MaxMoves = 25;
			int32 numCalls = Random.RandHelper(200) == 0 ? 300 : Random.RandHelper(4);
			const bool isHopping = Random.RandHelper(4) == 0;
			const double step = Pick({0., 1e-300, 1e-9, 2e-6, 1e-4, 1e-3, 1. / 60, 0.5});
			const TGuardValue<bool> sending(IsSending, true);
			for (; numCalls > 0; --numCalls)
			{
				TArray<FCharacterMove> moves;
				moves.Init(LastMove, 1 + Random.RandHelper(MaxMoves));
				for (FCharacterMove& move : moves)
				{
					Clock += step;
					move.TimeStamp = Clock;
					if (isHopping)
					{
						// Jumps again and again, and may slide or hold on meanwhile.
						move.Flags ^= FSavedMove_Character::FLAG_JumpPressed;
					}
					switch (Random.RandHelper(8))
					{
					case 0:
						move.DeltaTime = float(Pick({0., -1., 1e-30, 1e-6, 0.5, 1e30, infinity, nan}));
						break;
					case 1:
						move.Acceleration =
							FVector(Pick({0., 2048., -2048., 1e30, infinity}), Pick({0., 1e-30, 2048.}), Pick({0., 1e30, nan}));
						break;
					case 2:
						move.ControlRotation =
							FRotator(Pick({0., 90., -1e30, 1e9}), Random.FRandRange(-180., 180.), Pick({0., 0., 1e30, nan}));
						break;
					case 3:
						move.Flags = uint8(Random.RandHelper(256));
						break;
					case 4:
						move.MovementMode = uint8(Random.RandHelper(256));
						break;
					case 5:
						move.Place.Location = FVector(Pick({0., 1e300, -1e18}), Pick({0., 1e300}), Pick({0., 100., nan}));
						move.Place.bIsRelative = true;
						move.Place.Base =
							Pick<UPrimitiveComponent*>({Cast<UPrimitiveComponent>(body.GetRootComponent()), nullptr});
						break;
					default:
						break;
					}
				}
				body.ServerMove(moves);
			}
		}

		void UseTruck(AQPWheeledVehicle& truck)
		{
			constexpr int32 Seldom = 10;
			if (Random.RandHelper(Seldom) != 0)
			{
				return;
			}
			TArray<AQPDrivingTargetList*> routes;
			for (AQPDrivingTargetList* const route : TActorRange<AQPDrivingTargetList>(Machine))
			{
				routes.Add(route);
			}
			switch (Random.RandHelper(10))
			{
			case 0:
			case 1:
				truck.Server_ToggleRecording();
				break;
			case 2:
				truck.Server_ToggleAutoPilot();
				break;
			case 3:
				truck.Server_TogglePathVisibility();
				break;
			case 4:
				truck.Server_SavePath(FString::Printf(TEXT("Way %d"), Random.RandHelper(5)));
				break;
			case 5:
				truck.Server_LoadPath(routes.IsEmpty() ? nullptr : routes[Random.RandHelper(routes.Num())]);
				break;
			case 6:
				truck.Server_ClearRecordedPath();
				break;
			case 7:
				truck.Server_DockToRefuelingStation();
				break;
			case 8:
				truck.SetIsMenuOpen(Random.RandHelper(2) == 0);
				break;
			default:
				truck.Server_DriverLeave();
			}
		}

		void UseTrain(const AQPCharacterPlayer& body, AQPLocomotive& locomotive)
		{
			USampleRailwayRequests* const requests = USampleRequests::Get<USampleRailwayRequests>(&body);
			AQPTrain* const train = locomotive.GetTrain();
			constexpr int32 Seldom = 5;
			if (!requests || !train || Random.RandHelper(Seldom) != 0)
			{
				return;
			}
			TArray<AQPTrainStationIdentifier*> stations;
			for (AQPTrainStationIdentifier* const station : TActorRange<AQPTrainStationIdentifier>(Machine))
			{
				stations.Add(station);
			}
			const int32 numStops = requests->GetStops(*train).Num();
			switch (Random.RandHelper(8))
			{
			case 0:
				USampleRequests::Get(&body)->Server_Open(&locomotive);
				break;
			case 1:
			case 2:
				if (!stations.IsEmpty())
				{
					requests->ChangeStop(&locomotive, INDEX_NONE,
						{.Kind = ESampleStopChange::Add, .Station = stations[Random.RandHelper(stations.Num())]});
				}
				break;
			case 3:
				if (numStops > 0)
				{
					requests->ChangeStop(
						&locomotive, Random.RandHelper(numStops), {.Kind = ESampleStopChange(Random.RandHelper(9))});
				}
				break;
			case 4:
				requests->Server_SetSelfDriving(&locomotive, Random.RandHelper(2) == 0);
				break;
			case 5:
				requests->Server_DockAtStation(&locomotive);
				break;
			case 6:
				UQPRemoteCallObject::FindLocal<UQPRailroadRemoteCallObject>(Machine)->Server_RerailTrain(train);
				break;
			default:
				locomotive.Server_DriverLeave();
			}
		}

		void LayPipes(AQPPipeBuilder& builder)
		{
			constexpr int32 Seldom = 10;
			if (Random.RandHelper(Seldom) != 0)
			{
				return;
			}
			switch (Random.RandHelper(6))
			{
			case 0:
				builder.SetRecipeFromIndex(Random.RandHelper(4));
				break;
			case 1:
				builder.OnSecondaryFirePressed();
				break;
			case 2:
				builder.SetupSplineAndSupport();
				break;
			default:
				builder.OnPrimaryFirePressed();
			}
		}

		FNetMachine& Machine;
		FRandomStream Random;
		/** Damages all calls about moving except for ServerMove. */
		FAlteredClient Calls;
		/** Last move that the unaltered part of the program has sent. */
		FCharacterMove LastMove;
		double Clock = 0.;
		bool IsSending = false;
		FTruckPlace TruckPlace;
		FHitResult AimedHit;
		FVector Direction;
		bool bIsFlying = false;
	};
}

TEST_F(Attacks, WithDamagedMoves)
{
	bPlaysRounds = false;
	FYard yard(Bench.Server);
	FRandomStream random(GetMangleSeed());
	int32 seed = 0;
	Attack(
		[&](FNetMachine& machine) -> FSend
		{
			const TSharedRef<FAlteredMover> mallory = MakeShared<FAlteredMover>(machine, ++seed);
			return [&, mallory]
			{
				const AQPPlayerState* const state = FindOnServer(TEXT("Mallory"));
				AQPCharacterPlayer* const body = state ? AQPCharacterPlayer::FindBody(state->GetPawn()) : nullptr;
				constexpr int32 FramesPerPlace = 3 * Second;
				if (body && random.RandHelper(FramesPerPlace) == 0)
				{
					yard.Place(*body, random);
				}
				mallory->Tick();
				yard.ExpectAllInWorld();
			};
		});
}
