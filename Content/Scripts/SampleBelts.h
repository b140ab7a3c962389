#pragma once

#include "Templates/SubclassOf.h"

class AQPBuildable;
class AQPBuildableConveyorAttachment;
class AQPBuildableConveyorBelt;
class AQPCharacterPlayer;

/**
 * Changes belts as players do with the build gun, until that can do it. Server.
 *
 * On the console of the host, `Belts Faster`, `Belts Slower`, `Belts Splitter` and `Belts Remove` do it to what the player looks at.
 */
struct SAMPLESCRIPTS_API FSampleBelts
{
	/** Another kind of belt takes its place, with its items and neighbours. */
	static AQPBuildableConveyorBelt* Replace(AQPBuildableConveyorBelt* belt, TSubclassOf<AQPBuildableConveyorBelt> type);
	/** Cuts the belt there and puts a splitter or the like between the parts. */
	static AQPBuildableConveyorAttachment* BuildInto(
		AQPBuildableConveyorBelt* belt, float offset, TSubclassOf<AQPBuildableConveyorAttachment> type);
	/** The player gets what it holds. */
	static void Remove(AQPBuildable* building, AQPCharacterPlayer* player);
};
