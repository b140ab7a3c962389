#include "AlteredClient.h"
#include "Async/TaskGraphInterfaces.h"
#include "AttackedServer.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPDismantleInterface.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetDriver.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameSession.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformTime.h"
#include "Mangle.h"
#include "Pipes/Tubes/QPBuildablePipeHyper.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "Pipes/Tubes/QPPipeHyperStart.h"
#include "RailwayBench.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "TestPlayer.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "Vehicles/QPDriveablePawn.h"

#include <cstdio>

namespace
{
	/**
	 * Mallory's altered client sends valid and damaged calls at moments in which the unaltered game sends few or none: before she has a
	 * character, while she is dead, in a vehicle, a tube or the landing pod, when somebody revives her or dismantles the building that
	 * she has open, while the server saves, loads a save or changes the map, and in the frame in which she leaves.
	 */
	class BadMoments : public FAttackedServerTest, public testing::WithParamInterface<EHost>
	{
	protected:
		BadMoments() : FAttackedServerTest(TEXT("Camp"), GetParam()) {}

		/** Lets Mallory attack for this number of seconds. Returns the memory in MB that a new world uses afterwards. */
		double AttackFor(double seconds);
		bool IsAnnInGame() const { return GetController(*Ann) && Ann->GetWorld()->GetNetDriver(); }

		FNetMachine* Ann = nullptr;
		TUniquePtr<FRandomPlayer> Honest;
		/** Player on the server's own computer. Null if the server is dedicated. */
		TUniquePtr<FRandomPlayer> Host;
		/** Longest processor time of a server frame in which the server neither saved nor loaded, in ms. */
		double SlowestFrame = 0.;
		const char* SlowestMoment = "";
		/** Greatest number of frames that Ann had to wait until she was in the game again. */
		int32 LongestWait = 0;
		int32 NumVisits = 0;
		int32 NumWorlds = 0;
		/** Number of frames in which Mallory has sent calls. */
		int32 NumAttacks = 0;

	private:
		struct FMoment
		{
			const char* Name;
			void (BadMoments::*Begin)();
			/** Frequency, relative to the other moments. */
			int32 Weight;
		};
		static const FMoment Moments[];

		/** Lets Mallory play like an honest player for a while, so that there are valid calls to damage and repeat. */
		void Play() { FramesLeft = 10 * Second; }
		void Die();
		void GetRevived();
		void TakeSeat();
		void EnterTube();
		void OpenBuilding();
		void LoseOpenBuilding();
		void Save();
		void LoadSave();
		void ChangeMap();
		void GetKicked();
		void Leave();
		void JoinTwice();
		/** Changes the delay and loss of packets, so that calls arrive after the moment for which they were sent. */
		void ChangeLine();

		AQPPlayerController* FindMalloryOnServer() const;
		AQPCharacterPlayer* FindBodyOnServer() const;
		template <typename T>
		T* PickActor(TFunctionRef<bool(T*)> isAllowed);
		void Travel(const FString& url);
		/** Adds what the maps do not have: a train, a tube, and free buildings. */
		void PrepareNewWorld();
		void BeginMoment();
		void SendCalls();
		/** Sends the calls with which players die and respawn, in a random order. */
		void SendCallsOfDeath();
		void Step();

		FRandomStream Random{GetMangleSeed()};
		FNetMachine* Mallory = nullptr;
		TUniquePtr<FRandomPlayer> Player;
		TUniquePtr<FAlteredClient> Client;
		/** World in which Client attacks. */
		const UWorld* AttackedWorld = nullptr;
		/** Building that Mallory has open, on the server. */
		TWeakObjectPtr<AQPBuildable> Opened;
		const FMoment* Moment = nullptr;
		int32 FramesLeft = 0;
		int32 FramesWithoutAnn = 0;
		bool IsSavingOrLoading = false;
	};

