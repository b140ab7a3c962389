#pragma once

#include "Components/SceneComponent.h"
#include "GameFramework/Actor.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/WorldSettings.h"
#include "LifeActors.generated.h"

/** Returns the events in their order, such as "Miner.BeginPlay". Each test clears the list. */
TArray<FString>& GetEvents();
void RecordEvent(const UObject* object, const TCHAR* event);

/** Records all events from its creation to its destruction, and calls functions of the test at some of them. */
UCLASS()
class ALifeActor : public AActor
{
	GENERATED_BODY()

public:
	explicit ALifeActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void PostActorCreated() override;
	void OnConstruction(const FTransform& transform) override;
	void PreInitializeComponents() override;
	void PostInitializeComponents() override;
	void Tick(float deltaSeconds) override;
	void Destroyed() override;

	TFunction<void()> BeforeBegun;
	TFunction<void()> WhenBegun;
	TFunction<void()> WhenTicked;
	TFunction<void()> WhenEnded;
	int32 NumTicks = 0;
	float LastDelta = 0.f;

	UFUNCTION()
	void HandleDestroyed(AActor* actor);

protected:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
};

UCLASS()
class ULifeComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit ULifeComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void OnRegister() override;
	void OnUnregister() override;
	void InitializeComponent() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	TFunction<void()> WhenTicked;
};

/** An actor whose root component has a scale of 2. */
UCLASS()
class AScaledActor : public AActor
{
	GENERATED_BODY()

public:
	explicit AScaledActor(const FObjectInitializer& initializer = FObjectInitializer::Get());
};

/** Records the events of the world, and spawns a subsystem before any other actor is initialized. */
UCLASS()
class ALifeWorldSettings : public AWorldSettings
{
	GENERATED_BODY()

public:
	void PreInitializeComponents() override;
	void NotifyBeginPlay() override;
};

UCLASS()
class ALifeGameMode : public AGameModeBase
{
	GENERATED_BODY()

public:
	void InitGame(const FString& mapName, const FString& options, FString& errorMessage) override;
	void InitGameState() override;
	void StartPlay() override;
};
