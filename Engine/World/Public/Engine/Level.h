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
 * A part of a world that is added and removed as a whole, with its actors.
 *
 * The level's outer is the world object of its package. OwningWorld is the world in which the level is used, which may be another one.
 */
UCLASS()
class ENGINE_API ULevel : public UObject
{
	GENERATED_BODY()

public:
	explicit ULevel(const FObjectInitializer& initializer = FObjectInitializer::Get());

	AWorldSettings* GetWorldSettings(bool checked = true) const;
	/** Returns the world in which the level is used. */
	UWorld* GetWorld() const final { return OwningWorld; }
	bool IsPersistentLevel() const;
	/**
	 * Returns a number that no other actor of this class has in this level. The same on the server and all clients, and after loading a
	 * saved game.
	 */
	int32 GetNumber(const AActor& actor) const;
	/** Null if the world is not partitioned. */
	const UWorldPartitionRuntimeCell* GetWorldPartitionRuntimeCell() const { return RuntimeCell; }

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Actors in order of creation. Destroyed actors leave nulls, which are removed between frames. */
	TArray<TObjectPtr<AActor>> Actors;
	UPROPERTY(Transient)
	TObjectPtr<UWorld> OwningWorld;
	UPROPERTY()
	TObjectPtr<AWorldSettings> WorldSettings;
	UPROPERTY(Transient)
	TObjectPtr<UWorldPartitionRuntimeCell> RuntimeCell;

	/** True while the level is part of its world and its components are registered. */
	uint8 bIsVisible : 1 = false;
	/** True once the actors were initialized. They are not initialized again when the level returns to the world. */
	uint8 bActorsInitialized : 1 = false;
	/** Flag for the code that saves the world. The engine neither sets nor reads it. */
	uint8 bSaveMarker : 1 = false;

private:
	friend class AActor;
	friend class UWorld;
	friend class FMapBuilder;

	void AddActor(AActor* actor);
	void RemoveActor(AActor* actor);
	/** Removes the nulls from Actors. Must not be called while other code iterates over the list. */
	void CompactActors();
	/** Returns a name with the next number for this class. */
	FName MakeActorName(const UClass* type);

	/** Actors of the map are at the beginning of Actors. They keep their indices, which are their numbers. */
	int32 NumMapActors = 0;
	/** Last number that was given to an actor, by the name of the class. */
	TMap<FName, int32> LastNumbers;
	int32 NumGaps = 0;
	bool bWasInWorld = false;
};
