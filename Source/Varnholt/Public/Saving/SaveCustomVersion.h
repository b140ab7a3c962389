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
		/** Trains use the class that the railroad configuration names. */
		ConfiguredTrainClass = 28,
		/**
		 * Wires also store the locations of their ends. From version StrandsOfWires, the strands of a wire store these locations instead.
		 */
		EndsOfWires = 33,
		/** Players have a shopping list component. Before, Blueprint classes stored a list of recipes. */
		ShoppingListInComponent = 36,
		StrandsOfWires = 40,
		/** Tubes and tracks are never rotated. Before, tubes and tracks from blueprints could be rotated. */
		UnrotatedTubes = 42,
		/** Items store their state themselves. Before, an actor stored it. */
		ItemStateInItems = 43,

		LatestVersion = 46
	};
	static const FGuid GUID;
};
