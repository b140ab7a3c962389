#pragma once

#include "ContentBench.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Net/MemoryNetwork.h"
#include "TestScreen.h"

class AGameModeBase;
class APlayerController;
class UGameInstance;
class UNetConnection;
class UReplicationGraph;
struct FNetInterference;

/** One machine of a bench: a game of its own, with its world and its player. */
class FNetMachine
{
public:
	/**
	 * One that is not dedicated has a screen and keys: ann.GetScreen().Press(EKeys::W). Saves and settings lie with the program's, or
	 * on a disk of its own.
	 */
	FNetMachine(UClass* gameInstance, bool isDedicated, bool hasDisk = false);
	~FNetMachine();
	FNetMachine(const FNetMachine&) = delete;

	UWorld* GetWorld() const;
	operator UWorld*() const { return GetWorld(); }
	UWorld* operator->() const { return GetWorld(); }
	UGameInstance& GetGameInstance() const { return *GameInstance; }
	/** The one of the person at this machine; null until it has arrived. */
	APlayerController* GetController() const;
	FTestScreen& GetScreen() const { return *Screen; }
	void Browse(const FString& url);
	void Step(float deltaSeconds);
	/** As if the code ran there: with its screen or without one, and with its saves and settings. */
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
 * A server and any number of clients in this process. They exchange real packets over a network in memory, whose trouble a test
 * decides, and run frame by frame, the server first. Each client has saves and settings of its own, those of the server are also found
 * outside of any machine:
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
		/** Empty for one without anything in it. */
		FString Map;
		/** Null for the engine's plain one. */
		TSubclassOf<AGameModeBase> GameMode;
		/** "?Key=Value?Key" */
		FString Options;
		/** Of all machines; null for the engine's plain one. */
		TSubclassOf<UGameInstance> GameInstance;
		/**
		 * Of the server. Null for the game's own, where the game is played with its own GameInstance; elsewhere each actor is asked whom it
		 * concerns.
		 */
		TSubclassOf<UReplicationGraph> Graph;
		/** Off: the server has a player of its own. */
		bool IsDedicated = true;
	};

	FNetBench() : FNetBench(FOptions()) {}
	explicit FNetBench(const FOptions& options);
	~FNetBench();

	/** Joins with these URL options and waits until the player's controller is there. Equal names are the same person's. */
	FNetMachine& AddClient(const FString& options = FString());
	/** Joins and waits for nothing. */
	FNetMachine& StartClient(const FString& options = FString());
	/** The machine is switched off without a word. */
	void RemoveClient(FNetMachine& client);
	/** Pulls its cable, or puts it back. */
	void SetUnplugged(const FNetMachine& client, bool isUnplugged);

	/** Runs whole frames of every machine. */
	void Step(int32 frames = 1, float deltaSeconds = 1.f / 32);
	/** False when the condition still does not hold after that many seconds of the game. */
	bool StepUntil(TFunctionRef<bool()> condition, float atMost = 10.f);

	// Trouble. That of the lines is in Network.

	/** Calls of that function wait at their sender until they are released; others overtake them. */
	void HoldCalls(FNetMachine& sender, const TCHAR* function);
	void ReleaseCalls(FNetMachine& sender);
	/** They are sent as ever. */
	void CountCalls(FNetMachine& sender, const TCHAR* function, int32& count);
	/** The client hears nothing new of the actor. */
	void HoldActor(const FNetMachine& client, const AActor* actor, bool hold = true);

	/** What a client has for an object of the server; null when it has nothing. */
	template <typename T>
	T* FindCopy(const FNetMachine& client, T* original) const
	{
		return static_cast<T*>(FindCopy(client, static_cast<UObject*>(original)));
	}
	UObject* FindCopy(const FNetMachine& client, UObject* original) const;
	/** The server's end of the line to a client. */
	UNetConnection* GetConnection(const FNetMachine& client) const;

	FMemoryNetwork& Network;

private:
	FNetInterference& Interfere(FNetMachine& sender) const;

	const FContentFolder Content;
	int32 NumStrangers = 0;
	const TSubclassOf<UGameInstance> GameInstance;
	TArray<TPair<const UNetConnection*, const AActor*>> HeldActors;

public:
	FNetMachine Server;
	TArray<TUniquePtr<FNetMachine>> Clients;
};
