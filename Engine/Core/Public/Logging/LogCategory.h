#pragma once

#include "Logging/LogVerbosity.h"

class FName;

/**
 * Category of log lines, with a verbosity level that can be changed at run time.
 *
 * Categories are global objects. They register themselves when they are created, and unregister when their library is unloaded. Any thread
 * may read and change the level. To change it by name, see LogLevels.h.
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
	/** Sets the level. It is clamped to the range from Fatal to the compile-time maximum. */
	void SetVerbosity(ELogVerbosity::Type verbosity);

private:
	friend class FLogCategories;

	const TCHAR* Name;
	/** Level in effect. Equals Level, except while UE::Logging::ShowEverything is active. */
	ELogVerbosity::Type Verbosity;
	ELogVerbosity::Type Level;
	const ELogVerbosity::Type DefaultLevel;
	const ELogVerbosity::Type Maximum;
	FLogCategoryBase* Next = nullptr;
};

/** Category that the macros of LogMacros.h declare. Its maximum verbosity is known at compile time. */
template <ELogVerbosity::Type Default, ELogVerbosity::Type CompileTimeMaximum>
class FLogCategory : public FLogCategoryBase
{
public:
	static constexpr ELogVerbosity::Type CompileTimeVerbosity = CompileTimeMaximum;

	explicit FLogCategory(const TCHAR* name) : FLogCategoryBase(name, Default, CompileTimeMaximum) {}
};
