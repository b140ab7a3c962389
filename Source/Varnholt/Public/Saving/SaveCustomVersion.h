#pragma once

#include "Misc/Guid.h"

/** Version of all saved game data. To read older data, ask the archive for the version under this GUID. */
struct VARNHOLT_API FSaveCustomVersion
{
	enum Type
	{
		/** The unlock subsystem stores the number of player slots. Before, only the characters did. */
		SlotsInUnlockSubsystem = 22,
		/** Vehicles store their recipe. */
		RecipesOfVehicles = 22,
		/** The game state stores which item classes were ever picked up. */
		PickedUpItemsInGameState = 25,
		/** All trains have the class AQPRailroadSubsystem::mTrainClass. Before, they had another class. */
		ConfiguredTrainClass = 28,
		/** The data of a wire contains the locations of its two ends, but only until version StrandsOfWires. */
		EndsOfWires = 33,
		/** Players have a shopping list component. Before, the Blueprint class of the player state stored a list of recipes. */
		ShoppingListInComponent = 36,
		StrandsOfWires = 40,
		/** Since this version, the splines of tubes and tracks are rotated instead of their actors. */
		UnrotatedTubes = 42,
		/** Items store their state themselves. Before, an actor stored it. */
		ItemStateInItems = 43,

		LatestVersion = 46
	};
	static const FGuid GUID;
};
