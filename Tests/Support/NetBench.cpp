#include "NetBench.h"

#include "Async/TaskGraphInterfaces.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/LocalPlayer.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PackageMapClient.h"
#include "EngineUtils.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/CoreGlobals.h"
#include "TestConditions.h"
#include "TestGraph.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "ThreadClock.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Property.h"

// FNetMachine

FNetMachine::FNetMachine(UClass* gameInstance, bool isDedicated, bool hasDisk)
	: Screen(isDedicated ? nullptr : MakeUnique<FTestScreen>(false, hasDisk))
{
	const FTestScreen::FTurn turn(Screen.Get());
	GameInstance = NewObject<UGameInstance>(&GetTestEngine(), gameInstance ? gameInstance : UGameInstance::StaticClass());
	GameInstance->InitializeStandalone();
	GameInstance->GetWorldContext()->RunAsDedicated = isDedicated;
	if (!isDedicated)
	{
		GameInstance->CreateViewport();
		FString error;
		GameInstance->CreateLocalPlayer(0, error, false);
	}
}

FNetMachine::~FNetMachine()
{
	const FTestScreen::FTurn turn(Screen.Get());
	UWorld* const world = GetWorld();
	if (world)
	{
		world->EndPlay(EEndPlayReason::Quit);
		world->CloseConnections();
	}
	GameInstance->Shutdown();
	if (world)
	{
		world->DestroyWorld(true);
	}
	GameInstance->MarkAsGarbage();
}

UWorld* FNetMachine::GetWorld() const
{
	return GameInstance->GetWorld();
}

APlayerController* FNetMachine::GetController() const
{
	return GameInstance->GetFirstLocalPlayerController();
}

void FNetMachine::Browse(const FString& url)
{
	const FTestScreen::FTurn turn(Screen.Get());
	FWorldContext& context = *GameInstance->GetWorldContext();
	FString error;
	const EBrowseReturnVal::Type result = GEngine->Browse(context, FURL(nullptr, *url, TRAVEL_Absolute), error);
	checkf(result != EBrowseReturnVal::Failure, TEXT("%s"), *error);
}

void FNetMachine::Step(float deltaSeconds)
{
	const FTestScreen::FTurn turn(Screen.Get());
	GEngine->TickGame(*GameInstance->GetWorldContext(), deltaSeconds);
	if (Screen)
	{
		FSlateApplication::Get().Tick(deltaSeconds);
	}
}

// FNetBench

static const FString& GetGraphOfGame()
{
	static const FString graph = GetDefault<UNetDriver>()->ReplicationDriverClassName;
	return graph;
}

FNetBench::FNetBench(const FOptions& options)
	: Network(FMemoryNetwork::Get())
	, Content(TEXT("/NetBench/"))
	, GameInstance(options.GameInstance)
	, Server(options.GameInstance, options.IsDedicated)
{
	const FTestConditions& conditions = FTestConditions::Get();
	Network.Reset(conditions.Seed);
	Network.SetConditions(conditions.Line);
	// Turns off the time limit for sending. It would send less per frame on a busy computer, and tests count frames.
	IConsoleManager::Get().FindConsoleVariable(TEXT("net.EvenFrames"))->Set(false);
	Content.Write(TEXT("Maps.json"), R"({ "Field": { "type": "Map" } })");
	FString url = TEXT("memory://") + (options.Map.IsEmpty() ? FString(TEXT("/NetBench/Field")) : options.Map);
	url += TEXT("?listen") + options.Options;
	if (options.GameMode)
	{
		url += TEXT("?game=") + options.GameMode->GetPathName();
	}
	// The destructor resets this setting, because the server may change the map before.
	const UClass* type = options.Graph;
	if (!type && options.GameInstance)
	{
		type = FindObject<UClass>(nullptr, *GetGraphOfGame());
	}
	GetMutableDefault<UNetDriver>()->ReplicationDriverClassName = (type ? type : UTestGraph::StaticClass())->GetPathName();
	Server.Browse(url);
}