	const BadMoments::FMoment BadMoments::Moments[] = {
		{"playing", &BadMoments::Play, 2},
		{"dying", &BadMoments::Die, 4},
		{"being revived", &BadMoments::GetRevived, 3},
		{"taking a seat", &BadMoments::TakeSeat, 4},
		{"entering a tube", &BadMoments::EnterTube, 2},
		{"opening a building", &BadMoments::OpenBuilding, 3},
		{"losing the open building", &BadMoments::LoseOpenBuilding, 3},
		{"saving", &BadMoments::Save, 4},
		{"loading a save", &BadMoments::LoadSave, 1},
		{"changing the map", &BadMoments::ChangeMap, 1},
		{"being kicked", &BadMoments::GetKicked, 1},
		{"leaving", &BadMoments::Leave, 1},
		{"joining twice", &BadMoments::JoinTwice, 1},
		{"changing the line", &BadMoments::ChangeLine, 1},
	};
}

AQPPlayerController* BadMoments::FindMalloryOnServer() const
{
	const AQPPlayerState* const state = FindOnServer(TEXT("Mallory"));
	return state ? state->GetOwningController() : nullptr;
}

AQPCharacterPlayer* BadMoments::FindBodyOnServer() const
{
	const AQPPlayerController* const controller = FindMalloryOnServer();
	return controller ? AQPCharacterPlayer::FindBody(controller->GetPawn()) : nullptr;
}

template <typename T>
T* BadMoments::PickActor(TFunctionRef<bool(T*)> isAllowed)
{
	TArray<T*> actors;
	for (T* const actor : TActorRange<T>(Bench.Server.GetWorld()))
	{
		if (isAllowed(actor))
		{
			actors.Add(actor);
		}
	}
	return actors.IsEmpty() ? nullptr : actors[Random.RandHelper(actors.Num())];
}

void BadMoments::Die()
{
	if (AQPPlayerController* const controller = GetController(*Mallory))
	{
		controller->Suicide();
	}
}

void BadMoments::GetRevived()
{
	if (AQPCharacterPlayer* const body = FindBodyOnServer())
	{
		body->RevivePlayerWithFullHealth();
	}
}

void BadMoments::TakeSeat()
{
	AQPCharacterPlayer* const body = FindBodyOnServer();
	AQPDriveablePawn* const vehicle =
		body && body->IsAliveAndWell()
			? PickActor<AQPDriveablePawn>([&](const AQPDriveablePawn* seat) { return seat->CanDriverEnter(body); })
			: nullptr;
	if (vehicle)
	{
		vehicle->DriverEnter(body);
	}
}

void BadMoments::EnterTube()
{
	AQPCharacterPlayer* const body = FindBodyOnServer();
	AQPPipeHyperStart* const entrance =
		body && !body->IsDrivingVehicle() ? PickActor<AQPPipeHyperStart>([](const AQPPipeHyperStart*) { return true; }) : nullptr;
	if (entrance)
	{
		body->SetActorLocation(entrance->GetActorLocation());
		body->GetQPMovementComponent()->EnterPipeHyper(entrance);
	}
}

void BadMoments::PrepareNewWorld()
{
	constexpr double Length = 20000;
	UWorld* const world = Bench.Server.GetWorld();
	if (TActorIterator<AQPPipeHyperStart>(world))
	{
		return;
	}
	AQPGameState::Find(world)->SetCheatNoCost(true);
	const FRailwayBench railway(world);
	const FVector place(0, 30000, 0);
	railway.AddTrain(railway.LayOne(place, place + FVector(Length, 0, 0)), Length / 2, 1);

	const FTransform start(place + FVector(0, 2000, 100));
	AQPPipeHyperStart* const entrance = world->SpawnActor<AQPPipeHyperStart>(
		LoadSample<AQPPipeHyperStart>(TEXT("Pipes/Build_TubeEntrance")), start.GetLocation(), start.Rotator());
	const FTransform end(entrance->GetConnection0()->GetComponentLocation());
	AQPBuildablePipeHyper* const tube =
		world->SpawnActorDeferred<AQPBuildablePipeHyper>(LoadSample<AQPBuildablePipeHyper>(TEXT("Pipes/Build_Tube")), end);
	const FVector way(Length, 0, 0);
	*tube->GetMutableSplinePointData() = {{FVector::ZeroVector, way, way}, {way, way, way}};
	tube->GetConnection0()->SetConnection(entrance->GetConnection0());
	tube->FinishSpawning(end);
}

