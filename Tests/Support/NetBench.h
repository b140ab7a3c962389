#pragma once

#include "ContentBench.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Net/MemoryNetwork.h"
#include "TestScreen.h"

class AGameModeBase;
class APlayerController;
class FProperty;
class UGameInstance;
class UNetConnection;
class UReplicationGraph;
struct FNetInterference;

/** The server or one client of an FNetBench: a game instance with its own world and player. */
class FNetMachine
{
public:
	/**
	 * Creates a screen with keys unless `isDedicated`: ann.GetScreen().Press(EKeys::W). With `hasDisk` the machine has its own saves and
	 * settings. Otherwise it uses those of the program.
	 */
	FNetMachine(UClass* gameInstance, bool isDedicated, bool hasDisk = false);
	~FNetMachine();
	FNetMachine(const FNetMachine&) = delete;

	UWorld* GetWorld() const;
	operator UWorld*() const { return GetWorld(); }
	UWorld* operator->() const { return GetWorld(); }
	UGameInstance& GetGameInstance() const { return *GameInstance; }
	/** Controller of this machine's player. Null until the controller has arrived. */
	APlayerController* GetController() const;
	FTestScreen& GetScreen() const { return *Screen; }
	void Browse(const FString& url);
	void Step(float deltaSeconds);
	/** Runs a function as code of this machine: with its screen, if any, and with its saves and settings. */
	template <typename Function>
	auto Do(Function&& function) const
	{
		const FTestScreen::FTurn turn(Screen.Get());
		return function();
	}

private:
	TUniquePtr<FTestScreen> Screen;
	UGameInstance* GameInstance;
};

/**
 * A server and any number of clients in this process. They exchange real packets over a network in memory, whose delay and loss the test
 * sets. They run frame by frame, the server first. Each client has its own saves and settings. The server uses those of the program, as the
 * test itself does:
 *
 *	FNetBench bench;
 *	FNetMachine& client = bench.AddClient();
 *	AThing* const thing = bench.Server->SpawnActor<AThing>();
 *	bench.Step();
 *	EXPECT_EQ(bench.FindCopy(client, thing)->Color, thing->Color);
 */
class FNetBench
{
public:
	struct FOptions
	{
		/** Path of the map. If empty, the map has no actors. */
		FString Map;
		/** Null for the engine's default game mode. */
		TSubclassOf<AGameModeBase> GameMode;
		/** URL options: "?Key=Value?Key" */
		FString Options;
		/** Class for the server and all clients. Null for the engine's default game instance. */
		TSubclassOf<UGameInstance> GameInstance;
		/** Replication graph of the server. Null for the game's own graph, or for UTestGraph if GameInstance is not set. */
		TSubclassOf<UReplicationGraph> Graph;
		/** False if the server also has a player. */
		bool IsDedicated = true;
	};

	FNetBench() : FNetBench(FOptions()) {}
	explicit FNetBench(const FOptions& options);
	~FNetBench();

	/** Joins with these URL options and waits for the player's controller. Clients with the same name belong to the same person. */
	FNetMachine& AddClient(const FString& options = FString());
	/** Starts to join and returns at once. */
	FNetMachine& StartClient(const FString& options = FString());
	/** Removes a client without a logout, as if its computer was switched off. */
	void RemoveClient(FNetMachine& client);
	/** Cuts the client's network connection, or restores it. */
	void SetUnplugged(const FNetMachine& client, bool isUnplugged);

	/** Number of frames per second of game time, unless a test runs frames of another length. */
	static constexpr int32 Second = 32;
	/** Runs whole frames of the server and all clients. */
	void Step(int32 frames = 1, float deltaSeconds = 1.f / Second);
	/** Runs frames until the condition holds. Returns false if it does not hold within `atMost` seconds of game time. */
	bool StepUntil(TFunctionRef<bool()> condition, float atMost = 10.f);
	/**
	 * Runs at least this number of frames, and on a bad connection enough for calls and changes to arrive. For checks that something does
	 * not happen.
	 */
	void Settle(int32 frames = 8);

	// Interference with calls and actors. For delay and loss of packets, see Network.

	/** Holds the calls of a function back at their sender until ReleaseCalls(). Other calls overtake them. */
	void HoldCalls(FNetMachine& sender, const TCHAR* function);
	void ReleaseCalls(FNetMachine& sender);
	/** Counts the calls of a function. They are sent as usual. */
	void CountCalls(FNetMachine& sender, const TCHAR* function, int32& count);
	/** Stops or resumes updates of an actor for one client. */
	void HoldActor(const FNetMachine& client, const AActor* actor, bool hold = true);

	/** Returns the client's copy of a server object, or null if there is none. */
	template <typename T>
	T* FindCopy(const FNetMachine& client, T* original) const
	{
		return static_cast<T*>(FindCopy(client, static_cast<UObject*>(original)));
	}
	UObject* FindCopy(const FNetMachine& client, UObject* original) const;
	/** Returns true if the client has received all actors that the server sends to every client. */
	bool HasCommonActors(const FNetMachine& client) const;
	/** Server's connection to a client. */
	UNetConnection* GetConnection(const FNetMachine& client) const;

	FMemoryNetwork& Network;
	/** Longest processor time of this thread that a frame of the server has taken, in ms. */
	double SlowestServerFrame = 0.;

private:
	FNetInterference& Interfere(FNetMachine& sender) const;
	/** Fails the test if clients do not receive a change because no code has marked it. */
	void FindUnmarkedChanges();

	const FContentFolder Content;
	int32 NumStrangers = 0;
	const TSubclassOf<UGameInstance> GameInstance;
	TArray<TPair<const UNetConnection*, const AActor*>> HeldActors;
	/** Unmarked changes found by the last check, and the number of checks that have found them. */
	TMap<TPair<const UObject*, const FProperty*>, int32> Unmarked;

public:
	FNetMachine Server;
	TArray<TUniquePtr<FNetMachine>> Clients;
};
