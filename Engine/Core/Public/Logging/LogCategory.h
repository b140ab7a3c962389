#pragma once

#include "Logging/LogVerbosity.h"

class FName;

/**
 * A named source of log lines with a level that can be changed while the program runs.
 *
 * Categories are global objects: they enter the list of all categories when they are made and leave it when their library
 * is unloaded. Any thread may ask and change the level; by name, see LogLevels.h.
 */
class ENGINE_API FLogCategoryBase
{
public:
	FLogCategoryBase(const TCHAR* name, ELogVerbosity::Type defaultLevel, ELogVerbosity::Type maximum);
	~FLogCategoryBase();
	FLogCategoryBase(const FLogCategoryBase&) = delete;
	FLogCategoryBase& operator=(const FLogCategoryBase&) = delete;

	FName GetCategoryName() const;
	const TCHAR* GetName() const { return Name; }

	FORCEINLINE bool IsSuppressed(ELogVerbosity::Type verbosity) const { return verbosity > GetVerbosity(); }
	FORCEINLINE ELogVerbosity::Type GetVerbosity() const { return __atomic_load_n(&Verbosity, __ATOMIC_RELAXED); }
	/** Goes neither beyond the compile-time maximum nor below Fatal. */
	void SetVerbosity(ELogVerbosity::Type verbosity);

private:
	friend class FLogCategories;

	const TCHAR* Name;
	/** What counts now. Differs from Level while everything is to be shown. */
	ELogVerbosity::Type Verbosity;
	ELogVerbosity::Type Level;
	const ELogVerbosity::Type DefaultLevel;
	const ELogVerbosity::Type Maximum;
	FLogCategoryBase* Next = nullptr;
};

/** What the macros of LogMacros.h declare: a category whose most verbose lines are known to the compiler. */
template <ELogVerbosity::Type Default, ELogVerbosity::Type CompileTimeMaximum>
class FLogCategory : public FLogCategoryBase
{
public:
	static constexpr ELogVerbosity::Type CompileTimeVerbosity = CompileTimeMaximum;

	explicit FLogCategory(const TCHAR* name) : FLogCategoryBase(name, Default, CompileTimeMaximum) {}
};
