#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Math/RandomStream.h"
#include "Templates/Function.h"
#include "Templates/UniquePtr.h"
#include "UObject/GCObject.h"
#include "UObject/StructOnScope.h"
#include "UObject/WeakObjectPtr.h"

class FNetMachine;
class FProperty;
class UFunction;
class UNetDriver;
class UObject;
class UStruct;
struct FSoftObjectPath;

/**
 * A client whose program was altered. It calls any server function, on its own objects and on those of other players, with arguments that
 * the unaltered game would never send:
 *
 *	FAlteredClient mallory(Bench.AddClient(), 7);
 *	mallory.Send(100);
 *	Bench.Step();
 *
 * Random arguments seldom pass the first checks of a function. So the client can also damage the calls of an honest player:
 *
 *	mallory.DamageCalls();
 *	// Play here, for example with an FRandomPlayer.
 *	mallory.Repeat(10);
 *
 * With the machine of a server, this is an altered server, which calls the functions of its clients.
 */
class FAlteredClient : FGCObject
{
public:
	FAlteredClient(const FNetMachine& machine, int32 seed);
	~FAlteredClient() override;

	/** Sends calls with random arguments. */
	void Send(int32 numCalls);
	/** From now on, changes some arguments in some of the calls that the unaltered part of the program sends, and remembers all calls. */
	void DamageCalls();
	/** Sends remembered calls again. Most of them are damaged, and their objects may be gone. */
	void Repeat(int32 numCalls);
	/** Changes one value: a number, a reference, a member of a struct, or an entry or the size of an array. */
	void Damage(const FProperty& property, void* value);

	/** Returns the classes that a parameter of this type may name, without those that other tests have declared. */
	static TArray<UClass*> FindTypes(const UClass* base);

private:
	struct FKnownCall
	{
		TWeakObjectPtr<UObject> Target;
		UFunction* Function;
		TUniquePtr<FStructOnScope> Arguments;
	};

	void AddReferencedObjects(FReferenceCollector& collector) override;
	FString GetReferencerName() const override;
	static TUniquePtr<FStructOnScope> Copy(UFunction& function, void* arguments);
	/** Changes one value in a struct, or the number of elements in one of its arrays. */
	void Damage(const UStruct* type, void* container);
	/** Collects the objects that this client knows. Those with functions to call are grouped by class, because most are alike. */
	void LookAround();
	void Call(UObject& target, UFunction* function);
	void Fill(const UStruct* type, void* container);
	void Fill(const FProperty& property, void* value);
	FText MakeText();
	FSoftObjectPath MakePath();
	UObject* PickObject(TFunctionRef<bool(const UObject*)> isAllowed);

	const FNetMachine& Machine;
	/** Driver whose calls this client changes. Null before DamageCalls. */
	TWeakObjectPtr<UNetDriver> ChangedDriver;
	FRandomStream Random;
	TArray<UObject*> Objects;
	/** Class default objects. A client can name them, although it never receives them. */
	TArray<UObject*> Defaults;
	TArray<TArray<UObject*>> Targets;
	/** Results of FindTypes(), by base class. */
	TMap<const UClass*, TArray<UClass*>> Types;
	/** The last calls of each function that the unaltered part of the program has sent. */
	TMap<const UFunction*, TArray<FKnownCall>> KnownCalls;
	/** Damaged arguments of the call that is being sent. */
	TUniquePtr<FStructOnScope> Damaged;
	/** True while Repeat sends a call. */
	bool IsRepeating = false;
	/** True if the current call gets plausible arguments. Such a call passes more checks of the server. */
	bool IsPolite = false;
	/** Number of array entries that the current call may still add. Nested arrays would grow without limit otherwise. */
	int32 NumEntriesLeft = 0;
};
