#pragma once

#include "Misc/Guid.h"

/** Version of all saved game data. Those who read older data ask the archive for it under this key. */
struct VARNHOLT_API FSaveCustomVersion
{
	enum Type
	{
		/** The world knows how many slots players have. Before, only their bodies did. */
		SlotsInUnlockSubsystem = 22,
		/** Vehicles know their recipe. */
		RecipesOfVehicles = 22,
		/** The world knows which kinds of items were ever picked up. */
		PickedUpItemsInGameState = 25,
		/** Trains are of the class that the railway names. */
		ConfiguredTrainClass = 28,
		/** Wires also hold where their ends lie, until they have strands that know it. */
		EndsOfWires = 33,
		/** Players have a shopping list. Before, content kept one of recipes. */
		ShoppingListInComponent = 36,
		StrandsOfWires = 40,
		/** Tubes and tracks are never turned. Before, those from blueprints could be. */
		UnrotatedTubes = 42,
		/** Items hold their state themselves. Before, an actor held it. */
		ItemStateInItems = 43,

		LatestVersion = 46
	};
	static const FGuid GUID;
};
