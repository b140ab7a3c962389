#pragma once

#include "Misc/Guid.h"

// Versions of the engine's own data. Older content says which one it was stored with: see "versions" in Content/README.md.

struct FMainBranchObjectVersion
{
	enum Type
	{
		BeforeCustomVersionWasAdded = 0,
		/** Options name the classes that manage them. */
		OptionManagersByClass = 1,

		LatestVersion = OptionManagersByClass
	};
	ENGINE_API static const FGuid GUID;
};

struct FEditorObjectVersion
{
	enum Type
	{
		BeforeCustomVersionWasAdded = 0,
		/** Combo boxes say whether a gamepad moves through them. */
		ComboBoxGamepadNavigation = 7,

		LatestVersion = ComboBoxGamepadNavigation
	};
	ENGINE_API static const FGuid GUID;
};
