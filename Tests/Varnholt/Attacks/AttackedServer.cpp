#include "AttackedServer.h"

#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPBuildable.h"
#include "Containers/StringConv.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformTime.h"
#include "Mangle.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "UObject/GarbageCollection.h"

#include <cstdio>
#include <cstdlib>
#include <malloc.h>

#if defined(__has_feature)
	#if __has_feature(address_sanitizer)
		#include <sanitizer/allocator_interface.h>
		#define WITH_ADDRESS_SANITIZER 1
	#endif
#endif

/** Rounds that one player can play in the camp. Rounds that leave the game are not listed. */
static const TCHAR* const Rounds[] = {TEXT("PlayBuildingRound"), TEXT("PlayTalkRound"), TEXT("PlayWritingRound"),
	TEXT("PlayDriveRound"), TEXT("PlayShootingRound"), TEXT("PlayShoppingRound"), TEXT("PlayTravellingRound"),
	TEXT("PlayLakeRound"), TEXT("PlayDeathRound"), TEXT("PlayChainRound"), TEXT("PlayTruckRound"), TEXT("PlayPortRound"),
	TEXT("PlaySightsRound"), TEXT("PlayWoodRound"), TEXT("PlayArmsRound"), TEXT("PlayWaterRound"), TEXT("PlayFactoryRound"),
	TEXT("PlayBlueprintRound"), TEXT("PlaySupplyRound"), TEXT("PlayRound")};

// FRandomPlayer

void FRandomPlayer::Tick()
{
	constexpr float Frame = 1.f / FNetBench::Second;
	// A round may not end, because the other player has changed the world.
	constexpr float MaxRoundSeconds = 60.f;
	// In real time, a round may take much longer, because some searches for a way take seconds per frame.
	constexpr double MaxRealSeconds = 5.;
	AQPPlayerController* const player = Cast<AQPPlayerController>(Machine.GetController());
	TimeLeft -= Frame;
	if (Round && (Round->IsOver() || Round->Player.Get() != player || TimeLeft < 0.f || RealSeconds > MaxRealSeconds))
	{
		NumStepsDone += Round->GetNumStepsDone();
		Round.Reset();
	}
	if (!player)
	{
		return;
	}
	if (!Round)
	{
		bIsResting = !bIsResting;
		TimeLeft = MaxRoundSeconds;
		RealSeconds = 0.;
		Round =
			FSampleRound::Make(bIsResting ? TEXT("PlayPauseRound") : Rounds[Random.RandHelper(int32(std::size(Rounds)))], player);
	}
	const double begin = FPlatformTime::Seconds();
	Machine.Do([&] { Round->Tick(Frame); });
	RealSeconds += FPlatformTime::Seconds() - begin;
}

// FAttackedServerTest

/** Returns true if the player has a character, even if it drives a vehicle at the moment. */
static bool HasBody(const FNetMachine& client)
{
	const APlayerController* const controller = client.GetController();
	return controller && AQPCharacterPlayer::FindBody(controller->GetPawn());
}

double FAttackedServerTest::GetSeconds()
{
	const char* const seconds = std::getenv("ALTERED_SECONDS");
	return seconds ? std::atof(seconds) : 6.;
}

double FAttackedServerTest::GetUsedMemory()
{
#ifdef WITH_ADDRESS_SANITIZER
	return double(__sanitizer_get_current_allocated_bytes()) / (1 << 20);
#else
	const struct mallinfo2 info = mallinfo2();
	return double(info.uordblks + info.hblkhd) / (1 << 20);
#endif
}

