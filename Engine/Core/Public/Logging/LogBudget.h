#pragma once

#include "CoreTypes.h"

/** Limit for the number of log lines that other computers or players can cause. */
struct FLogBudget
{
	/**
	 * Takes one line from the budget. Returns false if the budget is used up. The budget holds at most 400 lines, and grows by 10 lines per
	 * second.
	 */
	ENGINE_API bool Spend(double now);
	bool IsSpent() const { return Lines < 1; }

private:
	double Lines = 400;
	double Time = 0;
};

/** Limits the log lines of the current thread while this object exists. Fatal lines are always written. */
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