void BadMoments::OpenBuilding()
{
	AQPCharacterPlayer* const body = FindBodyOnServer();
	USampleRequests* const requests = body && GetBody(*Mallory) ? USampleRequests::Get(GetBody(*Mallory)) : nullptr;
	AQPBuildable* const building =
		requests ? PickActor<AQPBuildable>([&](AQPBuildable* candidate)
					   { return Bench.FindCopy(*Mallory, candidate) && IQPUseableInterface::Execute_IsUseable(candidate); })
				 : nullptr;
	if (building)
	{
		body->SetActorLocation(building->GetActorLocation() + FVector(0, 0, 300));
		requests->Server_Open(Bench.FindCopy(*Mallory, building));
		Opened = building;
	}
}

void BadMoments::LoseOpenBuilding()
{
	if (Opened.IsValid())
	{
		IQPDismantleInterface::Execute_Dismantle(Opened.Get());
	}
}

void BadMoments::Save()
{
	IsSavingOrLoading = true;
	Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("BadMoments"));
}

void BadMoments::Travel(const FString& url)
{
	IsSavingOrLoading = true;
	++NumWorlds;
	Bench.Server->ServerTravel(TEXT("memory://") + url, true);
}

void BadMoments::LoadSave()
{
	// Saves before, because the last save may be from another map.
	Save();
	WaitForBackgroundTasks();
	Travel(Bench.Server->URL.Map + TEXT("?listen?loadgame=BadMoments"));
}

void BadMoments::ChangeMap()
{
	static const TCHAR* const maps[] = {TEXT("Camp"), TEXT("Landing"), TEXT("Railway")};
	Travel(maps[Random.RandHelper(int32(std::size(maps)))] + FString(TEXT("?listen")));
}

void BadMoments::GetKicked()
{
	if (AQPPlayerController* const controller = FindMalloryOnServer())
	{
		Bench.Server->GetAuthGameMode()->GameSession->KickPlayer(controller, INVTEXT("Enough"));
	}
}

void BadMoments::Leave()
{
	Mallory->Browse(TEXT("Menu"));
}

void BadMoments::JoinTwice()
{
	Mallory = &Bench.StartClient(TEXT("?Name=Mallory"));
}

void BadMoments::ChangeLine()
{
	Bench.Network.SetConditions(GoodAndBadLine[Random.RandHelper(int32(std::size(GoodAndBadLine)))]);
}

void BadMoments::BeginMoment()
{
	FramesLeft = 4 + Random.RandHelper(2 * Second);
	int32 total = 0;
	for (const FMoment& moment : Moments)
	{
		total += moment.Weight;
	}
	int32 choice = Random.RandHelper(total);
	Moment = Moments;
	while (choice >= Moment->Weight)
	{
		choice -= Moment->Weight;
		++Moment;
	}
	(this->*Moment->Begin)();
}

void BadMoments::SendCallsOfDeath()
{
	static const TCHAR* const functions[] = {TEXT("Server_StartRespawn"), TEXT("Server_Respawn"), TEXT("Server_FinishRespawn"),
		TEXT("Server_ClientDoneRespawning"), TEXT("Server_Suicide")};
	AQPPlayerController* const controller = GetController(*Mallory);
	for (int32 count = Random.RandHelper(8); count > 0; --count)
	{
		UFunction* const function = controller->FindFunctionChecked(functions[Random.RandHelper(int32(std::size(functions)))]);
		controller->GetNetDriver()->ProcessRemoteFunction(controller, function, nullptr, nullptr, nullptr, nullptr);
	}
}

void BadMoments::SendCalls()
{
	constexpr int32 CallsPerFrame = 10;
	const UWorld* const world = Mallory->GetWorld();
	const bool isInGame = world && world->GetNetDriver() && GetController(*Mallory);
	if (!isInGame || world != AttackedWorld)
	{
		Client.Reset();
		Player.Reset();
		AttackedWorld = nullptr;
	}
	if (!isInGame)
	{
		return;
	}
	if (!Client)
	{
		Client = MakeUnique<FAlteredClient>(*Mallory, ++NumVisits);
		Client->DamageCalls();
		Player = MakeUnique<FRandomPlayer>(*Mallory, GetMangleSeed() + NumVisits);
		AttackedWorld = world;
	}
	++NumAttacks;
	if (!Moment || Moment->Begin == &BadMoments::Play)
	{
		Player->Tick();
	}
	Client->Send(CallsPerFrame);
	Client->Repeat(CallsPerFrame);
	// A living player gets further with all other calls.
	constexpr int32 FramesBetween = 8;
	constexpr int32 FramesBetweenWhileAlive = 512;
	const AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(GetController(*Mallory)->GetPawn());
	if (Random.RandHelper(body && body->IsAliveAndWell() ? FramesBetweenWhileAlive : FramesBetween) == 0)
	{
		SendCallsOfDeath();
	}
}

