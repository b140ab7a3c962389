#pragma once

#include "CoreMinimal.h"

/**
 * Returns the options as "?Key=Value?Key". Players may have typed characters that would start another option. These are replaced by
 * full-width characters, which look similar but have no meaning in a URL. The result has to be the end of the URL.
 */
FString MakeTravelOptions(const TMap<FString, FString>& options);

/** URL option of maps that belong to a session. Its value names the kind of session, if there is one. */
inline constexpr const TCHAR* SessionDefinitionOption = TEXT("SessionDefinition");
