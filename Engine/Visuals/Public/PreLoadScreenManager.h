#pragma once

/** Shows what comes before the first map. There is nothing to show, so there is no manager. */
class FPreLoadScreenManager
{
public:
	static FPreLoadScreenManager* Get() { return nullptr; }

	bool HasValidActivePreLoadScreen() const { return false; }
};
