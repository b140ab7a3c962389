#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "UObject/WeakObjectPtr.h"

class AActor;
class UQPPipeConnectionComponent;
class UQPPipeConnectionComponentBase;
class UWorld;

/** What does not go on without a player. */
struct FTrouble
{
	/** Stays as it is until there is news, while the text may change. */
	FString Key;
	/** "A fuse has blown at Wood Burner: 24 MW are wanted, and 20 MW can be made" */
	FString Text;
	/** Where players mend it; null where nobody knows, or where the text says it. */
	TWeakObjectPtr<const AActor> Place;
};
/** @param known   what was found last. What is still so keeps its text */
TArray<FTrouble> FindTroubles(const UWorld& world, const TArray<FTrouble>& known);

/** Why a train that drives itself does not get on; empty when it does. */
enum class ESelfDrivingLocomotiveError : uint8;
SAMPLESCRIPTS_API FString TellWhyTrainWaits(ESelfDrivingLocomotiveError error);

/** The end of a pipe that touches this one and is not joined to it, as it was there before; null for none. */
SAMPLESCRIPTS_API const UQPPipeConnectionComponentBase* FindLoosePipe(const UQPPipeConnectionComponent& end);
