#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Subsystem.generated.h"

class FSubsystemCollectionBase;

/**
 * A service that is created automatically with its owner. There is one object for each concrete class.
 *
 * To choose the owner, derive from the subsystem class for the engine, game instances, local players or worlds.
 */
UCLASS(Abstract)
class ENGINE_API USubsystem : public UObject
{
	GENERATED_BODY()

public:
	/** Decides whether the subsystem is created. Called on the class default object. */
	virtual bool ShouldCreateSubsystem(UObject* outer) const { return true; }
	/** Use `collection.InitializeDependency` to start other subsystems that this one needs. */
	virtual void Initialize(FSubsystemCollectionBase& collection) {}
	virtual void Deinitialize() {}
};
