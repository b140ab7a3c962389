#pragma once

#include "Containers/StringView.h"
#include "Templates/Function.h"

class FString;
class IConsoleVariable;

namespace UE::ConfigUtilities
{
	/**
	 * Sets each console variable that a section names. Lines whose variable does not exist are passed over.
	 * @param setBy   who sets: one of the ECVF_SetBy values
	 */
	ENGINE_API void ApplyCVarSettingsFromIni(const TCHAR* section, const TCHAR* file, uint32 setBy);

	/** Hands each existing variable that a section names to the callback, with its name and the text of its value. */
	ENGINE_API void ForEachCVarInSectionFromIni(const TCHAR* section, const TCHAR* file,
		TFunctionRef<void(IConsoleVariable* variable, const FString& name, const FString& value)> callback);

	/** True, On and Yes in any case give "1", False, Off and No "0"; all other text stays. */
	ENGINE_API const TCHAR* ConvertValueFromHumanFriendlyValue(const TCHAR* value);
}

namespace Scalability
{
	/** The section of a preset: "group@level". */
	ENGINE_API FString GetScalabilitySectionString(const TCHAR* group, int32 level, int32 levelCount);
}