FNetBench::~FNetBench()
{
	Clients.Reset();
	GetMutableDefault<UNetDriver>()->ReplicationDriverClassName = GetGraphOfGame();
}

FNetMachine& FNetBench::StartClient(const FString& options)
{
	FNetMachine& client = *Clients.Add_GetRef(MakeUnique<FNetMachine>(GameInstance, false, true));
	FString name = UGameplayStatics::ParseOption(options, TEXT("Name"));
	if (name.IsEmpty())
	{
		name = FString::Printf(TEXT("Client%d"), ++NumStrangers);
	}
	client.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(*name));
	client.Browse(FString::Printf(TEXT("memory://127.0.0.1:%d"), FURL::DefaultPort) + options);
	return client;
}

FNetMachine& FNetBench::AddClient(const FString& options)
{
	FNetMachine& client = StartClient(options);
	const bool hasJoined = StepUntil([&] { return client.GetWorld() && client.GetController(); });
	checkf(hasJoined, TEXT("The client cannot join."));
	if (!FTestConditions::Get().Line.IsPerfect())
	{
		// On a bad connection, the player controller may arrive before these actors.
		StepUntil([&] { return HasCommonActors(client); }, 2);
	}
	return client;
}

bool FNetBench::HasCommonActors(const FNetMachine& client) const
{
	for (AActor* const actor : TActorRange<AActor>(Server.GetWorld()))
	{
		if (actor->GetIsReplicated() && actor->bAlwaysRelevant && !FindCopy(client, actor))
		{
			return false;
		}
	}
	return true;
}

void FNetBench::RemoveClient(FNetMachine& client)
{
	Clients.RemoveAll([&](const TUniquePtr<FNetMachine>& known) { return known.Get() == &client; });
}

void FNetBench::SetUnplugged(const FNetMachine& client, bool isUnplugged)
{
	FString ip, port;
	GetConnection(client)->LowLevelGetRemoteAddress(true).Split(TEXT(":"), &ip, &port);
	Network.SetUnplugged(uint16(FCString::Atoi(*port)), isUnplugged);
}

void FNetBench::Step(int32 frames, float deltaSeconds)
{
	for (; frames > 0; --frames)
	{
		++GFrameCounter;
		Network.Advance(deltaSeconds);
		const double start = GetThreadMilliseconds();
		Server.Step(deltaSeconds);
		SlowestServerFrame = FMath::Max(SlowestServerFrame, GetThreadMilliseconds() - start);
		if (GameInstance)
		{
			FindUnmarkedChanges();
		}
		for (const TUniquePtr<FNetMachine>& client : Clients)
		{
			client->Step(deltaSeconds);
		}
		FinishTestFrame(deltaSeconds);
	}
}

void FNetBench::FindUnmarkedChanges()
{
	static const TSet<FName> updatedByClients = {
		// Contains values that each computer calculates, such as whether a lamp has power.
		TEXT("mCustomizationData"),
		// Become null on all computers when the other actor is destroyed.
		TEXT("Owner"), TEXT("Instigator"), TEXT("AttachmentReplication")};
	// Worker threads change members before the game thread marks them. So a change is reported only if several checks find it.
	constexpr int32 framesBetween = 3;
	constexpr int32 numChecks = 3;
	const UNetDriver* const driver = Server->GetNetDriver();
	if (!driver || GFrameCounter % framesBetween != 0)
	{
		return;
	}
	const auto before = Exchange(Unmarked, decltype(Unmarked)());
	driver->FindUnmarkedChanges(
		[&](const UObject& object, const FProperty& member)
		{
			if (updatedByClients.Contains(member.GetFName()))
			{
				return;
			}
			const TPair<const UObject*, const FProperty*> key(&object, &member);
			const int32 count = Unmarked.Add(key, before.FindRef(key) + 1);
			EXPECT_NE(count, numChecks) << "Clients do not receive a change of " << member.GetPathName() << " in "
										<< object.GetName()
										<< ". Mark it as changed. If each computer changes it itself, add it to updatedByClients";
		});
}

