#pragma once

#include "CoreMinimal.h"

/**
 * "?Key=Value?Key", from texts that players typed. Signs that would begin another option are replaced by their full-width twins, which
 * read the same and mean nothing to a URL.
 */
FString MakeTravelOptions(const TMap<FString, FString>& options);

/** The option that tells a map which kind of session it is part of. */
inline constexpr const TCHAR* SessionDefinitionOption = TEXT("SessionDefinition");
