#pragma once

#include "Misc/Guid.h"

// Versions of the engine's own data. Older content states the versions with which it was stored. See "versions" in Content/README.md.

struct FMainBranchObjectVersion
{
	enum Type
	{
		BeforeCustomVersionWasAdded = 0,
		/** Options refer to their managers by class. */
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
		/** Combo boxes store whether a gamepad can navigate them. */
		ComboBoxGamepadNavigation = 7,

		LatestVersion = ComboBoxGamepadNavigation
	};
	ENGINE_API static const FGuid GUID;
};
