#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Subsystem.generated.h"

class FSubsystemCollectionBase;

/**
 * A service that is created automatically with its owner, once for each concrete class.
 *
 * Derive from the class for the owner: engine, game instance, local player or world.
 */
UCLASS(Abstract)
class ENGINE_API USubsystem : public UObject
{
	GENERATED_BODY()

public:
	/** Called on the class default object. */
	virtual bool ShouldCreateSubsystem(UObject* outer) const { return true; }
	/** Use `collection.InitializeDependency` to start other subsystems that this one needs. */
	virtual void Initialize(FSubsystemCollectionBase& collection) {}
	virtual void Deinitialize() {}
};
