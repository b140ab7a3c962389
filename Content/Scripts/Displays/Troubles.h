#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Templates/Function.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class AQPBuildableFactory;
class AQPTrain;
class UObject;
class UQPFactoryConnectionComponent;
class UQPItemDescriptor;
class UQPPipeConnectionComponent;
class UQPPipeConnectionComponentBase;
class UWorld;

/** A problem that only players can solve, such as a blown fuse. */
struct FTrouble
{
	/** Identifies the problem as long as it lasts. The text may change. */
	FString Key;
	/** Example: "A fuse has blown at Wood Burner: the machines need 24 MW, but the generators make only 20 MW" */
	FString Text;
	/** Where players can solve the problem. Null if that is unknown or part of the text. */
	TWeakObjectPtr<const AActor> Place;
	/** True for stuck trucks, which meet the same obstacle in each lap. */
	bool ComesBack = false;
};
/** @param known   result of the previous call. Its texts about blown fuses and stuck trucks are used again, because creating them is slow */
TArray<FTrouble> FindTroubles(const UWorld& world, const TArray<FTrouble>& known);

/** Returns why a self-driving train does not move on. Empty if it does. */
FString TellWhyTrainWaits(const AQPTrain& train);

/** Returns the end of a pipe that touches this connection, but is not connected to it. Null if there is none. */
SAMPLESCRIPTS_API const UQPPipeConnectionComponentBase* FindLoosePipe(const UQPPipeConnectionComponent& end);
/** Returns true if the product of the machine is not a fluid, so that nothing ever leaves its pipe outlets. */
bool MakesNoFluid(const AActor& building);

/** Calls `visit` with each inlet of the building and the end of the belt that leads there, even if the two are not connected. */
SAMPLESCRIPTS_API void ForEachBeltTo(const AActor& building,
	TFunctionRef<void(const UQPFactoryConnectionComponent& inlet, const UQPFactoryConnectionComponent& end)> visit);
/** Returns the item at the end of a belt that the building does not take, such as a plate at a burner. Null if there is none. */
TSubclassOf<UQPItemDescriptor> FindBlockingItem(const AActor& building);
/** Example: "Iron Plate blocks its belt". Empty if no belt is blocked. */
SAMPLESCRIPTS_API FString TellBlockedBelt(const AActor& building);
/** Returns true if a rule of the game says that machines need no power. */
bool NeedsNoPower(const UObject& thing);
/** Returns true if the machine has no power but needs it. Machines in drafting rooms never have power, but with this rule they need none. */
bool LacksPower(const AQPBuildableFactory& machine);
/** Returns what players have to add or choose before the building can work, such as "no fuel". Empty if nothing is missing. */
FString TellLack(const AActor& building);
