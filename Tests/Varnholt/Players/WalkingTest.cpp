#include "Components/BoxComponent.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Engine/DamageEvents.h"
#include "Framework/QPGameState.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/DamageType.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Machines/QPBuildableManufacturer.h"
#include "NamedThings.h"
#include "Power/QPPowerConnectionComponent.h"
#include "RailwayBench.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SamplePerson.h"
#include "ThingSeeker.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	/** Ann is controlled by an FSamplePerson, which finds its own way. */
	class Walking : public FJoinedPlayersTest
	{
	protected:
		explicit Walking(const TCHAR* map = TEXT("FlatGround")) : FJoinedPlayersTest(map) {}
		/** Lets Ann act in each frame until `act` returns true. Returns false if that takes too long. */
		template <typename Function>
		bool Try(Function&& act, int32 seconds = 15)
		{
			constexpr int32 FramesInSecond = 32;
			bool isDone = false;
			Ann.Do([&] { Person.StartOver(); });
			for (int32 frame = 0; !isDone && frame < seconds * FramesInSecond; ++frame)
			{
				Bench.Step();
				Ann.Do(
					[&]
					{
						Person.Live(1.f / FramesInSecond);
						isDone = act();
					});
			}
			return isDone;
		}
		template <typename T>
		T* Build(const TCHAR* recipe, const FTransform& place) const
		{
			const TSubclassOf<UQPRecipe> type = LoadSample<UQPRecipe>(TEXT("Signs"), recipe);
			T* const built = Bench.Server->SpawnActorDeferred<T>(AQPBuildable::GetBuildableClassFromRecipe(type), place);
			built->SetBuiltWithRecipe(type);
			built->FinishSpawning(place);
			return built;
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		FSamplePerson Person{GetController(Ann)};
	};
	/** Ann walks on the map where new games begin. */
	class WalkingByTheLake : public Walking
	{
	protected:
		WalkingByTheLake() : Walking(TEXT("Landing")) {}
		bool IsSwimming() const { return GetBody(Ann)->GetCharacterMovement()->IsSwimming(); }
	};
	class WalkingInTheCamp : public Walking
	{
	protected:
		WalkingInTheCamp() : Walking(TEXT("Camp")) {}
	};
}

