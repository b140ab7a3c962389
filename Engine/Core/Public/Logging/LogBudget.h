#pragma once

#include "CoreTypes.h"

/** Limit for the number of log lines that an outside source can cause. */
struct FLogBudget
{
	/** Takes one line from the budget. Returns false if the budget is empty. It holds at most 400 lines and gains 10 each second. */
	ENGINE_API bool Spend(double now);
	bool IsSpent() const { return Lines < 1; }

private:
	double Lines = 400;
	double Time = 0;
};

/** While this object lives, its thread writes only as many log lines as the budget allows. Fatal lines are always written. */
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
