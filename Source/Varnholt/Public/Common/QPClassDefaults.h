#pragma once

#include "Logging/LogMacros.h"
#include "Templates/SubclassOf.h"
#include "VarnholtLog.h"

// Helpers for static functions that receive a class and return a value of its default object. If the class is null, the helpers log a
// message, and the caller returns an empty value.

/**
 * Returns the default object of the class, or null if the class is null. `function` is the name of the caller for the log, for example
 * "QPRecipe::GetProducts".
 */
template <typename T>
const T* FindClassDefaults(const TSubclassOf<T>& type, const TCHAR* function)
{
	const T* const defaults = type.GetDefaultObject();
	if (UNLIKELY(!defaults))
	{
		UE_LOG(LogGame, VeryVerbose, TEXT("%s: class was nullpeter."), function);
	}
	return defaults;
}

/** Like FindClassDefaults, but logs a warning if the class is null. */
template <typename T>
const T* FindClassDefaultsOrWarn(const TSubclassOf<T>& type, const TCHAR* function)
{
	const T* const defaults = type.GetDefaultObject();
	if (UNLIKELY(!defaults))
	{
		UE_LOG(LogGame, Warning, TEXT("%s: class was nullpeter."), function);
	}
	return defaults;
}
