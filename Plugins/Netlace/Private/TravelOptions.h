#pragma once

#include "CoreMinimal.h"

/**
 * "?Key=Value?Key", from texts that players typed. Signs that would begin another option are replaced by their full-width twins, which
 * read the same and mean nothing to a URL. This is the end of a URL: nothing may follow it.
 */
FString MakeTravelOptions(const TMap<FString, FString>& options);

/** The option of maps that belong to a session. It tells which kind of session, if any. */
inline constexpr const TCHAR* SessionDefinitionOption = TEXT("SessionDefinition");
