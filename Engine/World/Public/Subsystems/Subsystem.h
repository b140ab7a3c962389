#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Subsystem.generated.h"

class FSubsystemCollectionBase;

/**
 * A service that its owner makes by itself: one object of each concrete class below the owner's kind of subsystem.
 *
 * Derive from the kind whose life it shall share: engine, game instance, local player or world.
 */
UCLASS(Abstract)
class ENGINE_API USubsystem : public UObject
{
	GENERATED_BODY()

public:
	/** Asked of the class's default object. */
	virtual bool ShouldCreateSubsystem(UObject* outer) const { return true; }
	/** Others that this one needs are started through `collection.InitializeDependency`. */
	virtual void Initialize(FSubsystemCollectionBase& collection) {}
	virtual void Deinitialize() {}
};
