#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class UWorld;

/** What does not go on without a player, wherever it is: "A fuse has blown: 24 MW are wanted, and 20 MW can be made". */
TArray<FString> FindTroubles(const UWorld& world);

/** Why a train that drives itself does not get on; empty when it does. */
enum class ESelfDrivingLocomotiveError : uint8;
SAMPLESCRIPTS_API FString TellWhyTrainWaits(ESelfDrivingLocomotiveError error);
