#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Environment/Foliage/QPFoliageRecords.h"
#include "Math/RandomStream.h"
#include "Math/Vector.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class AQPBuildable;
class AQPCharacterPlayer;
class AQPPipeBuilder;
class FNetBench;
class FNetMachine;
class FProperty;
class UClass;
class UFunction;
class UObject;
class UStruct;
class UWorld;

/**
 * A player who uses one thing after another, with the server functions that windows and equipment call.
 *
 * The arguments fit what the player has at hand: opened objects, their inventories, the items in them, the recipes that they accept. So most
 * calls pass all checks, and an FAlteredClient can damage them. Rounds of an honest player reach few of these functions within a minute.
 */
class FThingUser
{
public:
	FThingUser(FNetBench& bench, const FNetMachine& machine, int32 seed) : Bench(bench), Machine(machine), Random(seed) {}
	~FThingUser();
	FThingUser(const FThingUser&) = delete;

	/** Has to be called once per frame. */
	void Tick();

private:
	/** Removes the building and the vehicle that were added for the player. */
	void Leave();
	/** Moves the player to something else. */
	void Visit(AQPCharacterPlayer& onServer);
	/** Returns a random useable actor, or a new building. */
	AActor* FindThing(UWorld& world);
	/** Fills a slot of the player's inventory, and replaces some of the player's equipment. */
	void GiveItems(AQPCharacterPlayer& onServer);
	/** Returns a location beside a random plant. */
	bool FindPlant(const UWorld& world, FVector& outStand);
	/** Finds what the player has at hand, and the functions that can be called on it. */
	void LookAround(AQPCharacterPlayer& body);
	void Call(UObject& target, UFunction* function);
	void Fill(const UStruct* type, void* container);
	void Fill(const FProperty& property, void* value);
	UClass* PickClass(UClass* base);
	template <typename T>
	const T& Pick(const TArray<T>& values)
	{
		return values[Random.RandHelper(values.Num())];
	}

	/** Objects of one class, with its server functions. */
	struct FTargets
	{
		TArray<UObject*> Objects;
		TArray<UFunction*> Functions;
	};

	FNetBench& Bench;
	const FNetMachine& Machine;
	FRandomStream Random;
	int32 NumFramesLeft = 0;
	/** Vehicle on the server that the player drives at the moment. Null most of the time. */
	TWeakObjectPtr<AQPPipeBuilder> Builder;
	/** Building that was added for this visit. Null during some visits. */
	TWeakObjectPtr<AQPBuildable> Building;
	FVector Place;
	/** The objects in reach and their components. */
	TArray<UObject*> AtHand;
	TArray<FFoliageInstanceStableId> Plants;
	/** Classes of items and recipes that the objects in reach contain or accept. */
	TArray<UClass*> Classes;
	/** Results of FAlteredClient::FindTypes, by base class. */
	TMap<UClass*, TArray<UClass*>> Types;
	/** The player's equipment, and the vehicle that the player drives. */
	TArray<FTargets> Equipment;
	/** Requests of windows, and the player's inventories. */
	TArray<FTargets> Requests;
};
