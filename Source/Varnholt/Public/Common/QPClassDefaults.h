#pragma once

#include "Logging/LogMacros.h"
#include "Templates/SubclassOf.h"
#include "VarnholtLog.h"

// Helpers for static functions that take a class and answer from its default object. If the class is null, they write to the log, and the
// caller returns an empty value.

/** Returns null without a class. The function name is used for the log, for example "QPRecipe::GetProducts". */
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

/** Does the same as FindClassDefaults, but logs a warning. For functions that must not be called without a class. */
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
