#pragma once

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"

class AGameModeBase;

/** The engine object that worlds need around them. Made on first use; the same one for all tests of a program. */
class UEngine& GetTestEngine();

/**
 * A world for one test: made in a few milliseconds, driven by hand, and gone with everything in it at the end of the scope.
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
		/** A map of the content; empty for a world without anything in it. */
		FString Map;
		/** Rules of a server's game; null for a world that plays without any. Maps have their own, or the engine's. */
		TSubclassOf<AGameModeBase> GameMode;
		/** "?Key=Value?Key" */
		FString Options;
		EWorldType::Type Type = EWorldType::Game;
		/** Null for the engine's plain one. */
		TSubclassOf<UGameInstance> GameInstance;
		/** Off: nothing is initialised and nothing begins, until the test says so. Not for maps. */
		bool Start = true;
		/** Runs between the making of the world and its start. Not for maps. */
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
	/** Runs frames until the condition holds. False when it still does not after that many seconds of the game. */
	bool StepUntil(TFunctionRef<bool()> condition, float atMost = 10.f, float deltaSeconds = 1.f / 64);

	/** Before the end of the scope, with another reason than a change of the level. */
	void End(EEndPlayReason::Type reason);

private:
	UWorld* World;
	UGameInstance* GameInstance;
};
