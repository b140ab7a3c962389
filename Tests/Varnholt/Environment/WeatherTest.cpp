#include "Conveyors/QPBuildableConveyorBelt.h"
#include "EngineUtils.h"
#include "Environment/QPEnvironmentSettings.h"
#include "Environment/QPPlanet.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Environment/QPWeatherReaction.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "JoinedPlayers.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "SampleContent.h"
#include "SampleRound.h"

// Weather on a dedicated server, and on a server whose host plays

namespace
{
	constexpr int32 Clear = 0;
	constexpr int32 Cloudy = 1;
	constexpr int32 Rain = 2;

	class Weather : public testing::TestWithParam<bool>
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		static AQPSkySphere& GetSky(UWorld* world) { return **TActorIterator<AQPSkySphere>(world); }
		/** Returns the strength of the rain in materials. */
		static float GetRain(UWorld* world)
		{
			float rain = -1;
			world->GetParameterCollectionInstance(UQPEnvironmentSettings::GetWeatherParameters())
				->GetScalarParameterValue(TEXT("Rain"), rain);
			return rain;
		}
		AQPCharacterPlayer* GetBody(const FNetMachine& client) const
		{
			return client.GetController() ? Cast<AQPCharacterPlayer>(client.GetController()->GetPawn()) : nullptr;
		}
		FNetMachine& Join(const TCHAR* name)
		{
			FNetMachine& client = Bench.AddClient(FString(TEXT("?Name=")) + name);
			EXPECT_TRUE(Bench.StepUntil(
				[&] { return GetBody(client) && !CastChecked<AQPPlayerController>(client.GetController())->IsRespawning(); }));
			return client;
		}

		FNetBench Bench{{.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = GetParam()}};
	};
	INSTANTIATE_TEST_SUITE_P(Hosts, Weather, testing::Bool(),
		[](const testing::TestParamInfo<bool>& info) { return info.param ? "Dedicated" : "WhoPlay"; });
}

TEST_P(Weather, IsReplicatedToAllClientsIncludingLateJoiners)
{
	AQPSkySphere& sky = GetSky(Bench.Server);
	sky.SetIsWeatherLocked(true);
	FNetMachine& ann = Join(TEXT("Ann"));
	const auto agree = [&](int32 weather, float rain)
	{
		return Bench.StepUntil(
			[&]
			{
				const auto isThere = [&](UWorld* world)
				{ return GetSky(world).GetCurrentWeatherStateID() == weather && GetRain(world) == rain; };
				return isThere(Bench.Server) && !Bench.Clients.ContainsByPredicate(
													[&](const TUniquePtr<FNetMachine>& client) { return !isThere(*client); });
			});
	};
	sky.SetWeatherState(Rain);
	EXPECT_TRUE(agree(Rain, 1));
	FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_TRUE(agree(Rain, 1));
	const float minute = AQPTimeOfDaySubsystem::SECONDS_PER_MINUTE;
	const AQPTimeOfDaySubsystem& clock = *AQPTimeOfDaySubsystem::Get(Bench.Server.GetWorld());
	EXPECT_NEAR(AQPTimeOfDaySubsystem::Get(ben.GetWorld())->GetDaySeconds(), clock.GetDaySeconds(), minute);

	// The rain stops, and starts again before it has ended completely.
	sky.SetWeatherState(Cloudy);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetRain(ann) < 0.7f; }));
	sky.SetWeatherState(Rain);
	Bench.Step(96);
	EXPECT_TRUE(agree(Rain, 1));

	// The client is also notified when the weather changes back to that of the level's start.
	sky.SetWeatherState(Clear);
	EXPECT_TRUE(agree(Clear, 0));
	EXPECT_FALSE(GetSky(ann).GetWeatherReaction(Rain));
	Join(TEXT("Carl"));
	EXPECT_TRUE(agree(Clear, 0));

	// A type of weather can be chosen at random from its first day on.
	int32& firstDay = const_cast<FWeatherChanceEntry&>(sky.GetWeatherStates()[Rain]).mWeatherStartupDelayDays;
	for (const bool isItsTime : {false, true})
	{
		firstDay = clock.GetPassedDays() + (isItsTime ? 0 : 1);
		bool hasRained = false;
		for (int32 draw = 0; draw < 100; ++draw)
		{
			sky.GetNewWeatherState();
			hasRained |= sky.GetCurrentWeatherStateID() == Rain;
		}
		EXPECT_EQ(hasRained, isItsTime);
	}
}