TEST_F(Walking, MachinesOfOneTypeHaveDifferentNames)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	UQPPowerConnectionComponent* line = nullptr;
	for (const double distance : {1000., 2000., 3000., 4000.})
	{
		auto* const press = Bench.Server->SpawnActor<AQPBuildableManufacturer>(
			LoadSample<AActor>(TEXT("Machines/Build_TwoBeltPress")), feet + FVector(distance, 0, 0), FRotator::ZeroRotator);
		press->SetRecipe(distance < 1500 ? LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate")) : nullptr);
		const AActor* const burner = Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("Power/Build_WoodBurner")), feet - FVector(distance, 0, 0), FRotator::ZeroRotator);
		if (distance < 1500)
		{
			line = press->FindComponentByClass<UQPPowerConnectionComponent>();
			burner->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(line);
		}
		Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("World/Node_Coal")), FTransform(feet + FVector(0, -distance, 0)));
	}
	// Only the last one has no power line.
	for (const double distance : {1000., 2000., 3000., 4000., 5000.})
	{
		const AActor* const booster = Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("Pipes/Build_PipeBooster")), feet + FVector(distance, 2000, 0), FRotator::ZeroRotator);
		if (distance < 5000)
		{
			booster->FindComponentByClass<UQPPowerConnectionComponent>()->AddHiddenConnection(line);
		}
	}
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), feet + FVector(0, 3000, 0), FRotator::ZeroRotator);
	// Needs no power
	Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Pipes/Build_PipeValve")), feet + FVector(0, 1500, 0), FRotator::ZeroRotator);
	FString list;
	const auto isListed = [&]
	{
		list = FNamedThings(*GetController(Ann)).TellOfNear();
		return list.Contains(TEXT("Two-Belt Press 1 (makes Iron Plate, no power, 10 m")) &&
			   list.Contains(TEXT("Two-Belt Press 2 (no product chosen, no power line, 20 m")) &&
			   list.Contains(TEXT("Two-Belt Press 4 (no product chosen, no power line, 40 m")) &&
			   list.Contains(TEXT("Wood Burner 1 (no fuel, 10 m")) && list.Contains(TEXT("Wood Burner 2 (no power line, 20 m")) &&
			   list.Contains(TEXT("Small Smelter (no product chosen, no power line, 30 m")) &&
			   list.Contains(TEXT("Pipe Valve (15 m")) && list.Contains(TEXT("Coal 4 (40 m")) &&
			   list.Contains(TEXT("Pipe Booster 5 (no power line")) && list.Contains(TEXT(") and also 4;"));
	};
	EXPECT_TRUE(Bench.StepUntil(isListed)) << list;
	// Only the number of "Pipe Booster 4" is in the list, because it is like the others.
	FNamedThings::FThing booster;
	EXPECT_TRUE(FNamedThings(*GetController(Ann)).Find(TEXT("Pipe Booster 4"), booster));
	EXPECT_NEAR(booster.Place.X - feet.X, 4000., 1.);

	// Nobody misses a power line while machines need no power.
	AQPGameState* const game = AQPGameState::Find(Bench.Server.GetWorld());
	game->SetCheatNoPower(true);
	const auto isWaiting = [&] { return !isListed() && list.Contains(TEXT("Press 1 (makes Iron Plate, stands still, 10 m")); };
	EXPECT_TRUE(Bench.StepUntil(isWaiting)) << list;
	EXPECT_FALSE(list.Contains(TEXT("no power"))) << list;
	CastChecked<AQPBuildableManufacturer>(line->GetOwner())
		->GetInputInventory()
		->AddStack(FInventoryStack(10, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"))));
	EXPECT_TRUE(Bench.StepUntil([&] { return !isListed() && list.Contains(TEXT("Press 1 (makes Iron Plate, 10 m")); })) << list;
	game->SetCheatNoPower(false);
	EXPECT_TRUE(Bench.StepUntil(isListed)) << list;

	// Fuel does not help in a burner without a power line, even if it is the nearest. But nobody walks to another factory for that.
	const auto expectBurner = [&](const FVector& from, double distance)
	{
		AActor* const nearest = Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("Power/Build_WoodBurner")), from - FVector(500, 0, 0), FRotator::ZeroRotator);
		EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, nearest) != nullptr; }));
		FNamedThings::FThing burner;
		EXPECT_TRUE(FNamedThings(*GetController(Ann)).Find(TEXT("Wood Burner"), burner));
		EXPECT_NEAR(FVector::Dist2D(burner.Place, from), distance, 1.);
	};
	expectBurner(feet, 1000);
	const FVector away = feet - FVector(8000, 0, 0);
	FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(away + FVector(0, 0, 100), FRotator::ZeroRotator);
	Bench.Settle();
	expectBurner(away, 500);
}

TEST_F(Walking, NamesTargetsUntilTheyAreDeadOrBroken)
{
	const FVector place = GetBody(Ann)->GetActorLocation() + FVector(1500, 0, 0);
	const TMap<const TCHAR*, const TCHAR*> targets = {{TEXT("Creature_Hound"), TEXT("Hound")},
		{TEXT("Fence_Old"), TEXT("Old Fence")}, {TEXT("Gas_Rock"), TEXT("Gas Rock")},
		{TEXT("Flower_Spores"), TEXT("Spore Flower")}};
	for (const auto& target : targets)
	{
		const auto isNamed = [&]
		{
			FNamedThings::FThing thing;
			return FNamedThings(*GetController(Ann)).Find(target.Value, thing);
		};
		AActor* const thing =
			Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World"), target.Key), place, FRotator::ZeroRotator);
		EXPECT_TRUE(Bench.StepUntil(isNamed)) << FString(target.Value);
		thing->TakeDamage(1000, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Blast"))), nullptr, nullptr);
		EXPECT_TRUE(Bench.StepUntil([&] { return !isNamed(); }, 15)) << FString(target.Value);
	}
}

TEST_F(Walking, EndsWhereTheTargetIsVisible)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(500, 0, 0);
	for (int32 yaw = 0; yaw < 360; yaw += 5)
	{
		// The sign hangs on a post, which hides the sign's center from behind.
		const FTransform post(FRotator(0, yaw, 0), place);
		auto* const pole = Build<AQPBuildableSignSupport>(TEXT("Recipe_BuildSignPost"), post);
		auto* const sign = Build<AQPBuildableWidgetSign>(
			TEXT("Recipe_BuildSmallSign"), FTransform(post.GetRotation(), post.TransformPosition(FVector(0, 15, 125))));
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, sign) && Bench.FindCopy(Ann, pole); }));
		const AActor* const seen = Bench.FindCopy(Ann, sign);
		EXPECT_TRUE(Try([&] { return Person.WalkTo(seen) && Person.Sees(seen); }))
			<< yaw << ", at " << testing::PrintToString(GetBody(Ann)->GetActorLocation() - place);
		sign->Destroy();
		pole->Destroy();
		Bench.Step(8);
	}
}

