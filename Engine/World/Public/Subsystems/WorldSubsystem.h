#pragma once

#include "Engine/EngineTypes.h"
#include "Subsystems/Subsystem.h"
#include "Tickable.h"
#include "WorldSubsystem.generated.h"

/** Lives as long as a world: there before its actors begin play, gone after they have ended. */
UCLASS(Abstract)
class ENGINE_API UWorldSubsystem : public USubsystem
{
	GENERATED_BODY()

public:
	/** Asks DoesSupportWorldType of the world. */
	bool ShouldCreateSubsystem(UObject* outer) const override;
	/** All of them are made. */
	virtual void PostInitialize() {}
	/** Before the first actor begins play. */
	virtual void OnWorldBeginPlay(UWorld& world) {}
	UWorld* GetWorld() const override;
	UWorld& GetWorldRef() const { return *GetWorld(); }

protected:
	virtual bool DoesSupportWorldType(const EWorldType::Type worldType) const;
};

/** One that runs once a frame. */
UCLASS(Abstract)
class ENGINE_API UTickableWorldSubsystem : public UWorldSubsystem, public FTickableGameObject
{
	GENERATED_BODY()

public:
	/** Overrides call the base: ticking begins and ends with these. */
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;
	ETickableTickType GetTickableTickType() const override;
	void Tick(float deltaTime) override PURE_VIRTUAL(UTickableWorldSubsystem::Tick, );
	TStatId GetStatId() const override PURE_VIRTUAL(UTickableWorldSubsystem::GetStatId, return TStatId(););
	bool IsTickable() const override { return bInitialized; }
	UWorld* GetTickableGameObjectWorld() const override { return GetWorld(); }

private:
	bool bInitialized = false;
};
