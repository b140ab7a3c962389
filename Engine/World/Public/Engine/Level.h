#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"
#include "UObject/ObjectGlobals.h"
#include "Level.generated.h"

class AActor;
class ALevelScriptActor;
class AWorldSettings;
class UWorld;
class UWorldPartitionRuntimeCell;

/**
 * A part of a world that comes and goes as a whole, with the actors in it.
 *
 * Lies in a world of its own package; the world that it takes part in is its owning world.
 */
UCLASS()
class ENGINE_API ULevel : public UObject
{
	GENERATED_BODY()

public:
	explicit ULevel(const FObjectInitializer& initializer = FObjectInitializer::Get());

	AWorldSettings* GetWorldSettings(bool checked = true) const;
	/** The world this takes part in. */
	UWorld* GetWorld() const final { return OwningWorld; }
	bool IsPersistentLevel() const;
	/** The runtime cell whose content this is; null in ordinary worlds. */
	const UWorldPartitionRuntimeCell* GetWorldPartitionRuntimeCell() const { return RuntimeCell; }

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** In the order in which they were made. Holds nulls where actors were destroyed; they are cleared away between frames. */
	TArray<TObjectPtr<AActor>> Actors;
	UPROPERTY(Transient)
	TObjectPtr<UWorld> OwningWorld;
	UPROPERTY()
	TObjectPtr<AWorldSettings> WorldSettings;
	UPROPERTY(Transient)
	TObjectPtr<UWorldPartitionRuntimeCell> RuntimeCell;

	/** In its world, with components registered. */
	uint8 bIsVisible : 1 = false;
	/** Its actors were initialised once; a level that comes back does not do it again. */
	uint8 bActorsInitialized : 1 = false;
	/** A mark that belongs to whoever saves the world; dies with this object. */
	uint8 bSaveMarker : 1 = false;

private:
	friend class AActor;
	friend class UWorld;
	friend class FMapBuilder;

	void AddActor(AActor* actor);
	void RemoveActor(AActor* actor);
	/** Closes the gaps. Not while somebody walks the list. */
	void CompactActors();

	int32 NumGaps = 0;
	bool bWasInWorld = false;
};
