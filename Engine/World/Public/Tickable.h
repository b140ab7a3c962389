#pragma once

#include "Async/TaskGraphInterfaces.h"
#include "CoreMinimal.h"

class FArchive;
class UWorld;

enum class ETickableTickType : uint8
{
	/** Ticks in each frame in which IsTickable returns true. */
	Conditional,
	Always,
	/** Never ticks. Used for objects such as class default objects. */
	Never
};

/** Body of a GetStatId function. The engine collects no statistics. */
#define RETURN_QUICK_DECLARE_CYCLE_STAT(name, group) return TStatId()

/**
 * An object that is not an actor but ticks in each frame, after timers and latent actions.
 *
 * It ticks with the world that GetTickableGameObjectWorld returns. Null means every game world.
 */
class ENGINE_API FTickableGameObject
{
public:
	FTickableGameObject();
	FTickableGameObject(const FTickableGameObject&);
	FTickableGameObject& operator=(const FTickableGameObject&) { return *this; }
	virtual ~FTickableGameObject();

	virtual void Tick(float deltaTime) = 0;
	virtual TStatId GetStatId() const = 0;
	virtual ETickableTickType GetTickableTickType() const { return ETickableTickType::Conditional; }
	virtual bool IsTickable() const { return true; }
	virtual bool IsTickableWhenPaused() const { return false; }
	virtual UWorld* GetTickableGameObjectWorld() const { return nullptr; }

	/** Called by the world once per frame. */
	static void TickObjects(UWorld* world, float deltaSeconds, bool paused);
};