TEST_F(Walking, PartlyHiddenTargetsCanBeSeen)
{
	const FVector eyes = GetBody(Ann)->GetPawnViewLocation();
	const FVector place = eyes * FVector(1, 1, 0) + FVector(1200, 0, 0);
	const AActor* const wheel =
		Ann.GetWorld()->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Power/Build_WindWheel")), place, FRotator(0, 30, 0));
	const auto addPost = [&](double width)
	{
		AActor* const post = Ann.GetWorld()->SpawnActor<AActor>();
		UBoxComponent* const box = NewObject<UBoxComponent>(post);
		box->InitBoxExtent(FVector(10, width / 2, 1000));
		box->SetCollisionProfileName(TEXT("BlockAll"));
		box->SetWorldLocation(eyes + FVector(600, 0, 0));
		box->RegisterComponent();
	};
	FVector aim;
	addPost(60);
	ASSERT_TRUE(Person.GetSight().FindAim(*wheel, aim));
	FHitResult hit;
	Ann.GetWorld()->LineTraceSingleByChannel(
		hit, eyes, eyes + (aim - eyes) * 2, ECC_Visibility, FCollisionQueryParams(TEXT("Walking"), false, GetBody(Ann)));
	EXPECT_EQ(hit.GetActor(), wheel);
	addPost(600);
	EXPECT_FALSE(Person.GetSight().FindAim(*wheel, aim));
}

TEST_F(Walking, DoesNotEndBetweenTwoFacingMachines)
{
	// Ann stands between two machines that face each other.
	const FVector here = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	for (const double side : {-800., 800.})
	{
		AActor* const smelter = Bench.Server->SpawnActor<AActor>(
			LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), FTransform(here + FVector(side, 0, 0)));
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter) != nullptr; }));
		const AActor* const seen = Bench.FindCopy(Ann, smelter);
		EXPECT_TRUE(Try([&] { return Person.WalkTo(seen) && Person.Sees(seen); }));
		EXPECT_GT(FMath::Abs(GetBody(Ann)->GetActorLocation().Y - here.Y), 150) << side;
	}
}

TEST_F(Walking, LeadsRoundALongWallToAThingBehindAFence)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const FVector place = feet + FVector(1200, 0, 0);
	const auto addWall = [&](const FVector& middle, const FVector& size)
	{
		for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
		{
			UBoxComponent* const box = NewObject<UBoxComponent>(world->SpawnActor<AActor>());
			box->InitBoxExtent(size / 2);
			box->SetCollisionProfileName(TEXT("BlockAll"));
			box->SetWorldLocation(middle);
			box->RegisterComponent();
		}
	};
	// Ann can get nearest to the container where she cannot see it. She first has to go farther away.
	addWall(place - FVector(330, 0, 0), FVector(20, 5000, 1000));
	for (const FVector& side : {FVector(1, 0, 0), FVector(0, 1, 0), FVector(0, -1, 0)})
	{
		addWall(place + side * 400, FVector(20, 20, 200) + FVector(FMath::Abs(side.Y), FMath::Abs(side.X), 0) * 800);
	}
	AActor* const container =
		Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Machines/Build_SmallContainer")), FTransform(place));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, container) != nullptr; }));
	const AActor* const seen = Bench.FindCopy(Ann, container);
	EXPECT_TRUE(Try([&] { return Person.WalkTo(seen) && Person.Sees(seen); }, 40))
		<< "at " << testing::PrintToString(GetBody(Ann)->GetActorLocation() - feet);
}