double FAttackedServerTest::AttackFor(double seconds, TFunctionRef<FSend(FNetMachine& mallory)> begin)
{
	/** Time that a client gets to join, in frames. */
	constexpr int32 MaxJoiningFrames = 30 * Second;
	FNetMachine* mallory = nullptr;
	TUniquePtr<FRandomPlayer> player;
	FSend send;
	int32 numFrames = 0;
	const double end = FPlatformTime::Seconds() + seconds;
	while (FPlatformTime::Seconds() < end && !HasFatalFailure())
	{
		// She stays in the game while she has no body of her own, for example in a vehicle.
		const bool isInGame = mallory && (send ? (*mallory)->IsNetMode(NM_Client) : HasBody(*mallory));
		if (mallory && !isInGame && (send || ++numFrames > MaxJoiningFrames))
		{
			send = nullptr;
			player.Reset();
			Bench.RemoveClient(*mallory);
			mallory = nullptr;
		}
		if (!mallory)
		{
			mallory = &Bench.StartClient(TEXT("?Name=Mallory"));
			numFrames = 0;
		}
		else if (isInGame)
		{
			if (!send)
			{
				++NumVisits;
				player = bPlaysRounds ? MakeUnique<FRandomPlayer>(*mallory, GetMangleSeed() + NumVisits) : nullptr;
				send = begin(*mallory);
			}
			if (player)
			{
				player->Tick();
			}
			send();
		}
		Honest->Tick();
		Bench.Step();
	}
	send = nullptr;
	player.Reset();
	if (mallory)
	{
		Bench.RemoveClient(*mallory);
	}
	// The server notices after some seconds that the client has gone.
	Bench.Step(20 * Second);
	WaitForBackgroundTasks();
	CollectGarbage(GARBAGE_COLLECTION_KEEPFLAGS);
	return GetUsedMemory();
}

void FAttackedServerTest::Attack(TFunctionRef<FSend(FNetMachine& mallory)> begin)
{
	// As on real servers, so that SlowestServerFrame says how long an attack can hold one up.
	IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"))->Set(true);
	// Otherwise, players would seldom have the items for what they want to try.
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	Ann = &Join(TEXT("Ann"));
	Honest = MakeUnique<FRandomPlayer>(*Ann, GetMangleSeed());
	const UWorld* const world = Ann->GetWorld();
	// The first part loads content and creates what the server keeps for each class.
	TArray<double> memory;
	for (int32 part = 0; part < 3; ++part)
	{
		memory.Add(AttackFor(GetSeconds() / 3, begin));
	}
	std::printf("Mallory joined %d times. Slowest frame of the server: %.0f ms. Memory: %.0f, %.0f, %.0f MB. Ann: %d steps\n",
		NumVisits, Bench.SlowestServerFrame, memory[0], memory[1], memory[2], Honest->GetNumStepsDone());
	// Generous limits, because the test build is slow, and because Mallory may build something.
	EXPECT_LT(Bench.SlowestServerFrame, 5000.);
	EXPECT_LT(memory[2] - memory[1], 50.);
	EXPECT_TRUE(Ann->GetWorld() == world && GetController(*Ann)) << "Ann has lost her connection";
	EXPECT_GT(Honest->GetNumStepsDone(), 0) << "Ann cannot play";
	Honest.Reset();
	ExpectToLoadFromSave();
}

void FAttackedServerTest::ExpectToLoadFromSave()
{
	const auto listBuildings = [this]
	{
		TArray<FString> names;
		for (const AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server.GetWorld()))
		{
			// While loading, pipes without a gauge get one if there is room for it now.
			const bool isGauge = building->IsA<AQPBuildablePipelineFlowIndicator>();
			if (!isGauge && !building->GetIsDismantled() && !building->GetIsLightweightTemporary())
			{
				names.Add(building->GetClass()->GetName());
			}
		}
		names.Sort();
		// Of several lines, a test prints only the difference.
		return std::string(TCHAR_TO_UTF8(*FString::Join(names, TEXT("\n"))));
	};
	Bench.RemoveClient(*Ann);
	Bench.Step(20 * Second);
	const std::string buildings = listBuildings();
	Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Attacked"));
	WaitForBackgroundTasks();
	Bench.Server.Browse(TEXT("memory://Camp?listen?loadgame=Attacked"));
	EXPECT_EQ(listBuildings(), buildings);
	const FNetMachine& ann = Bench.AddClient(TEXT("?Name=Ann"));
	constexpr float MaxJoiningSeconds = 30.f;
	EXPECT_TRUE(Bench.StepUntil([&] { return HasBody(ann); }, MaxJoiningSeconds)) << "Ann cannot join again";
}