bool FNetBench::StepUntil(TFunctionRef<bool()> condition, float atMost)
{
	constexpr float deltaSeconds = 1.f / Second;
	for (float time = 0.f; !condition(); time += deltaSeconds)
	{
		if (time >= atMost)
		{
			return false;
		}
		Step(1, deltaSeconds);
		// Background threads run freely, so that the thread checker can observe them. Their work takes real time and may be late on a busy
		// computer. In the second half of the time limit, each frame therefore waits for them.
		if (time >= atMost / 2)
		{
			WaitForBackgroundTasks();
		}
	}
	return true;
}

void FNetBench::Settle(int32 frames)
{
	Step(frames);
	if (!FTestConditions::Get().Line.IsPerfect())
	{
		Step(2 * Second);
	}
}

// Interference

FNetInterference& FNetBench::Interfere(FNetMachine& sender) const
{
	TUniquePtr<FNetInterference>& interference = sender->GetNetDriver()->Interference;
	if (!interference)
	{
		interference = MakeUnique<FNetInterference>();
	}
	return *interference;
}

void FNetBench::HoldCalls(FNetMachine& sender, const TCHAR* function)
{
	Interfere(sender).DecideCall = [name = FName(function)](const UNetConnection&, const UObject&, const UFunction& called)
	{ return called.GetFName() == name ? ENetCallFate::Held : ENetCallFate::Sent; };
}

void FNetBench::ReleaseCalls(FNetMachine& sender)
{
	UNetDriver& driver = *sender->GetNetDriver();
	Interfere(sender).DecideCall = nullptr;
	for (UNetConnection* connection : driver.ClientConnections)
	{
		connection->ReleaseCalls();
	}
	if (driver.ServerConnection)
	{
		driver.ServerConnection->ReleaseCalls();
	}
}

void FNetBench::CountCalls(FNetMachine& sender, const TCHAR* function, int32& count)
{
	Interfere(sender).DecideCall = [name = FName(function), &count](
									   const UNetConnection&, const UObject&, const UFunction& called)
	{
		count += called.GetFName() == name;
		return ENetCallFate::Sent;
	};
}

void FNetBench::HoldActor(const FNetMachine& client, const AActor* actor, bool hold)
{
	const TPair<const UNetConnection*, const AActor*> held(GetConnection(client), actor);
	hold ? void(HeldActors.Add(held)) : void(HeldActors.Remove(held));
	Interfere(Server).MaySendActor = [this](const UNetConnection& to, const AActor& sent)
	{ return !HeldActors.Contains(TPair<const UNetConnection*, const AActor*>(&to, &sent)); };
}

UNetConnection* FNetBench::GetConnection(const FNetMachine& client) const
{
	const UNetDriver* const driver = client->GetNetDriver();
	for (UNetConnection* connection : Server->GetNetDriver()->ClientConnections)
	{
		if (driver && driver->ServerConnection && connection->IsOtherEndOf(*driver->ServerConnection))
		{
			return connection;
		}
	}
	return nullptr;
}

UObject* FNetBench::FindCopy(const FNetMachine& client, UObject* original) const
{
	const UNetDriver* const driver = client->GetNetDriver();
	const UNetConnection* const connection = GetConnection(client);
	if (!connection)
	{
		return nullptr;
	}
	const FNetworkGUID guid = static_cast<UPackageMapClient&>(*connection->PackageMap).GetNetGUIDFromObject(original);
	UObject* const copy = static_cast<UPackageMapClient&>(*driver->ServerConnection->PackageMap).GetObjectFromNetGUID(guid);
	const AActor* owner = Cast<AActor>(original);
	owner = owner || !original ? owner : original->GetTypedOuter<AActor>();
	// An actor of the map has the same path on the server and on the client.
	return copy || !owner || !owner->bNetStartup ? copy : StaticFindObject(nullptr, client, *original->GetPathName(Server));
}