TEST_F(Walking, SuggestsAnotherResourceIfABuildingCoversTheNearest)
{
	const FVector feet = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const auto build = [&](const TCHAR* path, double distance)
	{ return Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(path), FTransform(feet + FVector(distance, 0, 0))); };
	for (const double distance : {1500., -4000., -6000.})
	{
		build(TEXT("World/Node_Coal"), distance);
	}
	AActor* const tower = build(TEXT("Building/Build_DeliveryTower"), 1500);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, tower) != nullptr; }));
	FPressClock clock;
	FThingSeeker seeker(GetController(Ann), clock);
	const auto expectAdvice = [&](const TCHAR* name, const TCHAR* other)
	{
		const auto fails = [&]
		{
			seeker.Live(1.f / 32);
			clock.Time += 1.f / 32;
			return seeker.WalkTo(name) == EPressResult::Impossible;
		};
		EXPECT_TRUE(Try(fails, 30)) << FString(name);
		const FString advice = seeker.TellOfWay();
		EXPECT_TRUE(advice.Contains(TEXT("Delivery Tower hides it")) && advice.Contains(other)) << advice;
		Ann.Do([&] { seeker.StartOver(); });
		clock.Restart();
	};
	expectAdvice(TEXT("Coal"), TEXT("\"Press WalkTo Coal 2\""));
}

TEST_F(Walking, EndsBesideAPlayerWhoStandsThere)
{
	const FNetMachine& ben = Join(TEXT("Ben"));
	const FVector place = GetBody(ben)->GetActorLocation();
	EXPECT_TRUE(Try([&] { return Person.WalkTo(place + FVector(1500, 0, 0)); }));
	EXPECT_TRUE(Try([&] { return Person.WalkTo(place); })) << testing::PrintToString(GetBody(Ann)->GetActorLocation() - place);
}

TEST_F(Walking, LeadsToTheSeatOfATruckOrToItsTrunk)
{
	const FVector place = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1500, 0, 50);
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FTransform(place));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, truck) != nullptr; }));
	const AActor* const seen = Bench.FindCopy(Ann, truck);
	// Ann begins behind the truck. In the second round she already stands at the trunk.
	for (const bool isForTrunk : {false, true, false})
	{
		EXPECT_TRUE(Try([&] { return Person.WalkTo(seen, isForTrunk) && Person.Sees(seen); })) << isForTrunk;
		EXPECT_EQ(GetBody(Ann)->GetCachedUseState().State == UQPUseState_WorkBench::StaticClass(), isForTrunk);
	}

	// She can look around from the seat, too.
	ASSERT_TRUE(truck->DriverEnter(Cast<AQPCharacterPlayer>(FindOnServer(TEXT("Ann"))->GetPawn())));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(Ann)->GetPawn() == seen; }));
	Ann.Do([&] { Person.TurnTo(FRotator(-40, 90, 0)); });
	Bench.Step(16);
	FVector eyes;
	FRotator view;
	GetController(Ann)->GetPlayerViewPoint(eyes, view);
	EXPECT_NEAR(view.Yaw, 90, 3);
	EXPECT_NEAR(view.Pitch, -40, 3);

	// She can also look around while she has no body.
	FindOnServer(TEXT("Ann"))->GetPlayerController()->UnPossess();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetController(Ann)->GetPawn(); }));
	Ann.Do([&] { Person.TurnTo(FRotator(0, 30, 0)); });
	EXPECT_NEAR(Person.GetView().Yaw, 30, 3);
}

TEST_F(Walking, LeadsRoundAWholeTrain)
{
	const FVector here = GetBody(Ann)->GetActorLocation() * FVector(1, 1, 0);
	const FRotator turn(0, 40, 0);
	const auto getPlace = [&](const FVector& fromHer) { return here + turn.RotateVector(fromHer); };
	const FRailwayBench railway(Bench.Server);
	railway.AddTrain(railway.LayOne(getPlace({-8000, 400, 0}), getPlace({8000, 400, 0})), 10800, 3);
	// The hall of the platform stands behind the train.
	AActor* const platform = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Railways/Build_GoodsPlatform")), FTransform(turn, getPlace({0, 400, 0})));
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, platform) != nullptr; }));
	const AActor* const seen = Bench.FindCopy(Ann, platform);
	EXPECT_TRUE(Try([&] { return Person.WalkTo(seen) && Person.Sees(seen); }, 40))
		<< "at " << testing::PrintToString(GetBody(Ann)->GetActorLocation() - here);
}

