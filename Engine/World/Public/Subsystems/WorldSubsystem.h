#pragma once

#include "Engine/EngineTypes.h"
#include "Subsystems/Subsystem.h"
#include "Tickable.h"
#include "WorldSubsystem.generated.h"

/** A subsystem of a world. Created before the world's actors begin play, and destroyed after all actors have ended play. */
UCLASS(Abstract)
class ENGINE_API UWorldSubsystem : public USubsystem
{
	GENERATED_BODY()

public:
	/** Calls DoesSupportWorldType with the world's type. */
	bool ShouldCreateSubsystem(UObject* outer) const override;
	/** Called when all subsystems of the world exist. */
	virtual void PostInitialize() {}
	/** Called before the first actor begins play. */
	virtual void OnWorldBeginPlay(UWorld& world) {}
	UWorld* GetWorld() const override;
	UWorld& GetWorldRef() const { return *GetWorld(); }

protected:
	virtual bool DoesSupportWorldType(const EWorldType::Type worldType) const;
};

/** A world subsystem that ticks once per frame. */
UCLASS(Abstract)
class ENGINE_API UTickableWorldSubsystem : public UWorldSubsystem, public FTickableGameObject
{
	GENERATED_BODY()

public:
	/** Overrides must call the base functions, which start and stop ticking. */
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
