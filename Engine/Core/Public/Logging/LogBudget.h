#pragma once

#include "CoreTypes.h"

/** How much somebody outside may still make this program write into its log. */
struct FLogBudget
{
	/** Ten lines a second, and some hundreds at once. */
	ENGINE_API bool Spend(double now);
	bool IsSpent() const { return Lines < 1; }

private:
	double Lines = 400;
	double Time = 0;
};

/** While it lives, this thread writes only what the budget allows. Fatal lines are written always. */
class FScopedLogBudget
{
public:
	ENGINE_API explicit FScopedLogBudget(FLogBudget* budget);
	ENGINE_API ~FScopedLogBudget();
	FScopedLogBudget(const FScopedLogBudget&) = delete;
	FScopedLogBudget& operator=(const FScopedLogBudget&) = delete;

private:
	FLogBudget* const Previous;
};
