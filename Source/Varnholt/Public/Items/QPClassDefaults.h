#pragma once

#include "Logging/LogMacros.h"
#include "Templates/SubclassOf.h"
#include "VarnholtLog.h"

// For static functions that take a class and answer from its defaults: what they were not given is told in the log, and the
// caller answers with the value of nothing.

/** Null without a class. The text names the function, e.g. "QPRecipe::GetProducts". */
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

/** The same for functions whose callers should have known better. */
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
