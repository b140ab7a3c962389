#pragma once

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"

class AGameModeBase;

/** Returns the engine object that worlds need. It is created at first use and shared by all tests of a program. */
class UEngine& GetTestEngine();

/**
 * A world for one test. Creating it takes a few milliseconds. It runs only when the test calls Step(), and ends with the scope:
 *
 *	FTestWorld world;
 *	AThing* const thing = world.Spawn<AThing>();
 *	world.Step();
 */
class FTestWorld
{
public:
	struct FOptions
	{
		/** Path of a map. Empty for a world without actors. */
		FString Map;
		/** Null for a world without a game mode. Maps use their own, or the engine's default. */
		TSubclassOf<AGameModeBase> GameMode;
		/** URL options: "?Key=Value?Key" */
		FString Options;
		EWorldType::Type Type = EWorldType::Game;
		/** Null for the engine's default game instance. */
		TSubclassOf<UGameInstance> GameInstance;
		/** If false, the test itself has to initialize the world and begin play. Ignored for maps. */
		bool Start = true;
		/** Called after the world is created and before it starts. Ignored for maps. */
		TFunction<void(UWorld&)> Prepare;
	};

	FTestWorld();
	explicit FTestWorld(const FOptions& options);
	~FTestWorld();
	FTestWorld(const FTestWorld&) = delete;
	FTestWorld& operator=(const FTestWorld&) = delete;

	UWorld* operator->() const { return World; }
	operator UWorld*() const { return World; }
	UGameInstance& GetGameInstance() const { return *GameInstance; }

	template <typename T>
	T* Spawn(const FVector& location = FVector::ZeroVector, const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return World->SpawnActor<T>(location, FRotator::ZeroRotator, parameters);
	}
	template <typename T>
	T* SpawnDeferred(const FTransform& transform = FTransform::Identity)
	{
		return World->SpawnActorDeferred<T>(T::StaticClass(), transform);
	}

	/** Runs whole frames, as the engine does. */
	void Step(float deltaSeconds = 1.f / 64, int32 frames = 1);
	/** Runs frames until the condition holds. Returns false if it does not hold within `atMost` seconds of game time. */
	bool StepUntil(TFunctionRef<bool()> condition, float atMost = 10.f, float deltaSeconds = 1.f / 64);

	/** Ends the world before the end of the scope, with a reason other than a level change. */
	void End(EEndPlayReason::Type reason);

private:
	UWorld* World;
	UGameInstance* GameInstance;
};
