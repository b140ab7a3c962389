#pragma once

#include "Containers/StringView.h"
#include "Templates/Function.h"

class FString;
class IConsoleVariable;

namespace UE::ConfigUtilities
{
	/**
	 * Sets all console variables that are listed in a section. Unknown variables are skipped. `setBy` is the priority of the setter: one of
	 * the ECVF_SetBy values.
	 */
	ENGINE_API void ApplyCVarSettingsFromIni(const TCHAR* section, const TCHAR* file, uint32 setBy);

	/** Calls the callback for each console variable that is listed in a section and exists. */
	ENGINE_API void ForEachCVarInSectionFromIni(const TCHAR* section, const TCHAR* file,
		TFunctionRef<void(IConsoleVariable* variable, const FString& name, const FString& value)> callback);

	/** Returns "1" for True, On and Yes, and "0" for False, Off and No, in any letter case. Returns all other text unchanged. */
	ENGINE_API const TCHAR* ConvertValueFromHumanFriendlyValue(const TCHAR* value);
}

namespace Scalability
{
	/** Returns the name of the config section with the settings of one quality level, such as "VideoQuality@2". levelCount is not used. */
	ENGINE_API FString GetScalabilitySectionString(const TCHAR* group, int32 level, int32 levelCount);
}
