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
 * Somebody at one machine whose program was altered. It calls whatever function of the server there is, on things of its own and of
 * others, with arguments that no window of the game would send:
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

	/** What a parameter of that type may name. Other tests leave types of their own behind, which nobody should meet again. */
	static TArray<UClass*> FindTypes(const UClass* base);

private:
	/** What this machine knows, and who of it takes calls: each kind by itself, since most things are alike. */
	void LookAround();
	void Call(UObject& target, UFunction* function);
	void Fill(const UStruct* type, void* container);
	void Fill(const FProperty& property, void* value);
	UObject* PickObject(TFunctionRef<bool(const UObject*)> isAllowed);

	const FNetMachine& Machine;
	FRandomStream Random;
	TArray<UObject*> Objects;
	TArray<TArray<UObject*>> Targets;
	/** By what they derive from. */
	TMap<const UClass*, TArray<UClass*>> Types;
	/** Sends what could be true: it comes further. */
	bool IsPolite = false;
	/** Entries in the lists of one call: lists in lists grow without end. */
	int32 NumEntriesLeft = 0;
};
