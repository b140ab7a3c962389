#pragma once

#include "Misc/Guid.h"

// Versions of the engine's own data. Content files from an earlier version of the game contain the versions with which they were written.
// See "versions" in Content/README.md.

struct FMainBranchObjectVersion
{
	enum Type
	{
		BeforeCustomVersionWasAdded = 0,
		/** First version in which the options of the game refer to their managers by class. */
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
		/** First version in which combo boxes store whether a gamepad can navigate them. */
		ComboBoxGamepadNavigation = 7,

		LatestVersion = ComboBoxGamepadNavigation
	};
	ENGINE_API static const FGuid GUID;
};
