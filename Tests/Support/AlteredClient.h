#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Math/RandomStream.h"
#include "Templates/Function.h"
#include "UObject/WeakObjectPtr.h"

class FNetMachine;
class FProperty;
class UFunction;
class UObject;
class UStruct;

/**
 * A client whose program was altered. It calls any server function, on its own objects and on those of other players, with arguments that
 * the unaltered game would never send:
 *
 *	FAlteredClient mallory(Bench.AddClient(), 7);
 *	mallory.Send(100);
 *	Bench.Step();
 */
class FAlteredClient
{
public:
	FAlteredClient(const FNetMachine& machine, int32 seed);

	void Send(int32 numCalls);

	/** Returns the classes that a parameter of this type may name, without those that other tests have declared. */
	static TArray<UClass*> FindTypes(const UClass* base);

private:
	/** Collects the objects that this client knows. Those with server functions are grouped by class, because most are alike. */
	void LookAround();
	void Call(UObject& target, UFunction* function);
	void Fill(const UStruct* type, void* container);
	void Fill(const FProperty& property, void* value);
	FText MakeText();
	UObject* PickObject(TFunctionRef<bool(const UObject*)> isAllowed);

	const FNetMachine& Machine;
	FRandomStream Random;
	TArray<UObject*> Objects;
	/** Class default objects. A client can name them, although it never receives them. */
	TArray<UObject*> Defaults;
	TArray<TArray<UObject*>> Targets;
	/** Results of FindTypes(), by base class. */
	TMap<const UClass*, TArray<UClass*>> Types;
	/** True if the current call gets plausible arguments. Such a call passes more checks of the server. */
	bool IsPolite = false;
	/** Number of array entries that the current call may still add. Nested arrays would grow without limit otherwise. */
	int32 NumEntriesLeft = 0;
};
