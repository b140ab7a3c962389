#pragma once

#include "Containers/ArrayView.h"
#include "Containers/String.h"

/**
 * Returns ", did you mean X?", where X is the name that is most similar to the word. Returns an empty string if no name is similar. Used in
 * messages about typing errors.
 */
ENGINE_API FString SuggestName(FStringView word, TConstArrayView<FString> names);