TEST_P(Weather, PlanetIsAtTheSamePlaceForAllPlayers)
{
	AQPPlanet& planet = **TActorIterator<AQPPlanet>(Bench.Server.GetWorld());
	FNetMachine& ann = Join(TEXT("Ann"));
	const auto isSeenBy = [&](UWorld* world)
	{
		return Bench.StepUntil(
			[&]
			{
				const TActorIterator<AQPPlanet> copy(world);
				return copy && FVector::Dist(copy->GetActorLocation(), planet.GetActorLocation()) < 1000;
			},
			20);
	};
	const FVector before = planet.GetActorLocation();
	planet.EnableMovement(false);
	planet.SetPosition(0.5f);
	Bench.Step(16);
	EXPECT_GT(FVector::Dist(before, planet.GetActorLocation()), 100'000);
	EXPECT_TRUE(isSeenBy(ann));
	EXPECT_TRUE(isSeenBy(Join(TEXT("Ben"))));
	planet.SetMovementMultiplier(100);
	planet.EnableMovement(true);
	Bench.Step(64);
	EXPECT_LT(planet.GetActorLocation().X, -100'000) << "on its way down";
}

TEST_P(Weather, RadiationReachesPlayersFarFromOthers)
{
	// 2 km away from all other players, beside a belt with radioactive ore.
	const FVector away(200'000, 0, 1000);
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const onServer = Cast<AQPCharacterPlayer>(Bench.Server->GetGameState()->PlayerArray.Last()->GetPawn());
	for (AQPCharacterPlayer* const body : {onServer, GetBody(ann)})
	{
		body->GetCharacterMovement()->DisableMovement();
		body->SetActorLocation(away);
	}
	AQPBuildableConveyorBelt* const belt = Bench.Server->SpawnActorDeferred<AQPBuildableConveyorBelt>(
		LoadSample<AActor>(TEXT("Conveyors/Build_SlowBelt")), FTransform(away - FVector(1000, 0, 0)));
	const FVector tangent(1000, 0, 0);
	*belt->GetMutableSplinePointData() = {{FVector::ZeroVector, tangent, tangent}, {tangent, tangent, tangent}};
	belt->FinishSpawning(belt->GetActorTransform());
	Bench.Step(2);
	const FInventoryItem ore(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_GlowOre")));
	belt->SetItems({{ore, 900}, {ore, 700}, {ore, 500}});
	const auto isWarned = [&](bool expected)
	{
		return Bench.StepUntil(
			[&] { return onServer->IsInRadioActiveZone() == expected && GetBody(ann)->IsInRadioActiveZone() == expected; });
	};
	EXPECT_TRUE(isWarned(true));
	belt->SetItems({});
	EXPECT_TRUE(isWarned(false));
}

TEST(LakeRound, CanBePlayedByTwoPlayersAtOnce)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FNetBench bench({.Map = TEXT("Camp"), .GameInstance = UQPGameInstance::StaticClass()});
	TArray<TUniquePtr<FSampleRound>> rounds;
	for (const TCHAR* const name : {TEXT("?Name=Ann"), TEXT("?Name=Ben")})
	{
		FNetMachine& client = bench.AddClient(name);
		// Places the players nearby, so that they do not have to walk all the way from the camp.
		bench.Server->GetGameState()->PlayerArray.Last()->GetPawn()->SetActorLocation(
			FVector(-11000, 8000 + 300 * rounds.Num(), 100));
		rounds.Add(FSampleRound::Make(TEXT("PlayLakeRound"), CastChecked<AQPPlayerController>(client.GetController())));
	}
	while (rounds.ContainsByPredicate([](const TUniquePtr<FSampleRound>& round) { return !round->IsOver(); }))
	{
		bench.Step();
		for (const TUniquePtr<FSampleRound>& round : rounds)
		{
			round->Tick(1.f / 32);
		}
	}
	for (const TUniquePtr<FSampleRound>& round : rounds)
	{
		EXPECT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
	}
}
