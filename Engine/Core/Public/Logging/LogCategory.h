#pragma once

#include "Logging/LogVerbosity.h"

class FName;

/**
 * A named source of log lines with a level that can be changed while the program runs.
 *
 * Categories are global objects: they enter the list of all categories when they are made and leave it when their library
 * is unloaded. Any thread may ask and change the level.
 */
class ENGINE_API FLogCategoryBase
{
public:
	FLogCategoryBase(const TCHAR* name, ELogVerbosity::Type defaultVerbosity, ELogVerbosity::Type compileTimeVerbosity);
	~FLogCategoryBase();
	FLogCategoryBase(const FLogCategoryBase&) = delete;
	FLogCategoryBase& operator=(const FLogCategoryBase&) = delete;

	FName GetCategoryName() const;
	const TCHAR* GetName() const { return Name; }

	FORCEINLINE bool IsSuppressed(ELogVerbosity::Type verbosity) const { return verbosity > GetVerbosity(); }
	FORCEINLINE ELogVerbosity::Type GetVerbosity() const { return __atomic_load_n(&Verbosity, __ATOMIC_RELAXED); }
	/** Never goes beyond the compile-time maximum. */
	void SetVerbosity(ELogVerbosity::Type verbosity);
	void ResetVerbosity() { SetVerbosity(DefaultVerbosity); }

private:
	const TCHAR* Name;
	ELogVerbosity::Type Verbosity;
	const ELogVerbosity::Type DefaultVerbosity;
	const ELogVerbosity::Type MaximumVerbosity;
};

/** What the macros of LogMacros.h declare: a category whose most verbose lines are known to the compiler. */
template <ELogVerbosity::Type Default, ELogVerbosity::Type Maximum>
class FLogCategory : public FLogCategoryBase
{
public:
	static constexpr ELogVerbosity::Type CompileTimeVerbosity = Maximum;

	explicit FLogCategory(const TCHAR* name) : FLogCategoryBase(name, Default, Maximum) {}
};