TEST_F(WalkingByTheLake, LeadsOutOfItOnAllSidesAndNeverIn)
{
	const FVector middle(-35000, 18000, 100);
	// The drop pod opens after a while.
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetCharacterMovement()->IsMovingOnGround(); }, 30));
	const FVector next(0, 2600, 0);
	for (const FVector& shore : {next, FVector(-3600, 0, 0), FVector(0, -2600, 0), FVector(3600, 0, 0)})
	{
		FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(middle + shore / 2, FRotator::ZeroRotator);
		ASSERT_TRUE(Bench.StepUntil([&] { return IsSwimming(); }));
		EXPECT_TRUE(Try([&] { return Person.WalkTo(middle + shore); }, 40))
			<< "at " << testing::PrintToString(GetBody(Ann)->GetActorLocation() - middle);
	}
	// The direct way to the next shore leads through the water.
	bool hasSwum = false;
	const auto walkRound = [&]
	{
		hasSwum |= IsSwimming();
		return Person.WalkTo(middle + next);
	};
	EXPECT_TRUE(Try(walkRound, 30)) << "at " << testing::PrintToString(GetBody(Ann)->GetActorLocation() - middle);
	EXPECT_FALSE(hasSwum);
}

TEST_F(WalkingByTheLake, EndsOnDryLandBesideAMachineInTheWater)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetCharacterMovement()->IsMovingOnGround(); }, 30));
	AActor* const pump = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_WaterPump")), FVector(-32450, 18000, -20), FRotator::ZeroRotator);
	for (const FVector& start : {FVector(-31000, 14600, 100), FVector(-29000, 18000, 100), FVector(-33500, 19000, 100)})
	{
		FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(start, FRotator::ZeroRotator);
		Bench.Settle(16);
		ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, pump) != nullptr; }));
		const AActor* const seen = Bench.FindCopy(Ann, pump);
		const bool isInWater = IsSwimming();
		bool hasSwum = false;
		const auto walk = [&]
		{
			hasSwum |= IsSwimming();
			return Person.WalkTo(seen) && Person.Sees(seen);
		};
		EXPECT_TRUE(Try(walk, 30)) << testing::PrintToString(start);
		EXPECT_FALSE(IsSwimming()) << testing::PrintToString(start);
		EXPECT_EQ(hasSwum, isInWater) << testing::PrintToString(start);
	}
}

TEST_F(WalkingByTheLake, EndsAshoreWithABuildingInHand)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->GetCharacterMovement()->IsMovingOnGround(); }, 30));
	AActor* const pump = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Machines/Build_WaterPump")), FVector(-34000, 17500, -20), FRotator::ZeroRotator);
	FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(FVector(-33000, 14000, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, pump) != nullptr; }));
	const auto takeBuilding = [&]
	{
		Person.TakeIntoGun(TEXT("Base Center"));
		return Person.GetPreview() != nullptr;
	};
	ASSERT_TRUE(Try(takeBuilding));
	FPressClock clock;
	FThingSeeker seeker(GetController(Ann), clock);
	const auto walk = [&]
	{
		seeker.Live(1.f / 32);
		clock.Time += 1.f / 32;
		return seeker.WalkTo(TEXT("Water Pump")) == EPressResult::Done;
	};
	EXPECT_TRUE(Try(walk, 30));
	EXPECT_FALSE(IsSwimming());
}

TEST_F(WalkingInTheCamp, LeadsRoundTheLakeInsteadOfIntoACornerOfItsShore)
{
	FindOnServer(TEXT("Ann"))->GetPawn()->TeleportTo(FVector(-20100, 9200, 100), FRotator::ZeroRotator);
	Bench.Settle(8);
	EXPECT_TRUE(Try([&] { return Person.WalkTo(FVector(-15950, 8600, 100)); }, 12))
		<< "at " << testing::PrintToString(GetBody(Ann)->GetActorLocation());
}