void BadMoments::Step()
{
	for (const TUniquePtr<FNetMachine>& client : Bench.Clients)
	{
		// All clients run on the same computer, whose account they would use for joining again.
		client->GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(
			MakeTestId(client.Get() == Ann ? TEXT("Ann") : TEXT("Mallory")));
	}
	Bench.SlowestServerFrame = 0.;
	Bench.Step();
	if (!IsSavingOrLoading && Bench.SlowestServerFrame > SlowestFrame)
	{
		SlowestFrame = Bench.SlowestServerFrame;
		SlowestMoment = Moment ? Moment->Name : "";
	}
	IsSavingOrLoading = false;
	FramesWithoutAnn = IsAnnInGame() ? 0 : FramesWithoutAnn + 1;
	LongestWait = FMath::Max(LongestWait, FramesWithoutAnn);
}

double BadMoments::AttackFor(double seconds)
{
	constexpr int32 MaxJoiningFrames = 5 * Second;
	const auto removeMallory = [this]
	{
		Client.Reset();
		Player.Reset();
		AttackedWorld = nullptr;
		Mallory = nullptr;
		for (int32 index = Bench.Clients.Num() - 1; index >= 0; --index)
		{
			if (Bench.Clients[index].Get() != Ann)
			{
				Bench.RemoveClient(*Bench.Clients[index]);
			}
		}
	};
	int32 numFramesAway = 0;
	const double end = FPlatformTime::Seconds() + seconds;
	while (FPlatformTime::Seconds() < end && !HasFatalFailure())
	{
		numFramesAway = Mallory && Mallory->GetWorld() && Mallory->GetWorld()->GetNetDriver() ? 0 : numFramesAway + 1;
		if (!Mallory || numFramesAway > MaxJoiningFrames)
		{
			removeMallory();
			Mallory = &Bench.StartClient(TEXT("?Name=Mallory"));
			numFramesAway = 0;
		}
		PrepareNewWorld();
		SendCalls();
		if (--FramesLeft <= 0)
		{
			BeginMoment();
		}
		Honest->Tick();
		if (Host)
		{
			Host->Tick();
		}
		Step();
	}
	removeMallory();
	Travel(TEXT("Camp?listen"));
	for (int32 frame = 0; frame < 2 * Second; ++frame)
	{
		Step();
	}
	WaitForBackgroundTasks();
	CollectGarbage(GARBAGE_COLLECTION_KEEPFLAGS);
	return GetUsedMemory();
}

TEST_P(BadMoments, DoNotLetAlteredClientsHarmTheServer)
{
	IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"))->Set(true);
	Ann = &Join(TEXT("Ann"));
	Honest = MakeUnique<FRandomPlayer>(*Ann, GetMangleSeed());
	Host = GetParam() == EHost::Playing ? MakeUnique<FRandomPlayer>(Bench.Server, GetMangleSeed() + 1) : nullptr;
	TArray<double> memory;
	for (int32 part = 0; part < 3; ++part)
	{
		memory.Add(AttackFor(GetSeconds() / 3));
	}
	std::printf("Mallory attacked in %d frames, joined %d times, in %d worlds. Slowest frame of the server: %.0f ms, while %s. "
				"Memory: %.0f, %.0f, %.0f MB. "
				"Ann: %d steps, and %.1f s without a server\n",
		NumAttacks, NumVisits, NumWorlds, SlowestFrame, SlowestMoment, memory[0], memory[1], memory[2], Honest->GetNumStepsDone(),
		double(LongestWait) / Second);
	// Generous limits, because the test build is slow.
	EXPECT_LT(SlowestFrame, 5000.);
	EXPECT_LT(memory[2] - memory[1], 50.);
	EXPECT_LT(LongestWait, 10 * Second) << "Ann has lost her connection";
	EXPECT_TRUE(IsAnnInGame());
}

INSTANTIATE_TEST_SUITE_P(Hosts, BadMoments, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());
