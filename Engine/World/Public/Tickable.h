#pragma once

#include "Async/TaskGraphInterfaces.h"
#include "CoreMinimal.h"

class FArchive;
class UWorld;

enum class ETickableTickType : uint8
{
	/** Asks IsTickable each frame. */
	Conditional,
	Always,
	/** Default objects and the like. */
	Never
};

/** The whole body of a GetStatId. */
#define RETURN_QUICK_DECLARE_CYCLE_STAT(name, group) return TStatId()

/**
 * An object outside the world's actors that runs once a frame, after timers and latent actions.
 *
 * It registers itself by being made. One with a world runs in that world's frames, one without in every game world's.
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

	/** Part of a world's frame. */
	static void TickObjects(UWorld* world, float deltaSeconds, bool paused);
};
